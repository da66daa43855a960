/*
 * Checks the timing of automatic visits at four levels: the pure forecast, the running loop, the
 * choice between two sources of readings, and the claim that guards a run. Times are minutes
 * relative to a frozen noon, and fake timers move the clock, so hours of countdown pass at once.
 * The loop tests change the config, the reading or the page reservations while the loop runs and
 * then look at the plan it shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { createPageReservationGate } from '../../../core/reservationGate.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { createDataHub } from '../../dataHub/dataHub.ts';
import { createDataHubReader } from '../../dataHub/dataHubReader.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import { createNpcClaim } from '../claim.ts';
import { createCapitalReader } from './capitalReading.ts';
import { runCheckLoop } from './checkLoop.ts';
import { type CapitalReading, type NpcPreviousVisit, planNpcVisit } from './visitForecast.ts';
import { freshWorkerState } from './workerState.ts';

const NOON = Date.parse('2026-12-26T12:00:00Z');
const at = (minutes: number) => NOON + minutes * MINUTE_MS;
const iso = (minutes: number) => new Date(at(minutes)).toISOString();
/**
 * Percentage rule alone, as the minimum is 0. A draw of 0.5 from the interval 10 to 20 gives the
 * 15 minutes seen in the table below.
 */
const RULES = { min: 10, max: 20, minimumCropToExchange: 0, cropFillPercentToExchange: 90 };

/** A granary of 10,000 that is due at 9,000. */
function reading(crop: number | null, netCrop: number | null = 2_000, minute = 0): CapitalReading {
  return {
    observedAt: iso(minute),
    resources: { wood: 0, clay: 0, iron: 0, crop },
    capacity: { warehouse: 10_000, granary: 10_000 },
    production: { netCrop, netCropObservedAt: iso(minute) },
  };
}

/**
 * A successful, recorded visit that ended at noon; each case overrides just what it is about.
 */
function visit(change: Partial<NpcPreviousVisit>): NpcPreviousVisit {
  const done = { status: 'executed', reason: 'forecast', observationRecorded: true } as const;
  return { ...done, completedAt: NOON, ...change };
}

beforeEach(() => {
  // Date.now is frozen along with the timers, which makes the expected minutes exact.
  vi.useFakeTimers({ now: NOON });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  [reading(8_000), null, 'forecast 30.5'],
  [reading(9_000), null, 'threshold-reached 0.5'],
  [reading(9_000), visit({}), 'threshold-reached 2.5'],
  [reading(9_000), visit({ observationRecorded: false }), 'threshold-reached-backoff 15'],
  [reading(9_000), visit({ status: 'nothing-to-exchange' }), 'threshold-reached-backoff 15'],
  [
    reading(9_000),
    visit({ status: 'skipped-below-threshold', reason: 'threshold-reached' }),
    'threshold-reached-backoff 15',
  ],
  [reading(8_900), visit({ status: 'failed' }), 'retry-backoff 15'],
  [reading(8_990), visit({ status: 'skipped-below-threshold' }), 'forecast 2'],
  [reading(0), null, 'max-interval 180'],
  [reading(8_000, 0), null, 'crop-not-rising 180'],
  [reading(8_000, 0, -180), null, 'crop-not-rising 10'],
  [reading(9_000, 0, -181), null, 'stale 15'],
  [reading(8_000, null), null, 'stale 15'],
  [reading(null), null, 'no-data 15'],
  [null, null, 'no-data 15'],
])('plan %#: $2', (capitalSnapshot, previousVisit, expected) => {
  // With 0.5 the jitter is half a minute. 8,000 crop lacks 1,000, which takes 30 minutes at 2,000
  // an hour, hence 30.5. 8,990 would be due after 0.8 minutes but is lifted to the two-minute gap
  // after the noon visit. An empty granary would need 270 minutes and is cut to 180. A reading
  // exactly 180 minutes old still counts, and its plan falls to the 10-minute minimum; at 181 it
  // is stale.
  const inputs = { nowMs: NOON, rules: RULES, maxIntervalMinutes: 180, random: () => 0.5 };
  const { reason, nextCheckAt } = planNpcVisit({ ...inputs, capitalSnapshot, previousVisit });
  expect(`${reason} ${(nextCheckAt - NOON) / MINUTE_MS}`).toBe(expected);
});

function startLoop(first: CapitalReading) {
  const config = createConfig();
  config.villages = [{ ...buildSafeDefaultVillage('7', 'Oakford'), isCapital: true }];
  // Object.assign returns the config's own auto object, so a test that edits it edits what the
  // loop reads.
  const auto = Object.assign(config.npcExchange.auto, { enabled: true, cropFillPercentToExchange: 90 });
  auto.checkIntervalMinutesRange = { min: 10, max: 20 };
  const gate = createPageReservationGate({ random: () => 0 });
  const state = freshWorkerState();
  const stop = new AbortController();
  const checks: string[] = [];
  // A holder rather than a plain value, so that a test can swap the reading during the countdown.
  const capital = { reading: first };
  // A draw of 0 removes the jitter and picks the lower end of the interval.
  const deps = { config, getVillagesReady: () => true, isExecutionAllowed: () => true, random: () => 0 };
  // Not awaited here: the loop runs on in the background until stop is called.
  const ended = runCheckLoop(
    { ...deps, readCapital: () => capital.reading, canStartPageHold: gate.forKey('NPC_EXCHANGE') },
    {
      state,
      signal: stop.signal,
      async runCheck(reason) {
        checks.push(reason);
        throw new Error('A check that fails ends nothing.');
      },
    },
  );
  async function planAfter(minutes: number) {
    await vi.advanceTimersByTimeAsync(minutes * MINUTE_MS);
    // Null while the loop is parked; otherwise the displayed reason and the due time in minutes
    // after noon.
    return state.planned && `${state.planned.nextCheckReason} ${(state.planned.nextCheckAt - NOON) / MINUTE_MS}`;
  }
  // Aborts first and then waits for the loop to end, so it does not run on into the next test.
  return { auto, gate, checks, capital, planAfter, stop: () => Promise.all([stop.abort(), ended]) };
}

test('a countdown follows the capital, but is not put off by small steps or for ever', async () => {
  const { capital, planAfter, stop } = startLoop(reading(8_000));
  const planWith = (crop: number, netCrop: number, minute: number) => {
    capital.reading = reading(crop, netCrop, minute);
    return planAfter(1);
  };
  expect(await planAfter(0)).toBe('forecast 30');
  // The forecast slips to 30.7 (0.1 plus 30.6 minutes), less than the one-minute dead band, so the
  // plan stays at 30.
  expect(await planWith(7_980, 2_000, 0.1)).toBe('forecast 30');
  // 1,000 crop at 1,500 an hour takes 40 minutes from minute 1. The forecast itself moved by more
  // than ten minutes, so the delay is allowed.
  expect(await planWith(8_000, 1_500, 1)).toBe('forecast 41');
  // An earlier time needs no such permission: 20 minutes from minute 2.
  expect(await planWith(8_000, 3_000, 2)).toBe('forecast 22');
  // About 179 minutes from minute 3 would be 182. That is within the reading's own limit of 183
  // but past the countdown's ceiling of 180, counted from its start.
  expect(await planWith(8_000, 335, 3)).toBe('max-interval 180');
  await stop();
});

test('the mode changes a countdown at once, a dodge postpones its check, and the switch ends it', async () => {
  const { auto, gate, checks, planAfter, stop } = startLoop(reading(8_000));
  auto.scheduleMode = 'timer';
  // The switch is noticed at the first poll, five seconds in, hence 10.08 instead of 10.
  expect(await planAfter(1)).toMatch(/^timer 10\.08/);
  // The running countdown keeps its 10.08; the new range first shows in the plan after the next
  // check.
  auto.checkIntervalMinutesRange = { min: 30, max: 40 };
  gate.setConflictFinder(({ now }) => (now < at(12) ? { jobKey: 'dodge', startAt: at(10), endAt: at(12) } : null));
  expect(await planAfter(10)).toMatch(/^dodge-reserved 12\.03/);
  expect(checks).toEqual([]);
  // The postponed check has run and failed at 12.03, and the new lower end of 30 minutes is
  // counted from there.
  expect(await planAfter(2)).toMatch(/^timer 42\.03/);
  auto.enabled = false;
  expect(await planAfter(60)).toBeNull();
  // The check got the reason of its plan, not 'dodge-reserved', and none was added once the switch
  // was off.
  expect(checks).toEqual(['timer']);
  await stop();
});

// In the third case the hub is newer by over six minutes and still loses, so being newer is not
// enough for its stock to be used.
test.each([
  { hubMinute: -0.5, liveMinute: -1.5, crop: 9_500 },
  { hubMinute: -1.5, liveMinute: -0.5, crop: 8_000 },
  { hubMinute: -2.6, liveMinute: -9, crop: 8_000 },
])('the hub at $hubMinute and the live status at $liveMinute tell of $crop crop', ({ hubMinute, liveMinute, crop }) => {
  const hub = createDataHub();
  const seen = { serverKey: 'ts1.example.com', villageId: '7', observedAt: iso(hubMinute) };
  const source = { module: 'build', page: 'dorf1' };
  // No production is recorded in the hub, so the expected netCrop of 2,000 comes from the live
  // status in all three cases.
  hub.record({ ...seen, source, datum: 'stock', value: { wood: 1, clay: 1, iron: 1, crop: 9_500 } });
  hub.record({ ...seen, source, datum: 'capacity', value: { warehouse: 10_000, granary: 10_000 } });
  const readCapital = createCapitalReader({
    getCapitalSnapshot: () => reading(8_000, 2_000, liveMinute),
    readDataHub: createDataHubReader({ hub, getSelectedGameWorldUrl: () => 'https://ts1.example.com' }).read,
  });
  expect(readCapital('7')).toMatchObject({ resources: { crop }, production: { netCrop: 2_000 } });
});

test('a run that outlived a stop neither holds the claim nor frees the next one', () => {
  const claim = createNpcClaim();
  const old = claim.claimNpcExchangeInFlight();
  expect(claim.claimNpcExchangeInFlight()).toBeNull();
  claim.forceReleaseNpcExchangeInFlight();
  const next = claim.claimNpcExchangeInFlight();
  // Releasing the outdated handle must leave the newer claim in place, as a late finally in a
  // stopped run does just this.
  old?.release();
  expect([old?.isHeld(), next?.isHeld(), claim.isNpcExchangeInFlight()]).toEqual([false, true, true]);
});
