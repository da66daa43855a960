/*
 * Drives the game page entry, the power policy and the login input against a scripted page, whose
 * handlers answer native commands by name while `tell` plays the events the native side would
 * send. What counts is the list of commands that `requests()` returns, next to the results and
 * error codes. Time is faked, so timeouts and quiet spells pass by advancing the clock, and a case
 * that waits for a timer hangs unless it does so.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPageLock } from '../../../core/pageLock.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { createScriptedPage, LOBBY } from '../page/nativeSide.fixture.ts';
import { ensureGamePage } from './gamePageEntry.ts';
import { createAndroidLoginInput } from './loginInput.ts';
import { createPagePowerPolicy } from './pagePowerPolicy.ts';

/**
 * The combination in which the policy may idle a page; the cases below change one flag at a time
 * to show that each is needed.
 */
const HIDDEN = { visible: false, hidden: true, keepAlive: true };

beforeEach(() => {
  vi.useFakeTimers();
  // The code under test logs its refusals, and these would clutter the output of cases that expect
  // them.
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the way to the game page', () => {
  test.each([
    { why: 'plain HTTP', entryUrl: 'http://lobby.legends.travian.com/', reason: 'no-entry-url' },
    { why: 'a look-alike host', entryUrl: 'https://nottravian.com/', reason: 'no-entry-url' },
    { why: 'a stop before', stopsAfterMs: 0, reason: 'stopped' },
    { why: 'a stop meanwhile', stopsAfterMs: 300, reason: 'stopped', navigates: true },
    { why: 'no answer', reason: 'android-page-timeout', navigates: true },
  ])('ends with $reason for $why', async ({ entryUrl = LOBBY, stopsAfterMs = 60_000, reason, navigates = false }) => {
    // The navigation is acknowledged but no page event follows, so only the timeout or a stop can
    // end the wait.
    const { page, requests } = createScriptedPage({ navigate: () => ({}) });
    const stopAt = Date.now() + stopsAfterMs;
    // The rejection is caught at once and kept as a value, because it can arrive while the clock
    // is still being advanced, before anything awaits it.
    const end = ensureGamePage({ page, entryUrl, shouldAbort: () => Date.now() >= stopAt }).catch((error) => error);
    // Stops are polled every 200 ms: one due at 300 ms is missed at 200 and seen at 400, within
    // the 500 ms advanced here. Without a stop the clock runs the full 45 s of the navigation
    // timeout.
    await vi.advanceTimersByTimeAsync(Math.min(45_000, stopsAfterMs + 200));
    expect(await end).toMatchObject({ code: 'android-game-page-not-opened', reason });
    expect(requests().includes('navigate')).toBe(navigates);
  });

  test.each([
    { what: 'a game page', hasBridge: true, navigated: false },
    { what: 'an error page that will be reloaded', success: false, navigated: false },
    { what: 'an error page from before', navigated: true },
  ])('leads away from $what: $navigated', async ({ hasBridge = false, success = true, navigated }) => {
    // Without a bridge the evaluation fails, which is how the entry tells a dead page from a
    // usable one although both have a game address.
    const { page, tell, requests } = createScriptedPage({
      eval: () => (hasBridge ? { json: '{"value":true}' } : { ok: false, code: 'bridge-unavailable' }),
      navigate({ url }) {
        // The entry waits for `domcontentloaded`, so the new document is announced right up to
        // that event.
        for (const event of ['pagestart', 'location', 'domcontentloaded']) tell(event, { url });
        return {};
      },
    });
    // The page has a game address from the start, so the outcome hangs on whether the page is
    // usable, not on where it is.
    tell('location', { url: 'https://ts1.travian.com/dorf1.php' });
    // A failed load makes this process aware of the error page. The third case leaves it out, and
    // the entry then has to navigate.
    if (!success) tell('load', { success });
    const entry = ensureGamePage({ page, entryUrl: LOBBY, shouldAbort: () => false });
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await entry).toMatchObject({ navigated });
    expect(requests().includes('navigate')).toBe(navigated);
  });
});

describe('the power policy', () => {
  function install({ state = HIDDEN, isWorking = true, idle = {}, resume = {} } = {}) {
    const native = createScriptedPage({
      'bg-idle': () => ({ applied: true, ...idle }),
      'bg-resume': () => ({ applied: true, ...resume }),
    });
    // A lock of its own for each policy, so that the preparer and listener of one case don't reach
    // the next.
    const lock = createPageLock();
    const power = createPagePowerPolicy({ page: native.page, lock, isWorking: () => isWorking });
    // Told before any hold, since the policy idles nothing while it knows no background state.
    native.tell('background', { state });
    power.install();
    const work = vi.fn();
    const hold = () => lock.withPageLock(work, { label: 'farm' });
    // A minute is far beyond the default idle delay of 3 s, so an idle that is due has happened by
    // the end.
    const holdAndRest = () => hold().then(() => vi.advanceTimersByTimeAsync(60_000));
    return { ...native, power, work, hold, holdAndRest };
  }

  test.each([
    { why: 'a hidden page', requests: ['bg-idle', 'bg-resume', 'bg-idle'] },
    { why: 'an idle that is not applied', idle: { applied: false }, requests: ['bg-idle', 'bg-idle'] },
    { why: 'an idle that fails', idle: { ok: false }, requests: ['bg-idle', 'bg-idle'] },
    { why: 'a visible page', state: { ...HIDDEN, visible: true }, requests: [] },
    { why: 'background mode off', state: { ...HIDDEN, keepAlive: false }, requests: [] },
    { why: 'a bot that is not at work', isWorking: false, requests: [] },
  ])('asks $requests in two quiet spells with $why', async ({ requests: expected, ...setting }) => {
    // The spread lets a case replace one setting and keep the defaults for the others. With an
    // idle that is not applied there is nothing to resume, hence two `bg-idle` in a row: one
    // attempt per quiet spell.
    const { holdAndRest, requests } = install(setting);
    await holdAndRest();
    await holdAndRest();
    expect(requests()).toEqual(expected);
  });

  test.each<{ resume: JsonRecord; reason: string | null }>([
    { resume: { applied: false, reason: 'page-visible' }, reason: null },
    { resume: { applied: false }, reason: 'resume-not-applied' },
    { resume: { ok: false, code: 'no-surface' }, reason: 'no-surface' },
  ])('refuses the work for $reason', async ({ resume, reason }) => {
    // The first hold and its rest leave the page idle, so it is the second hold that needs the
    // resume.
    const { holdAndRest, hold, work, power } = install({ resume });
    await holdAndRest();
    expect(
      await hold().then(
        () => null,
        (error) => error.reason,
      ),
    ).toBe(reason);
    // The first hold ran in both outcomes; a refusal shows as the missing second call.
    // `page-visible` counts as a resume, because a page on screen is awake already.
    expect(work).toHaveBeenCalledTimes(reason ? 1 : 2);
    expect(power.counters()).toEqual({ idles: 1, resumes: reason ? 0 : 1, resumeFailures: reason ? 1 : 0 });
  });

  test('resumes no page that came to the screen, and idles none once uninstalled', async () => {
    const { holdAndRest, hold, tell, power, requests } = install();
    await holdAndRest();
    // Coming to the screen clears the idle mark, so the next hold finds nothing to resume.
    tell('background', { state: { visible: true } });
    await hold();
    // The end of that hold has set the idle alarm, and the page is now hidden again. Only the
    // uninstall keeps a second `bg-idle` from following.
    tell('background', { state: HIDDEN });
    power.uninstall();
    await vi.advanceTimersByTimeAsync(60_000);
    expect([requests(), power.isIdledByPolicy()]).toEqual([['bg-idle'], false]);
  });
});

test.each([
  { why: 'an empty field', keys: 0, typed: 3 },
  { why: 'a full field', length: 128, keys: 129, typed: 3 },
  { why: 'an overfull field', length: 129, code: 'android-login-field-prefill-too-long' },
  { why: 'no value', value: '', code: 'android-login-credentials-missing' },
  { why: 'a hidden page', isVisible: false, code: 'android-login-needs-visible-page' },
  { why: 'no focus', isFocused: false, code: 'android-login-field-not-focused' },
  { why: 'a field that cuts short', after: 2, typed: 3, code: 'android-login-field-mismatch' },
])('the login input meets $why', async (setting) => {
  // `length` is what the field holds before typing and `after` what it holds at the end. A field
  // of 128 characters takes 129 keys: one End and 128 Backspaces.
  const { value = 'abc', length = 0, after = 3, isFocused = true, isVisible = true } = setting;
  const { keys = 0, typed = 0, code } = setting;
  // Answers in the order of the evaluations: the element handle, the read after the click, the
  // read after typing. One more evaluation in between would shift them all.
  const reads = ['held', { isFocused, length }, { length: after }];
  const { page, requests } = createScriptedPage({
    'bg-state': () => ({ state: { visible: isVisible } }),
    eval: () => ({ json: JSON.stringify({ value: reads.shift() }) }),
    key: () => ({}),
    text: () => ({}),
  });
  const handle = (await page.$('input')) ?? expect.unreachable();
  const notify = vi.fn();
  // The click is a stub, so it takes no answer from `reads`. Nobody advances the fake clock here,
  // hence no delay between characters.
  const enter = createAndroidLoginInput({ notify, clickLocator: vi.fn(), typeDelayMs: 0 });
  const failure = await enter(page, { handle, selector: 'input', value, field: 'password' }).catch((error) => error);
  // Without a `code` both sides are undefined, so the same line also proves success.
  expect(failure?.message).toBe(code && `login password not entered: ${code}`);
  // Typing sends one `text` per character, so `abc` gives 3, even where the field then cuts it
  // short.
  expect(['key', 'text'].map((cmd) => requests().filter((one) => one === cmd).length)).toEqual([keys, typed]);
  expect(notify.mock.calls).toEqual(isVisible ? [] : [[{ code, field: 'password' }]]);
});
