import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { playAlone } from './alone.ts';

type BackEnd = Parameters<typeof playAlone>[0];

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function play(reasons: string[], isStopped = false) {
  const bot: { state?: string; reason?: string | undefined } = {};
  const begin = async () => {
    bot.reason = reasons.shift();
    bot.state = bot.reason ? 'auth-failed' : 'running';
    if (bot.reason === 'previous-run-not-over') throw new Error('Previous run did not stop within 60000ms');
    return { bot };
  };
  const start = vi.fn(begin);
  const startAgain = vi.fn(begin);
  const backEnd = {
    botApplication: {
      start,
      startAgain,
      getStatus: () => ({ bot: isStopped ? { state: 'stopped' } : bot }),
      heedFailures: () => () => {},
      getNextDeparture: () => Number.POSITIVE_INFINITY,
    },
    sessionSetup: {
      getSessionSetupStateCommand: () => ({
        state: bot.reason === 'selected-world-not-listed' ? 'world-selection-required' : 'idle',
        worlds: [],
      }),
    },
    startControlServer: async () => ({ host: '127.0.0.1', port: 0 }),
  };
  const { signal } = new AbortController();
  const ending = { signal, ended: Promise.resolve(), end() {}, fail() {}, exitCode: () => 0 as const };
  await playAlone(backEnd as unknown as BackEnd, false, ending);
  return { bot, start, startAgain };
}

test.each([
  {
    why: 'the internet comes later than the computer, the game later still, and then the browser crashes',
    reasons: ['lobby-unreachable', 'page-not-recognised', 'world-entry-failed', 'browser-gone'],
    starts: 5,
  },
  { why: 'another program ends the browser', reasons: ['browser-closed'], starts: 2 },
  {
    why: 'the game is in maintenance',
    reasons: ['selected-world-not-listed', 'login-form-not-found'],
    starts: 3,
  },
  {
    why: 'a worker fails, and then the browser does not open',
    reasons: ['worker-failed', 'browser-launch-failed'],
    starts: 3,
  },
  { why: 'the proxy is out', reasons: ['proxy-unreachable', 'proxy-timeout', 'proxy-tunnel-refused'], starts: 4 },
  {
    why: 'the control plane is out',
    reasons: ['executor-lease-lapsed', 'NETWORK_ERROR', 'SERVER_ERROR'].map(
      (code) => `gameplay-blocked-executor-not-held:${code}`,
    ),
    starts: 4,
  },
  { why: 'only the owner can mend it', reasons: ['login-refused'], starts: 1 },
  { why: 'the login is not answered, or by an error page', reasons: ['login-not-answered', 'login-failed'], starts: 3 },
  {
    why: 'a run that hangs keeps the first start from going through',
    reasons: ['previous-run-not-over', 'lobby-unreachable'],
    starts: 3,
  },
  { why: 'somebody stops it meanwhile', reasons: ['lobby-unreachable'], isStopped: true, starts: 1 },
])('without a window the bot is started $starts times when $why', async ({ reasons, isStopped, starts }) => {
  const { start, startAgain } = await play(reasons, isStopped);
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([start.mock.calls.length, startAgain.mock.calls.length]).toEqual([1, starts - 1]);
  expect(console.log).not.toHaveBeenCalledWith(expect.stringContaining('choose the game world'));
});
