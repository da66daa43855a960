/*
 * Starts the whole program as a child process in practice mode and uses its control page from a
 * first start to a second one on the same data. A wrapper script stands in for the browser and
 * opens a debugging port, which is read from the browser's profile folder and then connected to.
 * Scenario, data and wrapper share one temporary folder, so the second start finds what the first
 * one saved, and one removal at the end is enough.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { setLanguage, translate } from '../ui/i18n/translate.ts';

const folder = mkdtempSync(join(tmpdir(), 'newcomer-'));
const data = join(folder, 'data');
const scenario = join(folder, 'scenario.json');
const browser = join(folder, 'browser');
/** Where the browser of the control page says how to reach it. */
const debuggingPort = join(`${data}-practice`, 'profiles', 'control_page', 'DevToolsActivePort');

// A single farm list makes the later count exact: the button and the journal both expect one list
// sent.
writeFileSync(scenario, '{"farmland":{"lists":1,"rows":3},"incoming":[]}');
// The program opens its windows as ever; only nobody sees them, and the test may press in them too.
writeFileSync(
  browser,
  `#!/bin/sh
exec "${process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium'}" --headless --remote-debugging-port=0 "$@"
`,
  { mode: 0o755 },
);

let program: ChildProcess;
let ended: Promise<unknown[]>;

afterAll(async () => {
  if (program.exitCode === null) program.kill('SIGTERM');
  // The folder is removed only after the program has ended, so that nothing is still writing into
  // it.
  await ended;
  rmSync(folder, { recursive: true, force: true });
});

/** Starts the program as its owner does, and answers the page in its window. */
async function openProgram(): Promise<Page> {
  // The file of the last start may still be there. Left in place, it would be read at once and
  // give a port on which no browser answers any more.
  rmSync(debuggingPort, { force: true });
  program = spawn(process.execPath, ['scripts/start.mjs', '--practice', '--pace', '50', '--scenario', scenario], {
    cwd: join(import.meta.dirname, '..'),
    env: {
      ...process.env,
      DISPLAY: ':0',
      TALOVEN_BROWSER: browser,
      TRAVIAN_APP_DATA_DIR: data,
      QUELMAR_LIFECYCLE_CONTROL: '0',
    },
    stdio: 'ignore',
  });
  // Listened for right after the start, so that even an early exit is caught. Closing the program
  // and the final cleanup both wait for it.
  ended = once(program, 'exit');
  // The program may have to be built first.
  const port = await vi.waitUntil(readDebuggingPort, { timeout: 120_000 });
  const window = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = window.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The program opened no window.');
  page.setDefaultTimeout(60_000);
  return page;
}

function readDebuggingPort(): string | undefined {
  // The port is on the first line of the file. While the file is missing or that line is empty the
  // answer is falsy, so the waiting goes on.
  return existsSync(debuggingPort) ? readFileSync(debuggingPort, 'utf8').split('\n')[0] : undefined;
}

/** As the owner ends it: the program goes with its window. */
async function closeProgram(page: Page): Promise<void> {
  await page.close();
  // Exit code 0 and no signal: the program ended by itself and was not killed.
  expect(await ended).toEqual([0, null]);
}

test('a newcomer starts the bot, chooses a world and farms; the next time everything is as it was left', async () => {
  // Reassigned at the second start. The helpers below read this variable when called, so they then
  // act on the new window.
  let page = await openProgram();
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const show = (screen: string) => page.locator(`.nav-item[data-view="${screen}"]`).click();
  const readJournal = async () => {
    await show('logs');
    return page.getByRole('listitem').allInnerTexts();
  };

  await press('Run now');
  const advice = page.getByText('Start the bot on this device first.');
  await advice.waitFor();
  await press('Start bot');
  await advice.waitFor({ state: 'hidden' });
  await press('Select: Practice 1');
  await page.getByRole('button', { name: 'Village Oakford' }).waitFor();

  await show('farm');
  await press('Run FARM now');
  await page.getByRole('button', { name: 'Farm Lists sent: 1' }).waitFor();
  await page.getByRole('switch', { name: 'FARM: OFF' }).click();
  const secondsLeft = async () => {
    // 3:05 gives 3 * 60 + 5 = 185. Text that is no time gives NaN, which passes no comparison, so
    // the polling goes on until a countdown is shown.
    const [minutes = NaN, seconds = NaN] = (await page.locator('#farmPageCountdown').innerText())
      .split(':')
      .map(Number);
    return minutes * 60 + seconds;
  };
  await expect.poll(secondsLeft, { timeout: 10_000 }).toBeGreaterThan(180);
  const atFirst = await secondsLeft();
  await expect.poll(secondsLeft, { timeout: 10_000 }).toBeLessThan(atFirst);

  await page.getByLabel('Repeat attack delay').fill('9');
  await press('Save changes');
  await page.getByText('Settings saved.').waitFor();
  // The newest entry stands first, and the list must match as a whole, so an additional entry
  // would fail too.
  expect(await readJournal()).toEqual([
    expect.stringContaining('Farm Lists sent: 1'),
    expect.stringContaining('Entered the game world from the Lobby'),
    expect.stringContaining('Waiting: choose a game world'),
  ]);
  await page.getByLabel('Language').selectOption('Українська');
  // Sets the language in the test process, so that translate gives the same words that the page
  // now shows.
  setLanguage('uk');
  await page.getByRole('heading', { name: translate('nav.logs') }).waitFor();
  await closeProgram(page);

  page = await openProgram();
  await press(translate('lifecycle.startBot'));
  await page.getByRole('button', { name: translate('lifecycle.stopBot') }).waitFor();
  await show('farm');
  // The switch read OFF before it was pressed in the first run, so ON here comes from what was
  // saved.
  await page.getByRole('switch', { name: `FARM: ${translate('common.on')}` }).waitFor();
  expect(await page.getByLabel(translate('farm.settings.cooldownLabel')).inputValue()).toBe('9');
  expect(await readJournal()).toContainEqual(
    expect.stringContaining(translate('activity.farm.listsSent', { count: 1 })),
  );
  await closeProgram(page);
});
