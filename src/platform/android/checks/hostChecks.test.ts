/*
 * Runs both host checks over a scripted page and looks at the `report` messages they send. `host`
 * supplies dependencies with which the self check passes, and a case replaces the one it wants to
 * break. The cases cover the verdicts, the guard against a second check, and the probe's respect
 * for a running bot.
 */
import { expect, test } from 'vitest';
import { withPageLock } from '../../../core/pageLock.ts';
import { createScriptedPage } from '../page/nativeSide.fixture.ts';
import { type HostChecksDeps, registerHostChecks } from './hostChecks.ts';

/**
 * Gives the background line expected below: 9000 ms reads as 9 s, and the absent flags as hidden
 * with the screen off.
 */
const HIDDEN = {
  keepAlive: true,
  display: { attached: true, width: 4, height: 8, surface: 's' },
  paintProofAgeMs: 9e3,
};

/**
 * `deps` is spread last, so a case's value wins over the default.
 */
function host(deps: Partial<HostChecksDeps> = {}) {
  const native = createScriptedPage({ 'bg-state': () => ({ state: HIDDEN }) });
  const checks = registerHostChecks({
    ...native,
    runtime: { isActive: () => false },
    registration: { ok: true, code: 'platform-browser-runtime-registered' },
    // The least that passes for a composition: two functions of the right names, which the check
    // must not call.
    loadComposition: async () => ({ runBot() {}, botApplication: { start() {} } }),
    describeRoot: () => ({ source: 'injected-user-data', packaged: true, injectionConflict: false }),
    classify: () => 'app',
    ...deps,
  });
  return { ...native, ...checks, reports: () => native.sent.filter(({ type }) => type === 'report') };
}

test('the self check passes on a blank page, and a second one meanwhile is ignored', async () => {
  const { selfCheck, reports } = host();
  // Both start in the same turn. The second is refused at once while the first still waits, so the
  // refusal is the first report.
  await Promise.all([selfCheck(), selfCheck()]);
  expect(reports()).toMatchObject([
    { pass: false, lines: ['selfcheck ignored: another check is still running'] },
    {
      pass: true,
      lines: expect.arrayContaining([
        expect.stringContaining('page is blank / not a Travian page'),
        'background hidden, background mode on, running, offscreen 4x8 (s), paint proof 9 s ago (stale), screen off',
      ]),
    },
  ]);
});

test.each<[string, Partial<HostChecksDeps>]>([
  [
    'app-data root',
    { describeRoot: () => ({ source: 'injected-user-data', packaged: true, injectionConflict: true }) },
  ],
  ['androidMain', { classify: () => 'other' }],
  ['GeckoView page', { registration: { ok: false, code: 'platform-browser-runtime-already-registered' } }],
  ['desktop composition', { loadComposition: async () => ({}) }],
  ['index composition failed to load: broken', { loadComposition: () => Promise.reject(new Error('broken')) }],
])('the self check fails at "%s"', async (line, deps) => {
  const { selfCheck, reports } = host(deps);
  await selfCheck();
  // Matches the start of a line marked FAIL, so the failure must come from the verdict named and
  // not from the check breaking off.
  expect(reports()).toMatchObject([
    { pass: false, lines: expect.arrayContaining([expect.stringMatching(`^FAIL ${line}`)]) },
  ]);
});

test('the probe keeps off the page of a run, also of one that began while it waited', async () => {
  let isActive = false;
  const { inputProbe, reports, requests } = host({ runtime: { isActive: () => isActive } });
  // Asked for first, this hold turns the runtime active only after the probe has passed its early
  // test and queued for the lock. That leaves the second test, inside the lock, to stop it.
  const arming = withPageLock(() => {
    isActive = true;
  });
  await Promise.all([arming, inputProbe()]);
  // Now the runtime is active from the start, so the refusal comes without a wait for the lock, in
  // other words.
  await inputProbe();
  expect(reports()).toMatchObject([
    { pass: false, lines: ['input-probe failed: the bot runtime was armed while the probe waited'] },
    { pass: false, lines: ['input probe refused: the bot runtime is armed or running'] },
  ]);
  // No command reached the page in either case.
  expect(requests()).toEqual([]);
});
