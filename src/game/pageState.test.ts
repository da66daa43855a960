/*
 * Pins how an address and the signs read from a page together decide where the player stands. The
 * state table feeds the pure classifier directly, while the other two tables hand a reader a fake
 * page that has only an address and an answer to `evaluate`. That answer is the same whatever
 * function is passed in, so the selectors themselves are not exercised here.
 */
import { expect, test } from 'vitest';
import type { GamePage } from '../utils/gamePage.ts';
import { detectAuthRequired, isOtherWorldOpen, pageStateOf } from './pageState.ts';

const addresses = { lobbyUrl: 'https://lobby.x/', gameWorldUrl: 'https://ts1.x' };
const SIGNS = { accountAvatars: false, passwordField: false, gameFrame: false };

// Signs count only after the host is matched. The bare root of the world asks for a login even
// with no sign, and on `dorf1.php` a password field does not: with the frame there the state stays
// `GAME_READY`.
test.each([
  { url: 'https://lobby.x/account', signs: { accountAvatars: true }, state: 'LOBBY_AUTHENTICATED' },
  { url: 'https://lobby.x/', signs: { passwordField: true }, state: 'AUTH_REQUIRED' },
  { url: 'https://lobby.x/', signs: {}, state: 'UNKNOWN' },
  { url: 'https://ts1.x/', signs: {}, state: 'AUTH_REQUIRED' },
  { url: 'https://ts1.x/login.php?late=1', signs: {}, state: 'AUTH_REQUIRED' },
  { url: 'https://ts1.x/hero', signs: { passwordField: true }, state: 'AUTH_REQUIRED' },
  { url: 'https://ts1.x/dorf1.php', signs: { gameFrame: true, passwordField: true }, state: 'GAME_READY' },
  { url: 'https://ts1.x/dorf1.php', signs: {}, state: 'GAME_PAGE' },
  { url: 'https://ts2.x/dorf1.php', signs: { gameFrame: true, accountAvatars: true }, state: 'UNKNOWN' },
  { url: 'about:blank', signs: {}, state: 'UNKNOWN' },
])('$url with $signs is $state', ({ url, signs, state }) => {
  expect(pageStateOf(url, { ...SIGNS, ...signs }, addresses)).toBe(state);
});

test.each([
  { url: 'https://ts1.game.com/', isRequired: true },
  { url: 'https://ts1.game.com/hero', isRequired: true },
  { url: 'https://ts1.game.com/dorf1.php', isRequired: false },
  { url: 'https://lobby.game.com/', isRequired: true },
  { url: 'https://www.game.com/', isRequired: true },
  { url: 'https://ts1.game.com/hero', worldUrl: 'https://ts1.game.de', isRequired: true },
  // A hotel's network, in place of any page.
  { url: 'https://wifi.hotel.com/', isRequired: false },
  { url: 'https://wifi.hotel.com/login.php', isRequired: false },
])(
  'a password field at $url asks for a login to the game: $isRequired',
  async ({ url, worldUrl = 'https://ts1.game.com', isRequired }) => {
    // Every page here shows a password field, so the address alone makes the difference between
    // the rows.
    const page = { url: () => url, evaluate: async () => ({ ...SIGNS, passwordField: true }) };
    const answer = isRequired ? { success: false, reason: 'AUTH_REQUIRED', url } : null;
    const game = { lobbyUrl: 'https://lobby.game.com/', gameWorldUrl: worldUrl };
    expect(await detectAuthRequired(page as unknown as GamePage, game)).toEqual(answer);
  },
);

// The frame is there unless a row says otherwise, so each false with a frame comes from the
// address or from having no world selected.
test.each([
  { url: 'https://ts2.x/dorf1.php', isOther: true },
  { url: 'https://ts2.x/dorf1.php', gameFrame: false, isOther: false },
  { url: 'https://ts1.x/dorf1.php', isOther: false },
  { url: 'https://lobby.x/', isOther: false },
  // The page may answer once more after a crash.
  { url: 'about:blank', isOther: false },
  { url: 'https://ts2.x/dorf1.php', worldUrl: null, isOther: false },
])(
  'at $url another game world is open: $isOther',
  async ({ url, gameFrame = true, worldUrl = addresses.gameWorldUrl, isOther }) => {
    const page = { url: () => url, evaluate: async () => ({ ...SIGNS, gameFrame }) };
    expect(await isOtherWorldOpen(page as unknown as GamePage, { ...addresses, gameWorldUrl: worldUrl })).toBe(isOther);
  },
);
