/*
 * Runs main with a browser path that leads nowhere, to see when the clock of --for starts.
 */
import { expect, test, vi } from 'vitest';
import { main } from './main.ts';

test('the time of --for begins once there is a browser, which may have to be installed first', async () => {
  const account = { TRAVIAN_USERNAME: 'a', TRAVIAN_PASSWORD: 'b', TALOVEN_BROWSER: '/no/such/browser' };
  for (const [name, value] of Object.entries(account)) vi.stubEnv(name, value);
  const said = vi.spyOn(console, 'log').mockReturnValue();
  const setTimer = vi.spyOn(globalThis, 'setTimeout');
  expect(await main(['--headless', '--for', '7'])).toBe(1);
  expect(said.mock.calls.join()).toContain('/no/such/browser');
  // Seven seconds would be a timer of 7000 ms, which main sets only after checkMachine has
  // answered.
  expect(setTimer.mock.calls.map(([, delayMs]) => delayMs)).not.toContain(7000);
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});
