/*
 * Checks how the search for a village with the farm-list tab moves through an account, and how its
 * failures are classified and worded. A fake account of four villages supplies the answers, a
 * clock that moves by hand and a record of the villages that were tried. The fallback under test
 * lives as long as its account, so marks made by one opening shape the next one within the same
 * test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { RallyPointOpening } from '../../navigation/rallyPoint.ts';
import { createFarmListVillageFallback, type FarmListVillageFallbackDeps } from './farmListVillages.ts';
import { classifyOpenFailure, describeFarmListOpenFailure } from './openFailure.ts';

const HOUR_MS = 3_600_000;
/**
 * An empty object will do, since the fakes never touch the page.
 */
const page = {} as GamePage;

const NO_TAB: RallyPointOpening = {
  success: false,
  reason: 'rally-point-tab-not-found',
  code: 'rally-point-tab-not-found',
  details: {},
};
/**
 * The mismatch decides the class: a differing gid speaks of the building, another field does not.
 */
const slotFailure = (mismatch: object): RallyPointOpening => ({
  success: false,
  reason: 'rally-point-slot-failed',
  code: 'rally-point-slot-failed',
  details: { navigation: { code: 'navigation-slot-identity-mismatch', details: { mismatch } } },
});
/**
 * Keeps the code of a missing tab, which proves that the login reason takes precedence over it.
 */
const LOGIN: RallyPointOpening = { ...NO_TAB, reason: 'AUTH_REQUIRED' };

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

/** Four villages, the second one the capital; those named in `answers` don't open. */
function account(answers: Record<string, RallyPointOpening>, overrides: Partial<FarmListVillageFallbackDeps> = {}) {
  let now = 0;
  let activeId = '1';
  const tried: string[] = [];
  const fallback = createFarmListVillageFallback({
    getVillages: () => ['1', '2', '3', '4'].map((id) => ({ id, name: `V${id}`, isCapital: id === '2' })),
    async activateVillage(_page, { id }) {
      // The fake rally point answers for the active village, so the switch has to take effect
      // here.
      activeId = id;
      return true;
    },
    readActiveVillage: async () => activeId,
    hasHigherPriorityWaiter: () => false,
    async openRallyPoint() {
      tried.push(activeId);
      return answers[activeId] ?? { success: true, tab: 'farm-list', url: '' };
    },
    now: () => now,
    ...overrides,
  });
  return {
    ...fallback,
    answers,
    async open() {
      // Emptied for each opening, while the marks inside the fallback stay; the result gets a copy
      // for the same reason.
      tried.length = 0;
      const result = await fallback.openFarmLists(page);
      return { result, tried: [...tried] };
    },
    // Also sets the active village, because an earlier opening may have left another one active.
    pass(hours: number, village: string) {
      now += hours * HOUR_MS;
      activeId = village;
    },
  };
}

test('goes on to the capital, and spares the unsuitable village for six hours', async () => {
  const { open, pass } = account({ 1: NO_TAB });
  expect(await open()).toMatchObject({ result: { success: true, villageId: '2' }, tried: ['1', '2'] });
  pass(5, '1');
  // Five hours on, village 1 is still marked; two more make seven, past the limit, and it is tried
  // first again.
  expect((await open()).tried).toEqual(['2']);
  pass(2, '1');
  expect((await open()).tried).toEqual(['1', '2']);
});

test('gives up after three villages, and then asks only the likeliest one again', async () => {
  const { open, pass } = account({ 1: NO_TAB, 2: NO_TAB, 3: NO_TAB, 4: slotFailure({ gid: 10 }) });
  const { result, tried } = await open();
  // The active village, the capital and then village 3 fill the limit of three, so village 4 has
  // to wait.
  expect(tried).toEqual(['1', '2', '3']);
  // The capital is among the tried villages and none of them showed the tab, which raises the
  // suspicion.
  expect(result).toMatchObject({ success: false, code: 'rally-point-tab-not-found', goldClubSuspected: true });
  pass(0, '1');
  // Village 4 is the one left without a mark. Its failure marks it too, so the next opening falls
  // back to the capital alone.
  expect((await open()).tried).toEqual(['4']);
  pass(0, '1');
  expect((await open()).tried).toEqual(['2']);
});

// In each case village 1 fails first, and the search must end there instead of going on to the
// capital.
test.each<{ answer: RallyPointOpening; deps?: Partial<FarmListVillageFallbackDeps>; expected: object; why: string }>([
  { answer: LOGIN, expected: { reason: 'AUTH_REQUIRED', attempts: [] }, why: 'the game asks for a login' },
  {
    answer: NO_TAB,
    deps: { hasHigherPriorityWaiter: () => true },
    expected: { code: 'farm-list-yield-to-priority', attempts: [{ villageId: '1' }] },
    why: 'something more important waits',
  },
  {
    answer: NO_TAB,
    deps: { activateVillage: async () => null },
    expected: { code: 'farm-list-village-switch-failed' },
    why: 'the village cannot be switched',
  },
])('tries no second village when $why', async ({ answer, deps, expected }) => {
  const { result, tried } = await account({ 1: answer }, deps).open();
  expect(result).toMatchObject({ success: false, ...expected });
  expect(tried).toEqual(['1']);
});

// A null outcome means that the failure says nothing about the village.
test.each([
  { failure: NO_TAB, outcome: 'no-farm-list-tab' },
  { failure: slotFailure({ gid: null }), outcome: 'no-rally-point' },
  { failure: slotFailure({ href: 12 }), outcome: null },
  { failure: LOGIN, outcome: null },
])('takes $failure.reason for $outcome', ({ failure, outcome }) => {
  expect(classifyOpenFailure(failure)).toBe(outcome);
});

// The names are listed once per attempt, so a village tried twice appears twice.
test.each([
  {
    outcomes: ['no-farm-list-tab'] as const,
    goldClubSuspected: true,
    text: 'No tried village shows the Farm List tab (tried: Oakford). Gold Club may be inactive on this account.',
  },
  {
    outcomes: ['no-rally-point', 'no-rally-point'] as const,
    goldClubSuspected: false,
    text: 'No Rally Point in the tried village(s): Oakford, Oakford.',
  },
  { outcomes: [], goldClubSuspected: false, text: 'No village with a Farm List tab found this cycle.' },
])('says "$text"', ({ outcomes, goldClubSuspected, text }) => {
  const attempts = outcomes.map((outcome) => ({ villageId: '1', villageName: 'Oakford', outcome }));
  expect(describeFarmListOpenFailure({ attempts, goldClubSuspected })).toBe(text);
});
