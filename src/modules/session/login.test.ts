import { expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import { createLogin } from './login.ts';

test.each([
  { url: 'https://ts2.practice.test/', why: 'another world' },
  { url: 'http://ts1.practice.test/', why: 'an address that anybody on the way can read' },
  { url: 'https://ts1.practice.test:8443/', why: 'another port' },
  { url: 'https://ts1.practice.test.elsewhere.test/login.php', why: 'a host that only begins like the world' },
  { url: 'https://elsewhere.test/?at=https://ts1.practice.test/', why: 'a page that only names the world' },
  { url: 'https://ts1.practice.test/', worldUrl: null, why: 'no world is selected' },
])('no login form is filled at $url: $why', async ({ url, worldUrl = 'https://ts1.practice.test' }) => {
  const enterLoginField = vi.fn();
  const { logIn } = createLogin({
    config: { lobbyUrl: 'https://lobby.practice.test/', username: 'Ada', password: 'practice' },
    selectedWorldStore: { getSelectedGameWorldUrl: () => worldUrl },
    pageCover: { refusePageCovered: () => false },
    enterLoginField,
  });
  const page = { url: () => url, $: async () => ({}) } as unknown as GamePage;
  expect(await logIn(page)).toBe('login-form-not-found');
  expect(enterLoginField).not.toHaveBeenCalled();
});
