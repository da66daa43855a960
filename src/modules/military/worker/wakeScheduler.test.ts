/*
 * Checks when a military cycle may start and which wake wins, on fake time with a fixed random
 * value, so that each delay is an exact number. Most cases drive one scheduler through requests,
 * cycles and sleeps and compare its answers with the wake it shows. The last case instead counts
 * how often changed village settings ask for a wake.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { NOW, trainingVillage } from '../military.fixture.ts';
import { createSettingsWakes } from './ownerChanges.ts';
import { createMilitaryWakeScheduler, type MilitaryWakeReason } from './wakeScheduler.ts';

const MINUTE = 60_000;
const signal = new AbortController().signal;

/** Its delays are two minutes, and six seconds after a village visit. */
function schedulerOf(gate = { isOn: true }) {
  // With random fixed at 0.5 a draw lands in the middle of its range: 5 + 0.5 × 2 = 6 seconds for
  // a village visit.
  const config = createConfig({});
  config.timing.militaryVillageVisitWakeDelaySeconds = [5, 7];
  return createMilitaryWakeScheduler({ config, isMilitaryActive: () => gate.isOn, random: () => 0.5 });
}

beforeEach(() => {
  // The clock starts at NOW, so expected times can be written as NOW plus a delay.
  vi.useFakeTimers({ now: NOW });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => vi.useRealTimers());

// The gate object is shared with the scheduler, so changing `isOn` flips the switch under a
// scheduler that already exists.
test('switching on holds the first cycle back until its wake; a start with the switch on does not', () => {
  const gate = { isOn: true };
  const scheduler = schedulerOf(gate);
  scheduler.requestWake('settings-changed');
  expect(scheduler.isWorkerEnabled()).toBe(true);

  gate.isOn = false;
  // Order matters: asking whether the worker is enabled while the switch is off drops the armed
  // settings wake, so the next wake read after it is null.
  expect([scheduler.isWorkerEnabled(), scheduler.getNextWake(), scheduler.requestWake('village-visit')]).toEqual([
    false,
    null,
    'military-off',
  ]);
  gate.isOn = true;
  scheduler.requestWake('military-enabled');
  expect(console.log).toHaveBeenLastCalledWith('⚔️ MILITARY | Switched on — first check in 2.0 min');
  // The wake armed by switching on still stands, so a visit that would be due sooner, after six
  // seconds, doesn't replace it.
  expect(scheduler.requestWake('village-visit')).toBe('coalesced');
  expect([scheduler.isWorkerEnabled(), scheduler.getNextWake()]).toEqual([
    false,
    { at: NOW + 2 * MINUTE, reason: 'switched-on' },
  ]);
  vi.advanceTimersByTime(2 * MINUTE);
  expect(scheduler.isWorkerEnabled()).toBe(true);
});

// The first row has no cycle result and beats the idle delay of 75 minutes. In the second the
// planned 30 seconds come before the two minutes drawn, so the plan stays. In the third the drawn
// six seconds are raised to the minimum sleep of eight.
test.each<[MilitaryWakeReason, number | null, number, string]>([
  ['settings-changed', null, 2 * MINUTE, 'settings-change'],
  ['settings-changed', 30_000, 30_000, 'visit'],
  ['village-visit', 20 * MINUTE, 8_000, 'check'],
])('"%s" during a cycle that plans %s ms makes it %i', (reason, nextDelayMs, delayMs, shown) => {
  const scheduler = schedulerOf();
  scheduler.beginCycle();
  expect([scheduler.requestWake(reason), scheduler.requestWake('village-visit')]).toEqual(['deferred', 'coalesced']);
  scheduler.endCycle();
  const nextVisit = { villageId: '1', buildingType: 'stable' } as const;
  const cycleResult = nextDelayMs === null ? null : { nextDelayMs, nextLabel: 'training visit', nextVisit };
  expect(scheduler.planNext({ idleDelayMs: 75 * MINUTE, cycleResult, minSleepMs: 8_000 }).delayMs).toBe(delayMs);
  expect(scheduler.getNextWake()).toMatchObject({ at: NOW + delayMs, reason: shown });
});

// A wake can shorten a sleep but not lengthen it: the drawn six seconds cut 40 minutes short,
// while a sleep of four seconds ends first and runs its course.
test.each([
  [40 * MINUTE, 6_000],
  [4_000, 4_000],
])('a wake ends a sleep of %i ms after %i', async (sleepMs, endsAfterMs) => {
  const scheduler = schedulerOf();
  const slept = scheduler.sleep(sleepMs, { signal }).then(() => Date.now() - NOW);
  scheduler.requestWake('village-visit');
  await vi.runAllTimersAsync();
  expect([await slept, scheduler.getNextWake()]).toEqual([endsAfterMs, null]);
});

test('a long break shows as the next wake', () => {
  const scheduler = schedulerOf();
  scheduler.notePaused({ reason: 'long-break', resumeAtMs: NOW + MINUTE });
  expect(scheduler.getNextWake()).toEqual({ at: NOW + MINUTE, reason: 'long-break' });
});

test('settings wake for a village that trains, and those of one apply once, if it succeeds', () => {
  const wake = vi.fn();
  const { noteSettingsChanged, withOneMilitaryWake } = createSettingsWakes(wake);
  // Each call notes two villages inside one batch, and the outcome decides whether the batch wakes
  // at all.
  const apply = (outcome: () => boolean) =>
    withOneMilitaryWake(() => {
      for (const id of ['1', '2']) noteSettingsChanged(trainingVillage(id));
      return outcome();
    }, Boolean);
  noteSettingsChanged(trainingVillage('1', { trainingBuildings: [] }));
  noteSettingsChanged({ ...trainingVillage('1'), availableInSidebar: false });
  apply(() => false);
  expect(() => apply(() => JSON.parse(''))).toThrow();
  // Nothing so far may wake: a village without training buildings, one not available in the
  // sidebar, a batch that fails and a batch that throws.
  expect(wake).toHaveBeenCalledTimes(0);
  noteSettingsChanged(trainingVillage('1'));
  expect(wake).toHaveBeenCalledTimes(1);
  apply(() => true);
  // The count runs on from the single change before, so the successful batch of two villages added
  // one wake, not two.
  expect(wake).toHaveBeenCalledTimes(2);
});
