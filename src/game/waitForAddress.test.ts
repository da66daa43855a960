/*
 * Runs the wait against a stubbed page that already shows a password field and no game frame, so
 * the first look must end it.
 */
import { expect, test } from 'vitest';
import type { GamePage } from '../utils/gamePage.ts';
import { waitForUrlFragment } from './waitForAddress.ts';

test('a view is no longer waited for when the login page has come before anybody looks', async () => {
  let looks = 0;
  const page = {
    url: () => 'https://ts1.test/login.php',
    evaluate: async () => {
      looks += 1;
      return { accountAvatars: false, passwordField: true, gameFrame: false };
    },
  } as unknown as GamePage;
  expect(await waitForUrlFragment(page, 'dorf2.php', 500)).toBe(false);
  expect(looks).toBe(1);
});
