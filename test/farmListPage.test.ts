/*
 * Runs the farm list page functions against a practice world in a real browser: reading rows,
 * ticking and unticking, starting lists, and getting to the page from another village. One world
 * and one signed-in tab serve the whole run, so `open` sets the lists' state and reloads before a
 * test acts. Results are checked from two sides, by what a function returns and by what the page
 * or the world's ledger shows, because a function that reports success for the wrong row or list
 * is the failure to catch. Several tests change the page while the mouse is already moving.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { readActiveVillageId } from '../src/game/frame.ts';
import type { FarmListKey } from '../src/modules/farm/farmListIdentity.ts';
import { createFarmListVillageFallback } from '../src/modules/farm/opening/farmListVillages.ts';
import { createRefreshFarmListsPage } from '../src/modules/farm/opening/listsReload.ts';
import { createCleanPage } from '../src/modules/farm/page/cleanPage.ts';
import { readFarmList, readFarmLists, resolveFarmListWrapperByKey } from '../src/modules/farm/page/farmLists.ts';
import { waitForUnitIconValue } from '../src/modules/farm/page/footerTroops.ts';
import { getFarmListActivityState } from '../src/modules/farm/page/listActivity.ts';
import { expandFarmListIfNeeded } from '../src/modules/farm/page/listExpansion.ts';
import { snapshotStartButtonStates, waitForStartButtonsToRecover } from '../src/modules/farm/page/listsSettling.ts';
import { createTargetReacquisition } from '../src/modules/farm/page/reacquisition.ts';
import {
  clearFarmTargetSelection,
  defaultClickRowCheckbox,
  getCheckedRowIds,
  getSelectableRowIds,
} from '../src/modules/farm/page/rowBoxes.ts';
import { resolveSendAllFarmList, resolveStartButton } from '../src/modules/farm/page/startButtons.ts';
import { createFarmStartPress } from '../src/modules/farm/page/startPress.ts';
import { scrapeFarmListTargets } from '../src/modules/farm/page/targetRows.ts';
import { selectFarmListTargets } from '../src/modules/farm/page/targetSelection.ts';
import { createOpenRallyPoint } from '../src/modules/navigation/rallyPoint.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { isUnidentifiedOverlayShown } from '../src/modules/pageSafety/gameDialogs.ts';
import { asGamePage, type ElementHandle, type GamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

const NEIGHBOURS = 'list:701';
const STONEHILL = '20003';
const FARM_LISTS = '/build.php?id=39&gid=16&tt=99';
/**
 * `open` shows these two unfolded and the other lists folded, so a test that needs the rows of 702
 * has to unfold it first.
 */
const OPEN_LISTS = [701, 703];
const LIST_STARTED = 'farm list started';

let browser: Browser;
let world: PracticeWorld;
let tab: Page;
let page: GamePage;

const pageSafety = {
  isUnidentifiedOverlayShown,
  reportUnidentifiedDialogUntouched: vi.fn(),
  refuseIfPageCovered: vi.fn(async () => false),
};
const { clickFarmStartButton } = createFarmStartPress({ pageSafety });

beforeAll(async () => {
  browser = await launchBrowser();
  // Slot 39 is empty in Stonehill, and the farm list address asks for slot 39. The last test needs
  // this village without a rally point.
  world = createPracticeWorld({ scenario: { incoming: [], villages: { [STONEHILL]: { buildings: { 39: null } } } } });
  tab = await openSignedIn(browser, world);
  page = asGamePage(tab);
  setHumanPace(50);
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});
// Set again before each test, because the hook below takes the spies away after each one.
beforeEach(() => {
  for (const method of ['log', 'warn', 'debug'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

/** Opens the farm lists as a fresh page in the given states; what happened before doesn't count. */
async function open(states: StatePatch = {}) {
  // The world remembers what earlier tests unfolded, so the state of each list is written anew.
  for (const list of world.state().farmLists) list.expanded = OPEN_LISTS.includes(list.id);
  // Has to come before `goto`, since it is the page loaded next that is drawn in these states.
  world.switches.set(states, { pages: 1 });
  await tab.goto(world.worldUrl + FARM_LISTS);
  // Taken after the load, so that whatever opening the page put into the ledger stays out. `since`
  // slices again on each call and therefore also sees entries added later.
  const before = world.ledger.entries().length;
  const since = () => world.ledger.entries().slice(before);
  return {
    presses: () => since().filter(({ kind }) => kind === 'press'),
    starts: () => since().flatMap((entry) => ('change' in entry && entry.change === LIST_STARTED ? [entry.facts] : [])),
  };
}

async function listOf(key: FarmListKey): Promise<ElementHandle> {
  const list = await resolveFarmListWrapperByKey(page, key);
  if (!list) throw new Error(`No ${key} on the page`);
  return list;
}

/**
 * Counts whatever is checked inside any list, not just the `selectOne` boxes of rows.
 */
const tickedBoxes = () => tab.locator('.farmListWrapper :checked').count();

/** Changes the page on the hand's way to whatever it is going to press next. */
const whenTheHandComes = (change: () => void) =>
  tab.evaluate(`document.addEventListener('pointermove', ${change}, { once: true })`);

/**
 * These functions reach the page as source text, so they may use nothing from outside themselves.
 * `whenTheHandComes` pastes one into a listener that runs at the first pointer movement and then
 * goes away, which puts the change between choosing an element and pressing it.
 */
const REDRAWN = {
  'drawn anew': () => {
    // Parsing the same markup again makes new elements: handles taken earlier point to detached
    // ones, and ticks set by hand are lost, because markup doesn't carry them.
    for (const list of document.querySelectorAll('.farmListWrapper')) list.outerHTML = String(list.outerHTML);
  },
  'put in another order': () => {
    // Putting each one in front of those before it reverses them, 1, 2, 3 becoming 3, 2, 1. The
    // elements stay the same, so handles and ticks survive and only positions go stale.
    for (const one of document.querySelectorAll('.farmListWrapper, tr.slot')) one.parentElement?.prepend(one);
  },
  'filled with other rows and lists': () => {
    // Each element takes the value of the one before it, and the first takes the last through
    // `at(-1)`: 701, 702, 703 become 703, 701, 702. Handles remain attached but now stand for
    // another list or row.
    const rotate = (selector: string, name: string) => {
      const elements = [...document.querySelectorAll(selector)];
      const values = elements.map((element) => element.getAttribute(name) ?? '');
      for (const [index, element] of elements.entries()) element.setAttribute(name, values.at(index - 1) ?? '');
    };
    rotate('.dragAndDrop', 'data-list');
    rotate('[name="selectOne"]', 'data-slot-id');
  },
  emptied: () => {
    // The list wrappers stay, so a held container is still attached although nothing in it can be
    // ticked or started.
    for (const one of document.querySelectorAll('.startFarmList, tr.slot')) one.remove();
  },
};

const leaveAsItIs = () => {};
const nameOneTarget = () => {
  // Ticked rows that share one target id can't be told apart by it, so clearing one tick per
  // target would leave the others behind.
  for (const box of document.querySelectorAll<HTMLElement>('[name="selectOne"]:checked')) box.dataset.targetId = '7';
};

test.each([
  { ticked: 'different targets', change: leaveAsItIs },
  { ticked: 'one target several times', change: nameOneTarget },
])('clears stray ticks of every list, opened or not, before any may be started: $ticked', async ({ change }) => {
  const { starts } = await open({ farmList: { ticks: 'stray' } });
  await tab.evaluate(change);
  const { gate, listCount } = await createCleanPage().sweepFarmListsClean(page);
  expect(listCount).toBe(5);
  // All five keys must be there, though only 701 and 703 were unfolded; a list that couldn't be
  // proven clean would be missing here.
  expect([...gate.cleanKeys]).toEqual([701, 702, 703, 704, 705].map((id) => `list:${id}`));
  expect(gate.blockedKeys.size).toBe(0);
  expect(await tickedBoxes()).toBe(0);
  expect(starts()).toEqual([]);
});

test('reads, ticks and starts one list like a person', async () => {
  const { starts, presses } = await open();
  const list = await listOf(NEIGHBOURS);
  const rows = await scrapeFarmListTargets(list);
  expect(rows).toMatchObject([
    { targetId: '90001', distance: 10.2, lastLoot: 240, requiredTroops: 10, requiredUnitClass: 't1', isActive: true },
    { targetId: '90002', unsafeLastRaidReason: 'lost_last_attack' },
    { targetId: '90003', isActive: false, unsafeLastRaidReason: 'won_with_losses', lastLoot: 1040 },
  ]);
  // One of the three rows is wanted, and it needs 10 of the 100 `t1` given as available, so its
  // own box is ticked instead of the select-all box.
  const result = await selectFarmListTargets(page, {
    container: list,
    intendedTargets: rows.slice(0, 1),
    allSelectableRowIds: await getSelectableRowIds(list),
    availableByTroopType: { t1: 100 },
  });
  expect(result).toMatchObject({ success: true, mode: 'individual', selectedTargetIds: ['90001'] });
  expect(await waitForUnitIconValue(list, 3_000, 'tribe3', 't1')).toBe(1_120);

  const { buttonHandle } = await getFarmListActivityState(list);
  // Must be taken before the press, because the wait further down compares the buttons with this
  // state.
  const before = await snapshotStartButtonStates(page);
  expect(buttonHandle && (await clickFarmStartButton(page, buttonHandle, 0))).toBe(true);
  // The world may record the start after the press has returned, hence the waiting. One raid
  // matches the one ticked row.
  await vi.waitFor(() => expect(starts()).toEqual([{ list: 701, raids: 1 }]));
  expect(await waitForStartButtonsToRecover(page, before, { pressedKey: NEIGHBOURS })).toMatchObject({
    recovered: true,
    waited: true,
  });
  // The list length counts too: one press for the box and one for the button, and nothing besides.
  expect(presses()).toMatchObject([
    { element: 'input', trusted: true },
    { element: 'button.startFarmList', trusted: true },
  ]);
});

test('ticks a whole list by its own select-all box, and row by row where that ticks others', async () => {
  await open({ farmList: { selectAll: 'safeRows' } });
  const select = async (key: FarmListKey) => {
    const container = await listOf(key);
    // List 702 starts folded; its rows have to be in the page before they are read.
    await expandFarmListIfNeeded(page, container, key);
    const intendedTargets = (await scrapeFarmListTargets(container)).filter(({ isActive }) => isActive);
    const allSelectableRowIds = await getSelectableRowIds(container);
    const given = { container, intendedTargets, allSelectableRowIds, availableByTroopType: { t1: 1_000 } };
    const { mode } = await selectFarmListTargets(page, given);
    // Compares ids in page order, so a missing row and an extra one both make it false.
    return { mode, isExact: (await getCheckedRowIds(container)).join() === allSelectableRowIds.join() };
  };
  // Both lists end up with exactly their selectable rows ticked, but under `safeRows` the
  // select-all box can do that for 702 only.
  expect(await select('list:702')).toEqual({ mode: 'select-all', isExact: true });
  expect(await select(NEIGHBOURS)).toEqual({ mode: 'individual', isExact: true });
});

test.each(Object.entries(REDRAWN))('ticks the wanted row or none on a page that is %s', async (_name, change) => {
  await open();
  const container = await listOf(NEIGHBOURS);
  await whenTheHandComes(change);
  const { success } = await defaultClickRowCheckbox(page, { targetId: '90001' }, true, {
    listLabel: 'List',
    container,
  });
  // Reads the page afresh instead of asking `container`, which may be detached by now or carry
  // another list's id.
  const ticked = (await readFarmLists(page))?.lists.flatMap(({ rows }) => rows.filter(({ box }) => box?.ticked)) ?? [];
  // Refusing is allowed, a wrong row isn't: success must mean that 90001 alone is ticked, and
  // failure that nothing is.
  expect(ticked.map(({ slotId }) => slotId)).toEqual(success ? ['90001'] : []);
});

test.each(Object.entries(REDRAWN))('starts the prepared list or none on a page that is %s', async (_name, change) => {
  const { starts } = await open();
  const container = await listOf(NEIGHBOURS);
  await defaultClickRowCheckbox(page, { targetId: '90001' }, true, { listLabel: 'List', container });
  const start = await resolveSendAllFarmList(page, { listIndex: 0, listId: '701' });
  if (!start) throw new Error('No start button');
  // Parks the mouse before the listener is set, so this movement doesn't use up the change; the
  // next one, towards the button, does.
  await tab.mouse.move(5, 5);
  await whenTheHandComes(change);
  const isPressed = await clickFarmStartButton(page, start.button, 0, {
    // Asks from the button outwards which list it sits in now and what is ticked there. A button
    // that has passed to another list, or whose list has lost its tick, is thereby refused.
    async verifyBeforePress() {
      const list = await readFarmList(start.button);
      return list?.key === NEIGHBOURS && (await getCheckedRowIds(start.button)).join() === '90001';
    },
  });
  // Gives a late start request time to arrive; otherwise an empty ledger would prove nothing.
  await tab.waitForLoadState('networkidle');
  expect(starts()).toEqual(isPressed ? [{ list: 701, raids: 1 }] : []);
});

test.each(Object.entries(REDRAWN))('gives back a page without ticks although it is %s', async (_name, change) => {
  await open();
  const container = await listOf('list:703');
  for (const targetId of (await getSelectableRowIds(container)).slice(0, 3)) {
    await defaultClickRowCheckbox(page, { targetId }, true, { listLabel: 'List', container });
  }
  const cleanPage = createCleanPage();
  // Set only after the three ticks are made, so the change hits the unticking and not the
  // preparation.
  await whenTheHandComes(change);
  const { clean } = await cleanPage.untickListsBeforeRelease(page, [{ key: 'list:703' }], { reason: 'yield' });
  // The answer has to agree with the page: clean only if no tick is left. If some are, the list
  // must be remembered by its key, as the next line checks.
  expect(clean).toBe((await tickedBoxes()) === 0);
  expect(cleanPage.getListKeysLeftUncleanAtRelease()).toEqual(clean ? [] : ['list:703']);
});

test.each([
  { selectAll: 'everyRow', singly: 0 },
  { selectAll: 'safeRows', singly: 5 },
] as const)('takes the ticks of a long list back by its select-all box: $selectAll', async ({ selectAll, singly }) => {
  const { presses } = await open({ farmList: { selectAll } });
  // Sets the ticks by script, which adds no presses to the ledger, and leaves the first box free
  // so that the list is nearly but not quite full.
  const tickMost = (boxes: Element[]) => {
    for (const box of boxes.slice(1)) (box as HTMLInputElement).checked = true;
  };
  await tab.locator('.farmListWrapper:has([data-list="703"]) [name="selectOne"]:enabled').evaluateAll(tickMost);
  const before = await tickedBoxes();
  const { clean } = await createCleanPage().untickListsBeforeRelease(page, [{ key: 'list:703' }]);
  // 26 ticks are gone after 2 presses under `everyRow`. Under `safeRows` five rows need a press of
  // their own, which makes 2 + 5 = 7.
  expect([before, clean, await tickedBoxes(), presses().length]).toEqual([26, true, 0, 2 + singly]);
});

test('stops unticking one by one as soon as somebody more urgent waits', async () => {
  const { presses } = await open();
  const container = await listOf(NEIGHBOURS);
  const ids = await getSelectableRowIds(container);
  for (const targetId of ids) await defaultClickRowCheckbox(page, { targetId }, true, { listLabel: 'List', container });
  // Ticking has already cost `ids.length` presses, so the first untick goes over that number and
  // the request to yield arrives right after it.
  const shouldInterrupt = () => (presses().length > ids.length ? 'yield' : null);
  // One row is unticked before the stop takes hold, and the others keep their ticks.
  expect(await clearFarmTargetSelection(page, container, { shouldInterrupt })).toHaveLength(1);
  expect(await getCheckedRowIds(container)).toHaveLength(ids.length - 1);
});

test('finds a target again after its list and its row have moved', async () => {
  await open();
  await tab.evaluate(REDRAWN['put in another order']);
  // The positions describe the page before it was reversed; only the ids can still be relied on to
  // find the list and the row.
  const target = {
    targetId: '90002',
    rowIndex: 1,
    listId: '701',
    listIndex: 0,
    elementId: null,
    elementIndex: 0,
  };
  const { reacquireTarget } = createTargetReacquisition();
  const { checkbox } = await reacquireTarget(page, target);
  expect(await checkbox?.getAttribute('data-slot-id')).toBe('90002');
  // List 701 exists but has no such target. Both parts come back null, so no other row is offered
  // in its place.
  const gone = { ...target, targetId: '1' };
  expect(await reacquireTarget(page, gone)).toEqual({ container: null, checkbox: null });
});

test('starts a list far down a long page', async () => {
  const [first] = world.state().farmLists;
  const targets = first?.targets ?? [];
  // A hundred copies of the first list's targets push list 703 far down. The world is shared with
  // other tests, so the targets are put back at the end.
  if (first) first.targets = Array.from({ length: 100 }, () => targets).flat();
  const { starts } = await open();
  const start = await resolveSendAllFarmList(page, { listIndex: 2, listId: '703' });
  expect(start && (await clickFarmStartButton(page, start.button, 2))).toBe(true);
  await expect.poll(starts).toMatchObject([{ list: 703 }]);
  if (first) first.targets = targets;
});

test('presses nothing under a dialog that nobody knows', async () => {
  const { presses } = await open({ frame: { dialog: 'news' } });
  const start = await resolveStartButton(page, 0);
  const onPageBlocked = vi.fn();
  // The refusal is both returned and reported with its reason, so a caller can tell a blocked page
  // from a button that failed.
  expect(start && (await clickFarmStartButton(page, start.button, 0, { onPageBlocked }))).toBe(false);
  expect(onPageBlocked).toHaveBeenCalledWith('unidentified-game-dialog');
  expect(await createRefreshFarmListsPage({ pageSafety })(page)).toMatchObject({ success: false });
  // Neither the start nor the reload may press anything, not even to close the dialog.
  expect(presses()).toEqual([]);
});

test('opens the farm lists from another village when the active one has no rally point', async () => {
  // Makes Stonehill the active village, so the first attempt is bound to fail for want of a rally
  // point.
  await tab.goto(`${world.worldUrl}/dorf1.php?newdid=${STONEHILL}`);
  const { navigateToVillageView } = createVillageViews({
    dialogs: {
      // No dialog stands in the way in this test, so the dialog and cover checks are answered with
      // fixed values.
      hitsShowDialogOverlay: () => false,
      recoverFromBlockingDialogOverlay: async () => ({ dismissed: false, via: 'already-closed' }),
    },
    pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect: vi.fn() },
  });
  const { openFarmLists, getState } = createFarmListVillageFallback({
    getVillages: () =>
      world.state().villages.map(({ id, name }) => ({ id: String(id), name, isCapital: id === 20001 })),
    activateVillage: (_page, { id }) => tab.goto(`${world.worldUrl}/dorf1.php?newdid=${id}`),
    readActiveVillage: readActiveVillageId,
    hasHigherPriorityWaiter: () => false,
    openRallyPoint: createOpenRallyPoint({
      session: { detectAuthRequired: async () => null },
      navigateToVillageView,
      // Presses once and doesn't wait for a request to be heard.
      pressUntilHeard: (_page, _address, press) => press(),
    }),
  });
  expect(await openFarmLists(page)).toMatchObject({
    success: true,
    villageId: '20001',
    attempts: [{ villageId: STONEHILL, outcome: 'no-rally-point' }],
  });
  // The outcome is remembered: 20001 as the last village that worked, and Stonehill as unsuitable.
  expect(getState()).toMatchObject({ lastGoodVillageId: '20001', unsuitable: [{ villageId: STONEHILL }] });
  // Works only because `openFarmLists` has left the tab on the farm lists.
  expect(await createRefreshFarmListsPage({ pageSafety })(page)).toEqual({ success: true });
});
