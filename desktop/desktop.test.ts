/*
 * Checks that a confirmation comes out true only when a window is attached, the request can be
 * worded and the owner agrees, and that the system browser gets the full address without the two
 * secrets. The first test scripts the dialogs; the second lets a fake opener write down what it
 * was given.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createDesktop } from './desktop.ts';
import type { Question } from './dialogs.page.ts';
import { openInSystemBrowser } from './systemBrowser.ts';

const LEAVE = { kind: 'leave-workspace', workspaceName: 'Home' };

test('a dangerous step needs a window, a question with words, and a yes', async () => {
  const asked: Question[] = [];
  let isConfirmed = false;
  const { desktop, askIn } = createDesktop({
    getAppSettings: async () => ({ success: true, settings: { language: 'en', combineVillageVisits: false } }),
  });
  expect(await desktop.confirm(LEAVE)).toBe(false);

  askIn({
    async confirm(question) {
      asked.push(question);
      return isConfirmed;
    },
    decide: async () => null,
    saveText: async () => null,
    chooseFile: async () => null,
  });
  expect(await desktop.confirm(LEAVE)).toBe(false);
  isConfirmed = true;
  expect(await desktop.confirm({ kind: 'format-disk' })).toBe(false);
  expect(await desktop.confirm(LEAVE)).toBe(true);
  // Four calls, two questions: the first came before askIn, and 'format-disk' has no wording, so
  // neither reached the dialogs.
  expect(asked).toHaveLength(2);
});

test.runIf(process.platform === 'linux')(
  "the owner's own browser gets the address, and none of the secrets",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'desktop with a blank-'));
    const seen = join(folder, 'seen');
    const script = `#!/bin/sh\necho "$1 [$TRAVIAN_PASSWORD$TELEGRAM_BOT_TOKEN]" > "${seen}"\n`;
    writeFileSync(join(folder, 'xdg-open'), script, { mode: 0o755 });
    // With PATH cut down to this folder, a lookup of xdg-open by name finds just the script, whose
    // echo is built into the shell.
    const env = { PATH: folder, TRAVIAN_PASSWORD: 'secret', TELEGRAM_BOT_TOKEN: '1:a' };
    for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value);
    onTestFinished(() => void vi.unstubAllEnvs());

    expect(await openInSystemBrowser('https://ts1.travian.com/karte.php?x=1&y=2')).toBe(true);
    expect(readFileSync(seen, 'utf8')).toBe('https://ts1.travian.com/karte.php?x=1&y=2 []\n');
  },
);
