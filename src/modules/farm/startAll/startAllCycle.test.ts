/*
 * Runs the start-all cycle against a fake game and checks what it answers and what the game
 * received. The helper builds the fake, sweeps its lists, wraps the reading of the page so that a
 * test can alter what is seen from a chosen look on, and then runs one cycle. A large table covers
 * the reasons for not pressing. The tests after it cover the order of switching off and pressing,
 * an unconfirmed press and the dry run.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { FarmCycleConfig, FarmCyclePlan } from '../farmCyclePlan.ts';
import { createFakeLists, type FakeList, farmConfig, PAGE, WORLD_HOST } from '../farmLists.fixture.ts';
import type { FarmPage } from '../farmPage.ts';
import type { FarmListRowView, FarmListsView, FarmListView } from '../page/farmLists.page.ts';
import type { DeactivatedTargets } from './deactivatedTargets.ts';
import { createStartAllCycle } from './startAllCycle.ts';

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/**
 * Everything a test can change about one run; what it leaves out falls back to a clean page with
 * one list.
 */
type Given = {
  lists?: FakeList[];
  plan?: Partial<FarmCyclePlan>;
  farmPage?: Partial<FarmPage>;
  /** What the page shows otherwise, from the given look on. */
  seen?: {
    list?: Partial<FarmListView>;
    row?: Partial<FarmListRowView>;
    buttons?: FarmListsView['startAllButtons'];
    /**
     * Counts the cycle's own reads from 1; a later number lets the first checks pass and spoils a
     * following look.
     */
    fromLook?: number;
  };
  /** How many lists the sweep found. */
  listCount?: number;
  stores?: Partial<DeactivatedTargets>;
  host?: string | null;
  page?: GamePage;
  skipListKeys?: string[];
};

async function run({
  lists = LISTS(),
  plan,
  farmPage,
  seen,
  listCount,
  stores,
  host = WORLD_HOST,
  page = PAGE,
  skipListKeys,
}: Given) {
  const game = createFakeLists({ lists });
  // Swept before readFarmLists is wrapped, so the sweep's reads are unaltered and do not count as
  // looks.
  const swept = await game.farmPage.sweepFarmListsClean(page);
  // A differing count imitates a sweep that saw another number of lists than the page shows now.
  const sweep = { ...swept, listCount: listCount ?? swept.listCount };
  const { readFarmLists } = game.farmPage;
  let looks = 0;
  game.farmPage.readFarmLists = async (...args) => {
    const view = await readFarmLists(...args);
    looks += 1;
    if (!view || !seen || looks < (seen.fromLook ?? 1)) return view;
    // The row change goes to every row, and the list change is spread last, so it wins over the
    // rows if it brings its own.
    const change = (list: FarmListView) => ({
      ...list,
      rows: list.rows.map((row) => ({ ...row, ...seen.row })),
      ...seen.list,
    });
    return { lists: view.lists.map(change), startAllButtons: seen.buttons ?? view.startAllButtons };
  };
  // Applied after the wrapping, so a test's own readFarmLists replaces the wrapped one.
  Object.assign(game.farmPage, farmPage);
  // The default store starts empty and accepts every write; the spy lets a test see what was
  // recorded.
  const deactivatedTargets: DeactivatedTargets = {
    loadDeactivatedTargets: () => ({ ok: true, entries: [] }),
    recordDeactivatedTarget: vi.fn(() => ({ ok: true }) as const),
    reconcileDeactivatedTargets: () => ({ ok: true, removed: [] }),
    ...stores,
  };
  const runStartAllCycle = createStartAllCycle({
    farmPage: game.farmPage,
    deactivatedTargets,
    targetIndex: { recordFarmListTargets: () => ({ ok: true, updatedListIds: [] }) },
    getWorldHost: () => host,
  });
  const config = farmConfig() as unknown as FarmCycleConfig;
  const cycle = { config, isDryRun: false, farmListCount: 7, shouldInterrupt: () => null, ...plan };
  const result = await runStartAllCycle(page, cycle, { sweep, skipListKeys: new Set(skipListKeys) });
  return { ...game, result, deactivatedTargets };
}

/**
 * A function, because switching off changes the fake's targets: each run needs fresh objects. Slot
 * 2 with its red last raid is the one unsafe target.
 */
const LISTS = (): FakeList[] => [{ id: '7', name: 'Near', targets: [{ id: '1' }, { id: '2', lastRaid: 'red' }] }];
/**
 * The cast to never lets the same failure stand in for methods with different result types.
 */
const refused = (error: string) => () => ({ ok: false, error }) as never;

// Each case names the expected reason and what brings it about. For the unreadable last raid, the
// first look counts 2 rows, while the later look counts 1, because slot 2 has been switched off by
// then.
test.each<Given & { reason: string }>([
  { reason: 'partly-sent-lists', skipListKeys: ['list:7'] },
  { reason: 'world-unknown', host: null },
  { reason: 'world-mismatch', page: { url: () => 'https://ts2.travian.com/build.php' } as GamePage },
  { reason: 'registry-unreadable: broken', stores: { loadDeactivatedTargets: refused('broken') } },
  { reason: 'page-state-unreadable', farmPage: { readFarmLists: async () => null } },
  { reason: 'no-farm-lists', lists: [] },
  { reason: 'list-not-clean', seen: { list: { key: 'list:8' } }, farmPage: {} },
  { reason: 'list-not-clean', listCount: 2 },
  { reason: 'farm-list-limit: 0 < 1', plan: { farmListCount: 0 } },
  { reason: 'collapsed-list-rows-incomplete: list:7', seen: { list: { collapsed: true, statusText: '0/3' } } },
  { reason: 'last-raid-unreadable: 2', seen: { row: { lastRaidCell: false } } },
  { reason: 'last-raid-unreadable: 1', seen: { row: { lastRaidCell: false }, fromLook: 2 } },
  { reason: 'unsafe-row-identity-unreadable', seen: { row: { slotId: '2a' } } },
  { reason: 'ticks-present: 2', seen: { list: { tickedCount: 2 } } },
  { reason: 'start-all-button-missing', seen: { buttons: [] } },
  { reason: 'start-all-button-not-unique', seen: { buttons: [{ disabled: false }, { disabled: false }] } },
  { reason: 'start-all-button-disabled', seen: { buttons: [{ disabled: true }], fromLook: 2 } },
  { reason: 'page-changed', seen: { list: { key: 'pos:0' }, fromLook: 2 } },
  {
    reason: 'deactivation-failed: row-not-unique',
    farmPage: { deactivateFarmTarget: async () => ({ success: false, reason: 'row-not-unique' }) },
  },
  {
    reason: 'unidentified-game-dialog',
    farmPage: {
      // The switching off itself succeeds, but the page is blocked afterwards, and that alone must
      // end the cycle.
      deactivateFarmTarget: async () => ({
        success: true,
        alreadyDisabled: false,
        reason: null,
        pageBlocked: 'unidentified-game-dialog',
      }),
    },
  },
  { reason: 'registry-write-failed: full', stores: { recordDeactivatedTarget: refused('full') } },
  {
    reason: 'unsafe-rows-remain: 1',
    farmPage: { deactivateFarmTarget: async () => ({ success: true, alreadyDisabled: true, reason: null }) },
  },
  {
    reason: 'page-covered',
    farmPage: { clearTransientFarmBlockers: async () => ({ blocked: true, reason: 'page-covered' }) },
  },
  {
    reason: 'start-all-button-not-visible',
    farmPage: { resolveStartAllButton: async () => ({ button: null, reason: 'start-all-button-not-visible' }) },
  },
  {
    reason: 'start-all-button-outside-viewport: scrolled/start-all-covered',
    farmPage: { resolveStartAllPressPoint: async () => ({ point: null, reason: 'scrolled/start-all-covered' }) },
  },
  {
    reason: 'start-all-press-not-dispatched: hit-test other-button-at-point',
    farmPage: {
      // No dispatch was attempted, so the cycle may report that nothing was sent.
      pressStartAll: async () => ({
        moved: true,
        dispatchAttempted: false,
        dispatchConfirmed: false,
        errorPhase: 'pre-press-verify',
        preVerify: { ok: false, reason: 'other-button-at-point' },
      }),
    },
  },
])('does not press: $reason', async ({ reason, ...given }) => {
  const { result, raids } = await run(given);
  expect(result).toMatchObject({ notSent: true, reason, mode: 'start-all' });
  // The answer alone would not prove it: the fake game must not have received a raid either.
  expect(raids).toEqual([]);
});

// The missing button is noticed at the first readiness check, which comes before the switching
// off, so slot 2 keeps its state.
test('switches nothing off for a press that could not follow', async () => {
  const { lists } = await run({ seen: { buttons: [] } });
  expect(lists[0]?.targets[1]?.isOff).toBeUndefined();
});

test('a press that may have reached the game counts as sent', async () => {
  // Attempted but not confirmed: the game may have got the press, so it must not be reported as
  // unsent.
  const press = {
    moved: true,
    dispatchAttempted: true,
    dispatchConfirmed: false,
    errorPhase: 'press-release',
  } as const;
  const { result, deactivatedTargets } = await run({ farmPage: { pressStartAll: async () => press } });
  // One target, not two: slot 2 was switched off before the last look, which leaves slot 1 active.
  const sentLists = [{ name: 'Near', targets: 1 }];
  expect(result).toEqual({ action: 'farm_sent', count: 1, mode: 'start-all', sentLists });
  // The target is recorded with the list and the reason that the page showed.
  expect(deactivatedTargets.recordDeactivatedTarget).toHaveBeenCalledWith(
    WORLD_HOST,
    expect.objectContaining({ slotId: '2', farmListId: '7', listName: 'Near', reason: 'red' }),
  );
});

test('a dry run switches nothing off', async () => {
  const { result, lists, raids } = await run({ plan: { isDryRun: true } });
  expect(result).toEqual({ action: 'farm_dry_run', count: 1, mode: 'start-all' });
  // Slot 2 was never switched off and no raid arrived, although the result counts the list.
  expect([lists[0]?.targets[1]?.isOff, raids]).toEqual([undefined, []]);
});
