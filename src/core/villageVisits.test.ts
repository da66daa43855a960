/*
 * Checks how a visit that has ended is remembered and offered to the military module, using one
 * mocked target registered before each test. By default that target would accept an offer, so a
 * test changes just the one condition it is about. Offers show up as calls of requestEarlyVisit,
 * remembered visits through isFreshNote.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createVillageVisitCoordinator, type VillageVisitCoordinator } from './villageVisits.ts';

const MINUTE = 60_000;
const visit = { module: 'farm', villageId: '7', at: 1_000_000 };

let on: boolean;
let visits: VillageVisitCoordinator;
const target = {
  module: 'military',
  isEnabled: vi.fn(),
  isOnLongBreak: vi.fn(),
  isDueWithin: vi.fn(),
  requestEarlyVisit: vi.fn(),
};

beforeEach(() => {
  // Also drops implementations set by the previous test, such as one that throws, which is why the
  // return values are set again below.
  vi.resetAllMocks();
  on = true;
  target.isEnabled.mockReturnValue(true);
  target.isOnLongBreak.mockReturnValue(false);
  target.isDueWithin.mockReturnValue(true);
  visits = createVillageVisitCoordinator({
    // Read through a function at each call, so a test can flip the switch after the coordinator
    // was built.
    isCombineVillageVisitsOn: () => on,
    config: { villageVisitWindowMinutes: 0 },
  });
  visits.registerTarget(target);
});

test('offers a village that was just left to a module nearly due there', () => {
  expect(visits.noteVisitEnded(visit)).toBe(true);
  expect(target.isDueWithin).toHaveBeenCalledWith('7', 10 * MINUTE, visit.at);
  expect(target.requestEarlyVisit).toHaveBeenCalledExactlyOnceWith('7', visit);
});

// noted is what noteVisitEnded returns: true once the visit is remembered, even if nobody took the
// offer or the target threw. It is false only in the last row, where the switch stops it before
// anything is stored.
test.each([
  { why: 'it is off', arrange: () => target.isEnabled.mockReturnValue(false), noted: true },
  { why: 'it is on a break', arrange: () => target.isOnLongBreak.mockReturnValue(true), noted: true },
  { why: 'it is not due', arrange: () => target.isDueWithin.mockReturnValue(false), noted: true },
  { why: 'it fails', arrange: () => target.isDueWithin.mockImplementation(fail), noted: true },
  { why: 'it made the visit itself', arrange: () => {}, by: 'military', noted: true },
  { why: 'visits are not combined', arrange: () => (on = false), noted: false },
])('makes no offer when $why', ({ arrange, by = 'farm', noted }) => {
  arrange();
  expect(visits.noteVisitEnded({ ...visit, module: by })).toBe(noted);
  expect(target.requestEarlyVisit).not.toHaveBeenCalled();
});

// Both ends of the age range are inclusive: 60,000 ms is still fresh, one more is not. A question
// dated before the visit gets no, and so does the module that made the visit.
test.each([
  { asks: 'military', village: '7', afterMs: MINUTE, fresh: true },
  { asks: 'military', village: '7', afterMs: MINUTE + 1, fresh: false },
  { asks: 'military', village: '7', afterMs: -1, fresh: false },
  { asks: 'military', village: '8', afterMs: 0, fresh: false },
  { asks: 'farm', village: '7', afterMs: 0, fresh: false },
])('$asks asking for village $village after $afterMs ms: fresh is $fresh', ({ asks, village, afterMs, fresh }) => {
  visits.noteVisitEnded(visit);
  expect(visits.isFreshNote(asks, village, visit.at + afterMs)).toBe(fresh);
});

test('remembers the 200 villages left last', () => {
  // These are 201 visits at the same instant, so none is dropped for its age; the limit of 200
  // alone removes village 0, the first one in.
  for (let id = 0; id <= 200; id += 1) visits.noteVisitEnded({ ...visit, villageId: `${id}` });
  expect(['0', '1', '200'].map((id) => visits.isFreshNote('military', id, visit.at))).toEqual([false, true, true]);
});

test('only the military joins visits', () => {
  expect(visits.registerTarget({ ...target, module: 'hero' }).registered).toBe(false);
  // Replaces the registration from beforeEach, since targets are kept by module name.
  // Unregistering therefore leaves no target at all.
  const { registered, unregister } = visits.registerTarget(target);
  unregister();
  visits.noteVisitEnded(visit);
  expect(registered).toBe(true);
  expect(target.requestEarlyVisit).not.toHaveBeenCalled();
});

function fail(): never {
  throw new Error('broken');
}
