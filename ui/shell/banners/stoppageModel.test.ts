import { expect, test } from 'vitest';
import type { BotStatus } from '../../../src/control/status/botStatus.ts';
import { describeStoppage } from './stoppageModel.ts';

test.each<BotStatus & { text: string; said?: string }>([
  { state: 'auth-failed', reason: 'lobby-login-required', lastError: null, text: 'Sign in by hand' },
  { state: 'error', reason: 'browser-missing', lastError: 'No browser.', text: 'Install Chromium' },
  { state: 'error', reason: 'browser-profile-locked', lastError: 'Locked.', text: 'SingletonLock' },
  { state: 'error', lastError: 'proxy-unreachable', text: 'its proxy does not work' },
  { state: 'error', lastError: 'gameplay-blocked-executor-not-held', text: 'not the Active Executor' },
  { state: 'error', reason: 'ENOSPC', lastError: 'Disk full', text: 'An error has stopped the bot', said: 'Disk full' },
])('says "$text"', ({ text, said = null, ...bot }) => {
  expect(describeStoppage(bot)).toEqual({ text: expect.stringContaining(text), said });
});

test('the error of an earlier run is no stoppage', () => {
  expect(describeStoppage({ state: 'running', lastError: 'Disk full' })).toBeNull();
});
