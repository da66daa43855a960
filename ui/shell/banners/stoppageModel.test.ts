/*
 * Checks the words chosen for a bot that stopped or was refused. The rows cover a known reason, a
 * known code that comes only as the error message, and an unknown error, whose own message is
 * passed on.
 */
import { expect, test } from 'vitest';
import type { BotStatus } from '../../../src/control/status/botStatus.ts';
import { describeStoppage } from './stoppageModel.ts';

// Each row is a bot status with a part of the expected text beside it. `said` is given only where
// the raw message should be shown, as for 'Disk full'. The row with state `stopped` shows that a
// known reason counts outside the `error` state too.
test.each<BotStatus & { text: string; said?: string }>([
  { state: 'auth-failed', reason: 'lobby-login-required', lastError: null, text: 'Sign in by hand' },
  { state: 'error', reason: 'browser-missing', lastError: 'No browser.', text: 'Install Chromium' },
  { state: 'error', reason: 'browser-profile-locked', lastError: 'Locked.', text: 'SingletonLock' },
  { state: 'error', lastError: 'proxy-unreachable', text: 'its proxy does not work' },
  { state: 'error', lastError: 'gameplay-blocked-executor-not-held', text: 'not the Active Executor' },
  refused('CONTROL_HELD_ELSEWHERE', 'Another device is driving'),
  refused('NETWORK_ERROR', 'control plane could not be reached'),
  refused('executor-claim-superseded', 'not the Active Executor'),
  { ...refused('executor-lease-lapsed', 'could not be renewed in time'), state: 'stopped' },
  { state: 'error', reason: 'ENOSPC', lastError: 'Disk full', text: 'An error has stopped the bot', said: 'Disk full' },
])('says "$text"', ({ text, said = null, ...bot }) => {
  // The rest of the row is the status itself; `text` needs to match only in part.
  expect(describeStoppage(bot)).toEqual({ text: expect.stringContaining(text), said });
});

// With no reason given, a leftover message counts only in the `error` state.
test('the error of an earlier run is no stoppage', () => {
  expect(describeStoppage({ state: 'running', lastError: 'Disk full' })).toBeNull();
});

/** A start that was refused for want of control, as the back end tells it. */
function refused(why: string, text: string): BotStatus & { text: string } {
  // The same code goes into reason and message; the part after the colon tells the refusals apart.
  const code = `gameplay-blocked-executor-not-held:${why}`;
  return { state: 'error', reason: code, lastError: code, text };
}
