/*
 * Checks how the chat ids for alerts are read from the environment.
 */
import { expect, test } from 'vitest';
import { telegramDefaults } from './protection.ts';

// " 7, ,-8 " splits into three pieces; trimming empties the middle one, which is dropped. An empty
// list falls back to the single id.
test.each([
  { env: { TELEGRAM_CHAT_IDS: ' 7, ,-8 ', TELEGRAM_CHAT_ID: '9' }, chatIds: ['7', '-8'] },
  { env: { TELEGRAM_CHAT_ID: '9' }, chatIds: ['9'] },
  { env: { TELEGRAM_CHAT_IDS: '', TELEGRAM_CHAT_ID: '9' }, chatIds: ['9'] },
  { env: {}, chatIds: [] },
])('alerts go to $chatIds with the environment $env', ({ env, chatIds }) => {
  expect(telegramDefaults(env).chatIds).toEqual(chatIds);
});
