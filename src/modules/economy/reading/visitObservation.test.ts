/*
 * Checks when an earlier read of a village may still be relied on. `observe` sets up an
 * observation on a fake page whose address and listeners the test controls. Its `check` asks a
 * question that fits the observation, so that each case can change one fact and see the matching
 * refusal.
 */
import { expect, test } from 'vitest';
import type { PageEventSubject } from '../../../utils/gamePage.ts';
import { at, viewReadOf } from '../village/snapshots.fixture.ts';
import {
  checkVisitObservationReuse,
  createVisitObservation,
  type ReuseQuestion,
  stopVisitObservation,
} from './visitObservation.ts';

const WORLD = 'https://ts1.example.com';
const READ_AT = Date.parse(at(0));

function observe() {
  const listeners = new Set<(frame: PageEventSubject) => void>();
  let url = `${WORLD}/dorf1.php`;
  const frame = { url: () => url };
  const lockHoldToken = Symbol();
  const observation = createVisitObservation({
    page: { mainFrame: () => frame, on: (_, each) => listeners.add(each), off: (_, each) => listeners.delete(each) },
    snapshot: viewReadOf('resource', 0),
    intendedServerHost: WORLD,
    lockHoldToken,
  });
  return {
    observation,
    listeners,
    // Each move is also announced for a foreign frame. Only the main frame may be recorded, so one
    // call has to count as one navigation.
    go(path: string) {
      url = WORLD + path;
      for (const listener of listeners)
        for (const each of [frame, { url: () => 'https://ads.example.com' }]) listener(each);
    },
    check: (differs: Partial<ReuseQuestion> = {}) =>
      checkVisitObservationReuse(observation, {
        lockHoldToken,
        intendedServerHost: 'ts1.example.com',
        intendedVillageId: '7',
        activeVillageId: '7',
        pageUrl: url,
        nowMs: READ_AT + 300_000,
        ...differs,
      }),
  };
}

test('holds through the pages of its village, not after a look elsewhere, and never once stopped', () => {
  const { observation, listeners, go, check } = observe();
  go('/build.php?id=1&newdid=7');
  expect(check()).toEqual({ ok: true, ageMs: 300_000, navigationsSinceObservation: 1 });
  go('/dorf1.php?newdid=8');
  // Coming back doesn't mend the trail: the current address is fine again, but the entry with
  // village 8 remains.
  go('/dorf1.php');
  expect(check()).toMatchObject({ code: 'visit-observation-navigation-left-village', details: { newdid: '8' } });
  stopVisitObservation(observation);
  expect(check()).toMatchObject({ code: 'visit-observation-navigation-untracked' });
  expect(listeners.size).toBe(0);
});

// The age limit is inclusive: 300,000 ms passes in the test above, 300,001 is refused. A read 1 ms
// in the future gets the same code.
test.each([
  ['lock-hold-changed', { lockHoldToken: Symbol() }],
  ['village-changed', { activeVillageId: null }],
  ['village-changed', { intendedVillageId: '8' }],
  ['host-changed', { pageUrl: 'https://ts2.example.com/dorf1.php' }],
  ['navigation-left-village', { pageUrl: `${WORLD}/karte.php` }],
  ['too-old', { nowMs: READ_AT + 300_001 }],
  ['too-old', { nowMs: READ_AT - 1 }],
])('is refused as %s with %o', (code, differs) => {
  expect(observe().check(differs)).toMatchObject({ ok: false, code: `visit-observation-${code}` });
});
