/*
 * Plays the farm-list page in memory, so that whole farm cycles can run without a browser. The
 * given lists are the one store of truth: reads build fresh views from them, while ticking,
 * unticking and deactivating change their targets in place. Handles are plain objects cast to the
 * handle type and led back to their list by identity. A press records a raid, takes its troops
 * from the list's village or from the shared pool, and clears the ticks. Tests steer it by
 * changing the lists, setting a hook or replacing a method of the returned page.
 */
import { createConfig } from '../../config/config.ts';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import type { FarmInterruption, FarmListActivityState } from './farmListPage.ts';
import type { FarmTargetRowRecord } from './farmListRow.ts';
import type { FarmPage } from './farmPage.ts';
import type { FarmListView } from './page/farmLists.page.ts';
import { MISSING_RAW_STATE } from './page/listActivity.ts';
import { rowBoxesOf } from './page/rowBoxes.ts';

/**
 * Fields left out get their defaults where they are read, not here. The default of 10 troops
 * stands both in rowOf and in raid, and the two must agree, or a raid would cost something other
 * than its row says.
 */
export type FakeTarget = {
  id: string;
  /** Where it lies on the line of all targets; by default its id says it. */
  x?: number;
  /**
   * Red is told as a lost attack and yellow as a win with losses. Left out, the target counts as
   * safe.
   */
  lastRaid?: 'red' | 'yellow';
  loot?: number;
  troops?: number;
  isOff?: boolean;
  ticked?: boolean;
};

export type FakeList = {
  id: string;
  name?: string;
  targets: FakeTarget[];
  /**
   * Only an explicit false takes the start away; a list that leaves it out can start.
   */
  canStart?: boolean;
  /** Where its troops are at home, on the line of its targets. */
  village?: { x: number; troops: number };
};

/** A press of a start button: which targets the game then raids. */
type Raid = { list: string; targets: string[] };

export const WORLD_HOST = 'ts1.travian.com';
/**
 * Has nothing but its address. Code that reloads or waits for a selector needs a page of the
 * test's own.
 */
export const PAGE = { url: () => `https://${WORLD_HOST}/build.php?id=39&tt=99` } as GamePage;

/**
 * A farm-list page without a browser. As in the game, a list that is started without a tick raids all its active
 * targets, and every raid takes its troops from home.
 */
export function createFakeLists({ lists, troops = 1_000 }: { lists: FakeList[]; troops?: number }) {
  // One entry for each list that a press starts, in the order of the presses.
  const raids: Raid[] = [];
  /** Called at every press, before the game hears of it. */
  const hooks = { beforePress: (_list: FakeList) => {}, afterPress: (_list: FakeList) => {} };
  // One handle for each list, made once, because listOf compares by identity: a handle made anew
  // at each call would match no list.
  const handles = new Map(lists.map((list) => [list, { list } as unknown as ElementHandle]));
  const handleOf = (list: FakeList) => handles.get(list) as ElementHandle;
  // Expects a handle made above. The cast hides a miss, which shows up when the caller reads the
  // undefined list.
  const listOf = (handle: ElementHandle | null) => lists.find((list) => handles.get(list) === handle) as FakeList;
  // Unlike a list handle, a box carries its target inside, so a new object at each call does no
  // harm.
  const boxOf = (target: FakeTarget) => ({ target }) as unknown as ElementHandle;
  const targetOf = (box: ElementHandle) => (box as unknown as { target: FakeTarget }).target;
  // Worked out at each call, so a list whose canStart changes during a test drops out or comes
  // back at once.
  const runnable = () => lists.filter(({ canStart }) => canStart !== false);
  const state = { atHome: troops };

  // A snapshot: ticks set later do not show in a view read earlier. The status text says 0
  // selected whatever is ticked, and tickedCount holds the real number. Without an x, the id gives
  // the place, so target 4 lies at (4|0).
  const viewOf = (list: FakeList): FarmListView => ({
    key: `list:${list.id}`,
    listId: list.id,
    name: list.name ?? `List ${list.id}`,
    collapsed: false,
    expanded: true,
    statusText: `0/${list.targets.length}`,
    startText: null,
    addTargetText: null,
    tickedCount: list.targets.filter(({ ticked }) => ticked).length,
    masterTicked: false,
    inputIds: { rowListIds: [list.id], selectAllListIds: [list.id] },
    rows: list.targets.map(({ id, x = Number(id), lastRaid = null, isOff = false, ticked = false }) => ({
      slotId: id,
      listId: list.id,
      active: !isOff,
      lastRaidCell: true,
      lastRaidState: true,
      lastRaid,
      targetName: `Target ${id}`,
      coordinates: { x, y: 0 },
      box: { id, ticked, usable: !isOff },
    })),
  });

  // The same target as the scraper tells it, with troops needed and loot. Both colours of the last
  // raid make the row unsafe, and only the reason tells them apart.
  const rowOf = ({ id, lastRaid, loot = 100, troops: needed = 10, isOff }: FakeTarget, rowIndex: number) =>
    ({
      targetId: id,
      rowIndex,
      requiredUnitClass: 't1',
      requiredTribeClass: 'tribe1',
      requiredTroops: needed,
      isActive: !isOff,
      loot,
      lootParseValid: true,
      statusFlag: 'safe',
      isUnsafeLastRaid: lastRaid !== undefined,
      unsafeLastRaidReason: lastRaid ? (lastRaid === 'red' ? 'lost_last_attack' : 'won_with_losses') : null,
      rawFields: { coordinates: null },
    }) as unknown as FarmTargetRowRecord;

  // The list's own handle serves as its button handle too, so a button leads straight back to its
  // list.
  const activityOf = (list: FakeList): FarmListActivityState => {
    const startable = list.canStart !== false;
    return {
      exists: true,
      disabled: !startable,
      startable,
      buttonText: 'Start',
      reason: startable ? null : 'start-button-disabled',
      outcome: startable ? 'startable' : 'button-confirmed-disabled',
      buttonHandle: handleOf(list),
      buttonSource: 'header',
      rawState: MISSING_RAW_STATE,
    };
  };

  // With target 1 ticked, 2 unticked and 3 switched off, the raid goes to 1 alone. With no tick at
  // all it goes to 1 and 2.
  function raid(list: FakeList): void {
    const active = list.targets.filter(({ isOff }) => !isOff);
    const ticked = active.filter((target) => target.ticked);
    const raided = ticked.length > 0 ? ticked : active;
    raids.push({ list: list.id, targets: raided.map(({ id }) => id) });
    // Two targets that name no troops cost 20.
    const gone = raided.reduce((sum, { troops: each = 10 }) => sum + each, 0);
    if (list.village) list.village.troops -= gone;
    else state.atHome -= gone;
    for (const target of list.targets) target.ticked = false;
  }

  const start = (list: FakeList | undefined) => (list ? { button: handleOf(list) } : null);
  // Without onlyIds all ticks go; an empty array takes none. There is one result for each box that
  // was ticked, so a list without ticks answers an empty array.
  const untick = (list: FakeList, onlyIds?: readonly string[] | null) =>
    list.targets
      .filter(({ id, ticked }) => ticked && (!onlyIds || onlyIds.includes(id)))
      .map((target) => {
        target.ticked = false;
        return { success: true, method: 'mouse-click' as const, finalState: false };
      });
  const settled = { recovered: true, waited: false, pending: [], interrupted: null as FarmInterruption | null };

  // Partial has the compiler check the methods that are here without asking for the rest. The cast
  // at the end hides a gap, so a method that is left out is undefined when a cycle calls it.
  const farmPage: Partial<FarmPage> = {
    countElements: async () => 0,
    refreshFarmListsPage: async () => ({ success: true }),
    getFarmListDiscoverySummary: async () => ({ discovered: lists.length, active: lists.length, disabled: 0 }),
    logFarmStartButtonDiagnostics: async () => {},
    getRunnableFarmListButtonIndexes: async () => runnable().map((_, index) => index),
    // Takes the ticks out of each list before it calls them clean. The gate refuses a null key, as
    // a list that cannot be named cannot be proven clean.
    async sweepFarmListsClean() {
      for (const list of lists) untick(list);
      const cleanKeys = new Set(lists.map(({ id }) => `list:${id}`));
      const gate = {
        cleanKeys,
        blockedKeys: new Set<string>(),
        isStartAllowed: (key: string | null) => key !== null && cleanKeys.has(key),
      };
      return { interrupted: null, gate, listCount: lists.length };
    },
    async untickListsBeforeRelease(_page, entries) {
      for (const { key } of entries) for (const list of lists) if (key === `list:${list.id}`) untick(list);
      return { clean: true, uncleanKeys: [] };
    },
    readFarmLists: async () => ({ lists: lists.map(viewOf), startAllButtons: [{ disabled: false }] }),
    readFarmList: async (handle) => viewOf(listOf(handle)),
    readFarmListKey: async (handle) => `list:${listOf(handle).id}`,
    getFarmListName: async (handle) => viewOf(listOf(handle)).name,
    getFarmListContainer: async (button) => button,
    resolveFarmListWrapperByKey: async (_page, key) =>
      handleOf(lists.find(({ id }) => key === `list:${id}`) as FakeList),
    captureFarmListIdentity: async () => ({ elementId: null, elementIndex: null }),
    getFarmListActivityState: async (handle) => activityOf(listOf(handle)),
    // The index counts among the lists that can start now, not among all of them; past the end the
    // answer is null.
    resolveStartButton: async (_page, index) => start(runnable()[index]),
    // Finds by id and ignores the index, also when the list cannot start.
    async resolveSendAllFarmList(_page, { listId }) {
      const found = start(lists.find(({ id }) => id === listId));
      return found && { ...found, container: found.button };
    },
    expandFarmListIfNeeded: async () => true,
    findSelectAllCheckbox: async (container) => ({ handle: container, count: 1 }),
    // Overwrites earlier ticks and leaves switched-off targets unticked.
    async clickNativeSelectAll(_page, handle) {
      for (const target of listOf(handle).targets) target.ticked = !target.isOff;
      return { success: true, finalState: true };
    },
    clearFarmTargetSelection: async (_page, container, { onlyIds } = {}) => untick(listOf(container), onlyIds),
    async selectIndividualFarmTargets(_page, targets, { container = null } = {}) {
      const ids = targets.map(({ targetId }) => targetId);
      // Adds to the ticks that are there, whereas selectFarmListTargets below replaces them.
      for (const target of listOf(container).targets) target.ticked ||= ids.includes(target.id);
      return { attemptedTargetIds: ids, failedTargetIds: [] };
    },
    snapshotStartButtonStates: async () => new Map(),
    // The hook runs before the check, so that a test can change the page at the last moment and
    // see the check refuse. A refused press leaves no raid and skips afterPress.
    async clickFarmStartButton(_page, button, _index, { verifyBeforePress = async () => true } = {}) {
      const list = listOf(button as ElementHandle);
      hooks.beforePress(list);
      if (!(await verifyBeforePress())) return false;
      raid(list);
      hooks.afterPress(list);
      return true;
    },
    moveMouseToStartRaidButton: async () => true,
    watchStartAnswer: async () => async () => false,
    waitForFarmListsDomStable: async () => ({ stable: true, count: lists.length }),
    waitForStartButtonsToRecover: async () => settled,

    async scrapeFarmListTargets(container) {
      const { targets, village } = listOf(container);
      return targets.map((target, rowIndex) => {
        // Without a village the home lies at -5, so target 1 is 6 fields away. The distance is
        // what ties a list to a village of the config.
        const distance = Math.abs((target.x ?? Number(target.id)) - (village?.x ?? -5));
        return { ...rowOf(target, rowIndex), distance };
      });
    },
    forgetLoggedReacquisitions() {},
    async reacquireTarget(_page, { targetId, listId }) {
      const list = lists.find(({ id }) => id === listId) as FakeList;
      const target = list.targets.find(({ id }) => id === targetId) as FakeTarget;
      return { container: handleOf(list), checkbox: boxOf(target) };
    },
    isTargetInteractable: async () => true,
    resolveFarmListContainerForTarget: async (_page, { listId }) =>
      handleOf(lists.find(({ id }) => id === listId) as FakeList),
    // A village with 0 troops answers 0; only a list without a village falls back on the shared
    // pool.
    waitForUnitIconValue: async (container) => listOf(container).village?.troops ?? state.atHome,
    async setCheckboxStateWithMouse(_page, checkbox, desiredState) {
      targetOf(checkbox).ticked = desiredState;
      return { success: true, method: 'mouse-click', finalState: desiredState };
    },
    getSelectableRowIds: async (container) => rowBoxesOf(viewOf(listOf(container))).map(({ id }) => id),
    async selectFarmListTargets(_page, { container, intendedTargets = [] }) {
      const selectedTargetIds = intendedTargets.map(({ targetId }) => targetId);
      for (const target of listOf(container).targets) target.ticked = selectedTargetIds.includes(target.id);
      const count = selectedTargetIds.length;
      const selected = { eligibleCount: count, selectedCount: count, selectedTargetIds };
      return { ...selected, success: true, mode: 'select-all', allocatedByTroopType: {} };
    },

    async deactivateFarmTarget(_page, container, { slotId }) {
      const target = listOf(container).targets.find(({ id }) => id === slotId) as FakeTarget;
      // Read before the next line overwrites it, or each target would seem to have been off
      // already.
      const alreadyDisabled = target.isOff === true;
      target.isOff = true;
      return { success: true, alreadyDisabled, reason: null };
    },
    clearTransientFarmBlockers: async () => ({ blocked: false, reason: null }),
    resolveStartAllButton: async () => ({ button: {} as ElementHandle }),
    resolveStartAllPressPoint: async () => ({ point: { x: 1, y: 1 } }),
    // One press for all lists: the hooks run first, then mayPress is asked once, and a yes raids
    // list after list. afterPress is not called on this way.
    async pressStartAll(_page, _button, _point, mayPress) {
      for (const list of lists) hooks.beforePress(list);
      const isPressed = mayPress();
      if (isPressed) for (const list of lists) raid(list);
      return { moved: true, dispatchAttempted: isPressed, dispatchConfirmed: isPressed, errorPhase: null };
    },
    moveToStartAll: async () => {},
  };
  return { lists, raids, hooks, state, farmPage: farmPage as FarmPage };
}

export function farmConfig() {
  return { ...createConfig({}), villages: [{ ...buildSafeDefaultVillage('1', 'Millbrook'), enabled: true }] };
}
