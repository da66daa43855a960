import { expect, test } from 'vitest';
import { createDesktop } from './desktop.ts';
import type { Question } from './dialogs.page.ts';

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
  expect(asked).toHaveLength(2);
});
