import { expect, test } from 'vitest';
import { pageStateOf } from './pageState.ts';

const addresses = { lobbyUrl: 'https://lobby.x/', gameWorldUrl: 'https://ts1.x' };
const SIGNS = { accountAvatars: false, passwordField: false, gameFrame: false };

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
