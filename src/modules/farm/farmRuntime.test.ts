/*
 * Drives whole farm cycles against the in-memory lists and checks which targets are raided, when
 * the next run is due and what obstacle is reported. For each game, arrange builds a runtime, a
 * clock that moves only when the test moves it, a flag for someone waiting for the page, and a
 * temporary folder. A test then spoils one thing, mostly by a hook or by replacing a method of the
 * fake page, runs one or more cycles, and reads the raids, the answer or the standstill. Rules
 * that hold for several modes run as tables over them.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { FarmingStrategy } from '../../config/farm.ts';
import { activityFeed } from '../../core/activityFeed.ts';
import { NEVER_RESERVED, UNRECORDED_HEALTH } from '../../core/collaborators.fixture.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { setHumanPace } from '../../utils/pace.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import { createFakeLists, type FakeList, farmConfig, PAGE, WORLD_HOST } from './farmLists.fixture.ts';
import type { FarmPageSafety } from './farmPageSafety.ts';
import { createFarmRuntime, type FarmRuntimeDeps } from './farmRuntime.ts';
import type { SendAllStartMode } from './farmSettings.ts';
import { createRefreshFarmListsPage } from './opening/listsReload.ts';

type Mode = SendAllStartMode | FarmingStrategy;

/**
 * The first two are ways to send whole lists; roi picks single targets and runs when sending whole
 * lists is off.
 */
const MODES: Mode[] = ['per-list', 'start-all', 'roi'];
const MINUTE_MS = 60_000;

// The console methods become silent spies, which keeps the output short and lets a test below read
// what was warned.
beforeEach(() => {
  setHumanPace(1_000_000);
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

/**
 * The fake page goes to the runtime and back to the test as the same object, so a method replaced
 * after this call is the one the next cycle uses. The options in given are spread last and replace
 * a default as a whole: whoever gives a navigation must give all of its methods.
 */
function arrange(lists: FakeList[], mode: Mode, given: Partial<FarmRuntimeDeps<string>> = {}) {
  const game = createFakeLists({ lists });
  const clock = { now: Date.parse('2026-01-05T12:00:00Z') };
  const config = farmConfig();
  const waiting = { isWaiting: false };
  // A folder of its own for each game, or the targets switched off in one test would be remembered
  // in the next.
  const root = mkdtempSync(join(tmpdir(), 'farm-'));
  const farm = createFarmRuntime<string>({
    config,
    settings: {
      getSendAllEnabled: () => mode !== 'roi',
      // roi is no start mode, so it answers per-list here; the line above has already switched
      // whole-list sending off for it.
      getSendAllStartMode: () => (mode === 'start-all' ? mode : 'per-list'),
    },
    farmRoot: () => root,
    navigation: {
      openRallyPoint: vi.fn(),
      ensureSafePage: async () => ({ success: true, url: '' }),
      activateVillageForWorker: async () => null,
      getCurrentActiveVillageId: async () => '1',
    },
    pageSafety: {
      isUnidentifiedOverlayShown: async () => false,
      reportUnidentifiedDialogUntouched() {},
      refuseIfPageCovered: async () => false,
    },
    ensureWorkerSession: async () => true,
    runLoginFlow: async () => true,
    getStatusSnapshot: () => 'snapshot',
    getWorldHost: () => WORLD_HOST,
    healthRecorder: UNRECORDED_HEALTH,
    reportFarmCycleUsage() {},
    observePassiveVillagePage: async () => null,
    onFarmListTargetsRecorded() {},
    isBotRunning: () => true,
    isExecutionEnabled: () => true,
    isManualRunAllowed: () => true,
    canStartPageHold: NEVER_RESERVED,
    onVillageVisitEnded() {},
    lock: { withPageLock: async (operation) => operation(), hasWaiterAbove: () => waiting.isWaiting },
    farmPage: game.farmPage,
    now: () => clock.now,
    ...given,
  });
  return { ...game, farm, clock, config, waiting, root };
}

/**
 * Drops the order and the list of the raids but keeps repeats: a target raided twice stands there
 * twice. The sort is by text, so 10 would come before 2.
 */
const raidedTargets = ({ raids }: { raids: { targets: string[] }[] }) => raids.flatMap(({ targets }) => targets).sort();

/**
 * Targets 1 and 4 are the ones fit for a raid: 1 had no losses, and 4 is yellow in a list whose
 * name marks it as one for oases. 3 is yellow in an ordinary list, and 2, 5 and 6 are red.
 */
const mixedLists = (): FakeList[] => [
  { id: '71', targets: [{ id: '1' }, { id: '2', lastRaid: 'red' }, { id: '3', lastRaid: 'yellow' }] },
  {
    id: '72',
    name: ' Оази Тундра',
    targets: [
      { id: '4', lastRaid: 'yellow' },
      { id: '5', lastRaid: 'red' },
    ],
  },
  { id: '73', targets: [{ id: '6', lastRaid: 'red' }] },
];

test.each(MODES)('%s: raids leave only for safe targets, and the cooldown is armed once', async (mode) => {
  const game = arrange(mixedLists(), mode);
  const next = await game.farm.runFarmQueueCycle(PAGE);
  // A list with nothing but unsafe targets is switched off whole by start-all, and passed over by the others.
  expect(raidedTargets(game)).toEqual(['1', '4']);
  expect(next?.nextLabel).toBe('run');
  // Four minutes part the usual interval from a short retry, which stays below that.
  expect(next?.nextDelayMs).toBeGreaterThanOrEqual(4 * MINUTE_MS);

  game.clock.now += 3 * MINUTE_MS;
  const later = await game.farm.runFarmQueueCycle(PAGE);
  // The second call must answer what is left of the same cooldown. Had it armed a new one, the
  // difference would not be exactly three minutes.
  expect(later?.nextDelayMs).toBe((next?.nextDelayMs ?? 0) - 3 * MINUTE_MS);
  expect(raidedTargets(game)).toEqual(['1', '4']);
});

test.each(['per-list', 'roi'] as const)(
  '%s: gives the page up between presses, and sends the rest later, once',
  async (mode) => {
    // Three lists with one target each, so that each raid can be told by its number.
    const game = arrange(
      [1, 2, 3].map((id) => ({ id: `7${id}`, targets: [{ id: `${id}` }] })),
      mode,
    );
    // The waiter comes right after the first press, when two lists are still to be sent.
    game.hooks.afterPress = () => {
      game.waiting.isWaiting = true;
    };
    const first = await game.farm.runFarmQueueCycle(PAGE);
    expect(game.raids).toEqual([{ list: '71', targets: ['1'] }]);
    // Whoever gets the page next must find no tick left on it, because the game raids what is
    // ticked at a start.
    expect(game.lists.flatMap(({ targets }) => targets.filter(({ ticked }) => ticked))).toEqual([]);
    expect(first?.nextLabel).toBe('retry');
    expect(first?.nextDelayMs).toBeLessThanOrEqual(90_000);

    game.waiting.isWaiting = false;
    game.hooks.afterPress = () => {};
    // Moves the clock by just the delay that was answered, so the retry is due and not a moment
    // late.
    game.clock.now += first?.nextDelayMs ?? 0;
    expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('run');
    // Each target stands here once: the retry sent lists 72 and 73 and left out 71, which had gone
    // before the break.
    expect(raidedTargets(game)).toEqual(['1', '2', '3']);
  },
);

test('per-list: an interrupted cycle that took long sends its rest first, not its first lists again', async () => {
  const game = arrange(
    [1, 2, 3, 4].map((id) => ({ id: `7${id}`, targets: [{ id: `${id}` }] })),
    'per-list',
  );
  // Each press takes three minutes, so the clock stands nine minutes after the first press when
  // the third is over and the waiter comes. By then the first list could pass for one that may go
  // again.
  game.hooks.afterPress = () => {
    game.clock.now += 3 * MINUTE_MS;
    game.waiting.isWaiting = game.raids.length === 3;
  };
  const first = await game.farm.runFarmQueueCycle(PAGE);
  expect(raidedTargets(game)).toEqual(['1', '2', '3']);

  game.waiting.isWaiting = false;
  game.clock.now += first?.nextDelayMs ?? 0;
  await game.farm.runFarmQueueCycle(PAGE);
  // Only target 4 has joined, so the retry began with the list that was still owed its turn.
  expect(raidedTargets(game)).toEqual(['1', '2', '3', '4']);
});

test('per-list: the last lists have their turn too, however often a cycle is cut short', async () => {
  const game = arrange(
    [1, 2, 3, 4, 5].map((id) => ({ id: `7${id}`, targets: [{ id: `${id}` }] })),
    'per-list',
  );
  // Cuts each cycle short after its second press, so that no cycle gets through all five lists.
  game.hooks.afterPress = () => {
    game.waiting.isWaiting = game.raids.length % 2 === 0;
  };
  // Ten cycles of two presses each. The flag is lowered first, or the next cycle would give the
  // page up before its first press.
  while (game.raids.length < 20) {
    game.waiting.isWaiting = false;
    const next = await game.farm.runFarmQueueCycle(PAGE);
    // Longer than a list that was sent is remembered.
    game.clock.now += Math.max(next?.nextDelayMs ?? 0, 30 * MINUTE_MS);
  }
  // Twenty presses over five lists make four for each. Cycles that began at the first list each
  // time would have raided targets 1 and 2 ten times and the others not at all.
  expect(raidedTargets(game).join('')).toBe('11112222333344445555');
});

test('per-list: a list that is cut short every time keeps no other from its turn', async () => {
  const game = arrange(twoLists(), 'per-list');
  // Taken out before the replacement below, so that the wrapper can call the fake's own method and
  // not itself.
  const { expandFarmListIfNeeded, readFarmListKey } = game.farmPage;
  // The waiter is there while list 71 is opened and gone again while 72 is, so 71 is cut short
  // before its press in each cycle that reaches it.
  game.farmPage.expandFarmListIfNeeded = async (page, container, ...given) => {
    game.waiting.isWaiting = (await readFarmListKey(container)) === 'list:71';
    return expandFarmListIfNeeded(page, container, ...given);
  };
  for (let cycle = 0; cycle < 4; cycle += 1) {
    const next = await game.farm.runFarmQueueCycle(PAGE);
    game.waiting.isWaiting = false;
    game.clock.now += Math.max(next?.nextDelayMs ?? 0, 30 * MINUTE_MS);
  }
  // Four cycles make three raids: the first begins at 71 and ends there with nothing sent, and
  // from then on 72 has its turn before 71.
  expect(game.raids.map(({ list }) => list)).toEqual(['72', '72', '72']);
});

test('per-list: gives the page up while unsafe targets are taken out, and doubts none of them for it', async () => {
  const game = arrange(mixedLists(), 'per-list');
  // The waiter comes in the middle of the unticking. A caller that passes shouldInterrupt gets an
  // empty answer, as from a page that stopped before its first box.
  game.farmPage.clearFarmTargetSelection = async (_page, _container, { shouldInterrupt } = {}) => {
    game.waiting.isWaiting = true;
    return shouldInterrupt?.() ? [] : [{ success: true, method: 'mouse-click', finalState: false }];
  };
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('retry');
  expect(game.raids).toEqual([]);
  // An empty answer because of a break must not be taken for an untick that failed, or a healthy
  // list would be held under suspicion.
  expect(vi.mocked(console.warn).mock.calls.join()).not.toContain('unsafe-untick-unverified');
});

test('start-all gives the page up before its press, and never sends lists one by one', async () => {
  const game = arrange(mixedLists(), 'start-all');
  const deactivate = game.farmPage.deactivateFarmTarget;
  // The waiter comes while the first unsafe target is being switched off; the switching itself
  // still goes through.
  game.farmPage.deactivateFarmTarget = (...target) => {
    game.waiting.isWaiting = true;
    return deactivate(...target);
  };
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('retry');
  expect(game.raids).toEqual([]);
  // What was begun is finished and remembered.
  expect(game.farm.loadDeactivatedTargets(WORLD_HOST).entries).toMatchObject([{ slotId: '2', reason: 'red' }]);
});

test('start-all: yellow swords are raided only in lists that bear a name for oases now', async () => {
  const list: FakeList = { id: '71', name: 'Оази тундра', targets: [{ id: '1' }, { id: '2', lastRaid: 'yellow' }] };
  const game = arrange([list], 'start-all');
  await game.farm.runFarmQueueCycle(PAGE);
  // The same list loses its oasis name between two cycles, while its yellow target stays as it is.
  list.name = 'Players';
  game.clock.now = game.farm.getFarmNextRunAt() ?? 0;
  await game.farm.runFarmQueueCycle(PAGE);
  // Target 2 goes along under the first name and stays at home under the second. Had the name been
  // remembered from the first cycle, both raids would be the same.
  expect(game.raids.map(({ targets }) => targets)).toEqual([['1', '2'], ['1']]);
});

test.each(['per-list', 'roi'] as const)(
  '%s: a list that lost its ticks before the press is not started',
  async (mode) => {
    const game = arrange([{ id: '71', targets: [{ id: '1' }, { id: '2', lastRaid: 'red' }] }], mode);
    // Runs after the ticking and before the last check. A start without ticks raids all active
    // targets, so a press here would send troops to the red target 2 as well.
    game.hooks.beforePress = ({ targets }) => {
      for (const target of targets) target.ticked = false;
    };
    // Nothing was sent and nobody was waiting, so the cycle answers null and not a time for the
    // next run.
    expect(await game.farm.runFarmQueueCycle(PAGE)).toBeNull();
    expect(game.raids).toEqual([]);
  },
);

test('a start button that has become another list’s is not pressed', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  const { readFarmList } = game.farmPage;
  // The reading is replaced only at the moment of the press. All that was read before still says
  // list 71, so nothing but the last check can notice the change.
  game.hooks.beforePress = () => {
    game.farmPage.readFarmList = async (inside) => {
      const list = await readFarmList(inside);
      return list && { ...list, key: 'list:72' };
    };
  };
  await game.farm.runFarmQueueCycle(PAGE);
  expect(game.raids).toEqual([]);
});

test.each(MODES)('%s: lets through who comes while the hand is on its way to the button', async (mode) => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], mode);
  const { farmPage, lists, waiting } = game;
  // Waits for a tick before it raises the flag, so that the break falls after the selection and
  // not at the start of the cycle. Once raised, the flag stays.
  const comesOnceTicked = () => {
    waiting.isWaiting ||= lists.some(({ targets }) => targets.some(({ ticked }) => ticked));
  };
  // What each mode looks at last.
  const { readFarmListKey, getFarmListActivityState, resolveStartAllPressPoint } = farmPage;
  if (mode === 'per-list') {
    farmPage.readFarmListKey = (inside) => {
      comesOnceTicked();
      return readFarmListKey(inside);
    };
  } else if (mode === 'start-all') {
    // Start-all sets no ticks, so here the waiter comes as soon as the place to press is looked
    // up.
    farmPage.resolveStartAllPressPoint = (...button) => {
      waiting.isWaiting = true;
      return resolveStartAllPressPoint(...button);
    };
  } else {
    farmPage.getFarmListActivityState = (container) => {
      comesOnceTicked();
      return getFarmListActivityState(container);
    };
  }
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('retry');
  // Makes sure that the replaced method was reached at all; otherwise the test would say nothing
  // about the last moment.
  expect(waiting.isWaiting).toBe(true);
  expect(game.raids).toEqual([]);
});

test.each(['per-list', 'roi'] as const)(
  '%s: touches nothing more once a press has met a dialog nobody knows',
  async (mode) => {
    const game = arrange(twoLists(), mode);
    // The press reports an unknown dialog by its callback and then answers that nothing was
    // pressed, as the cycle must hear why it failed.
    const press = vi.fn<typeof game.farmPage.clickFarmStartButton>(async (_page, _button, _index, options) => {
      options?.onPageBlocked?.('unidentified-game-dialog');
      return false;
    });
    const untick = vi.spyOn(game.farmPage, 'untickListsBeforeRelease');
    game.farmPage.clickFarmStartButton = press;
    await game.farm.runFarmQueueCycle(PAGE);
    // There are two lists, so a single press means that the cycle ended with the dialog and did
    // not go on to 72.
    expect(press).toHaveBeenCalledTimes(1);
    // Even the taking back of ticks is left undone, since that would be clicking on a page whose
    // dialog nobody has read.
    expect(untick).not.toHaveBeenCalled();
  },
);

test('a cycle that fails after a press takes its ticks back, and does not send that list again at once', async () => {
  const game = arrange(
    [
      { id: '71', targets: [{ id: '1' }] },
      { id: '72', targets: [{ id: '2' }] },
    ],
    'per-list',
  );
  const clear = game.farmPage.findSelectAllCheckbox;
  game.farmPage.findSelectAllCheckbox = async (...list) => {
    // Throws once one raid is on record, that is while the second list is being prepared.
    if (game.raids.length === 1) throw new Error('page covered');
    return clear(...list);
  };
  expect(await game.farm.runFarmQueueCycle(PAGE)).toBeNull();
  game.farmPage.findSelectAllCheckbox = clear;
  await game.farm.runFarmQueueCycle(PAGE);
  // The clock has not moved between the two cycles. List 71 still rests from its raid, and the
  // second cycle makes up for 72 alone.
  expect(game.raids.map(({ list }) => list)).toEqual(['71', '72']);
});

test('each village sends its own troops, however few another has', async () => {
  // Each target needs 10 soldiers, so the first village can serve one and the second two.
  const poor = { x: 5, troops: 10 };
  const rich = { x: -9, troops: 20 };
  const game = arrange(
    [
      { id: '71', village: poor, targets: [{ id: '1' }, { id: '2' }] },
      { id: '72', village: rich, targets: [{ id: '3' }, { id: '4' }] },
    ],
    'roi',
  );
  // The config gets villages at the same two places, so that each list can be matched with its
  // home.
  settleAt(game, poor.x, rich.x);
  await game.farm.runFarmQueueCycle(PAGE);
  // From x 5, target 2 is 3 fields away and target 1 is 4, with equal loot, so the ten soldiers go
  // to 2. The 20 of the other village suffice for 3 and 4.
  expect(raidedTargets(game)).toEqual(['2', '3', '4']);
});

test('a place in two lists is raided from both, and rests in each', async () => {
  const game = arrange(
    [
      { id: '71', targets: [{ id: '1' }] },
      { id: '72', targets: [{ id: '2', x: 1 }] },
    ],
    'roi',
  );
  game.config.recentlySentCooldownMinutes = 60;
  // The cycles run at minute 0, 6 and 66. The second falls within the rest of 60 minutes and adds
  // no raid; the third is past it, and both lists raid the place again.
  for (const minutes of [6, 60]) {
    await game.farm.runFarmQueueCycle(PAGE);
    expect(raidedTargets(game)).toEqual(['1', '2']);
    game.clock.now += minutes * MINUTE_MS;
  }
  await game.farm.runFarmQueueCycle(PAGE);
  expect(raidedTargets(game)).toEqual(['1', '1', '2', '2']);
});

test('the fourth interruption in a row takes the usual interval', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  game.waiting.isWaiting = true;
  const labels: (string | undefined)[] = [];
  for (let cycle = 0; cycle < 5; cycle += 1) {
    labels.push((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel);
    // Jumps to the next run, but after the fourth cycle it stops one millisecond short. The fifth
    // thus meets a running cooldown and answers run, where a due cycle would have been interrupted
    // again.
    game.clock.now = Math.max(game.clock.now, game.farm.getFarmNextRunAt() ?? 0) - (cycle === 3 ? 1 : 0);
  }
  // The fourth gets no retry label because the three short retries are used up.
  expect(labels).toEqual(['retry', 'retry', 'retry', undefined, 'run']);
});

test('a start-all that cannot be pressed is tried again soon three times, and then at the usual interval', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'start-all');
  // A missing button with its reason, as the page answers when there is nothing to press.
  game.farmPage.resolveStartAllButton = async () => ({ button: null, reason: 'start-all-button-not-visible' });
  const minutes: number[] = [];
  for (let cycle = 0; cycle < 4; cycle += 1) {
    const { nextDelayMs = 0 } = (await game.farm.runFarmQueueCycle(PAGE)) ?? {};
    minutes.push(Math.floor(nextDelayMs / MINUTE_MS));
    game.clock.now += nextDelayMs;
  }
  // One to four minutes count as soon and four or more as usual. Anything below a minute would
  // mean that the runtime tries without a pause.
  expect(minutes.map((delay) => (delay >= 4 ? 'usual' : delay >= 1 ? 'soon' : 'at once'))).toEqual([
    ...Array(3).fill('soon'),
    'usual',
  ]);
  // The lists themselves could be started; a start-all that fails must not turn into single
  // starts.
  expect(game.raids).toEqual([]);
});

test('a farm that is switched off after its first list has had its turn', async () => {
  const isOn = { now: true };
  const game = arrange(twoLists(), 'per-list', { isExecutionEnabled: () => isOn.now });
  // The first list has gone by now, so the cycle ends with something sent and 72 still waiting.
  game.hooks.afterPress = () => {
    isOn.now = false;
  };
  await game.farm.runFarmQueueCycle(PAGE);
  isOn.now = true;
  game.clock.now += 3 * MINUTE_MS;
  // Three minutes are less than the usual interval, so run here means that the cooldown has been
  // running since the first list. List 72 is not made up for.
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('run');
  expect(game.raids.map(({ list }) => list)).toEqual(['71']);
});

test.each(MODES)('%s: nothing leaves when the farm is switched off with the hand on the button', async (mode) => {
  const isOn = { now: true };
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], mode, { isExecutionEnabled: () => isOn.now });
  // Switches off after all the preparing is done, so only a check made right before the press can
  // still hold the raid back.
  game.hooks.beforePress = () => {
    isOn.now = false;
  };
  expect(await game.farm.runFarmQueueCycle(PAGE)).toBeNull();
  expect(game.raids).toEqual([]);
});

test('the lists of another game world don’t rest from the raids of the one before', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  await game.farm.runFarmQueueCycle(PAGE);
  // The clock stands still, so without this call both the cooldown and the rest of the list would
  // hold the second cycle back.
  game.farm.forgetWorld();
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('run');
  expect(game.raids).toHaveLength(2);
});

test('a dry run prepares everything and presses nothing, also while the cooldown lasts', async () => {
  for (const mode of MODES) {
    const game = arrange(mixedLists(), mode);
    // A real cycle first, so that the cooldown is running when the dry run is asked for.
    await game.farm.runFarmQueueCycle(PAGE);
    const { length } = game.raids;
    // The runtime holds this same config object, so the change takes effect without building a new
    // one.
    game.config.mode = 'dry-run';
    // Just past the one minute of rest set below: the targets are candidates again, while the
    // cooldown of four minutes or more still runs.
    game.clock.now += 61_000;
    // What was raided a minute ago is not a candidate yet.
    game.config.recentlySentCooldownMinutes = 1;
    const answer = await game.farm.runFarmCycleNowCommand(PAGE);
    expect(answer.result?.action).toBe('farm_dry_run');
    expect(game.raids).toHaveLength(length);
  }
});

test('the owner cannot run it twice within a minute, nor past the cooldown', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  expect(await game.farm.runFarmCycleNowCommand(PAGE)).toMatchObject({
    accepted: true,
    reason: null,
    result: { action: 'farm_sent', count: 1 },
    snapshot: 'snapshot',
  });
  // Half a second short of a minute, so the command is refused before any cycle begins.
  game.clock.now += 59_500;
  expect(await game.farm.runFarmCycleNowCommand(PAGE)).toMatchObject({ reason: 'farm-sent-recently', result: null });
  // Exactly 60 seconds: the minute is over, and now the cooldown answers. The command is accepted,
  // but its result is a skip.
  game.clock.now += 500;
  const cooling = await game.farm.runFarmCycleNowCommand(PAGE);
  expect(cooling).toMatchObject({ accepted: true, result: { action: 'skip', reason: 'Farm cooldown active' } });
  // A run that ended in a skip counts as the last run too, and nothing is left in flight.
  expect(game.farm.getManualFarmCycleStatus()).toMatchObject({ inFlight: false, lastRunAt: game.clock.now });
  expect(game.raids).toHaveLength(1);
});

test('the owner’s run ends with the list at which he stops the farm, and the next one does not', async () => {
  const game = arrange(twoLists(), 'per-list');
  // The stop comes from inside the cycle, right after the first press, while 72 is still to come.
  game.hooks.afterPress = game.farm.endManualFarmCycle;
  await game.farm.runFarmCycleNowCommand(PAGE);
  expect(game.raids.map(({ list }) => list)).toEqual(['71']);

  game.hooks.afterPress = () => {};
  game.clock.now = game.farm.getFarmNextRunAt() ?? 0;
  await game.farm.runFarmCycleNowCommand(PAGE);
  // The stop belonged to the run it ended. The next one goes through both lists, beginning again
  // with 71.
  expect(game.raids.map(({ list }) => list)).toEqual(['71', '71', '72']);
});

test('an observer raids nobody, neither by itself nor for its owner', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  game.config.mode = 'observer';
  // The scheduled cycle ends silently with null, while the owner is told the reason in the next
  // lines.
  expect(await game.farm.runFarmQueueCycle(PAGE)).toBeNull();
  expect(await game.farm.runFarmCycleNowCommand(PAGE)).toMatchObject({ accepted: false, reason: 'observer-mode' });
  expect(game.raids).toEqual([]);
});

test('the owner’s run does not stand in line behind the worker’s', async () => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list');
  // Not awaited on purpose: the worker's cycle is still under way when the owner asks.
  const scheduled = game.farm.runFarmQueueCycle(PAGE);
  expect(await game.farm.runFarmCycleNowCommand(PAGE)).toMatchObject({ reason: 'farm-worker-in-flight' });
  // The refused command has not disturbed the worker, whose cycle ends as usual.
  expect((await scheduled)?.nextLabel).toBe('run');
});

test.each([
  { from: 'elsewhere', address: 'dorf1.php', cycles: 1 },
  { from: 'a tab that has lost them', address: 'build.php?id=39&tt=99', cycles: 2 },
])('from $from, another village opens the lists and is reported afterwards', async ({ address, cycles }) => {
  const onVillageVisitEnded = vi.fn();
  // A spy, because the fake refresh below reads from its calls whether a village has been opened.
  // It answers an object, as null would tell that there was none to open.
  const activateVillageForWorker = vi.fn(async () => ({}) as never);
  const navigation: FarmRuntimeDeps<string>['navigation'] = {
    // Only village 2 has the tab with the lists, and the active village 1 is refused with a code.
    openRallyPoint: async (_page, { tab, expectedVillageId }) => {
      const code = 'rally-point-tab-not-found';
      return expectedVillageId === '2'
        ? { success: true, tab, url: '' }
        : { success: false, reason: code, code, details: {} };
    },
    ensureSafePage: async () => ({ success: true, url: '' }),
    activateVillageForWorker,
    getCurrentActiveVillageId: async () => '1',
  };
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list', { navigation, onVillageVisitEnded });
  // The lists become ready only after a village has been activated, so a tab that stands at the
  // right address still fails at first.
  game.farmPage.refreshFarmListsPage = async () =>
    activateVillageForWorker.mock.calls.length > 0 ? { success: true } : { success: false, reason: 'not ready' };
  game.config.villages.push(buildSafeDefaultVillage('2', 'Oakford'));
  const page = { url: () => `https://${WORLD_HOST}/${address}` } as GamePage;
  // From the tab that has lost its lists, the first cycle may only find that out and answer null;
  // the next one goes by way of the other village. From elsewhere this loop does not run.
  for (let cycle = 1; cycle < cycles; cycle += 1) expect(await game.farm.runFarmQueueCycle(page)).toBeNull();
  expect((await game.farm.runFarmQueueCycle(page))?.nextLabel).toBe('run');
  // One visit, one report, with the village that was opened and the time of the test clock, which
  // has not moved.
  expect(onVillageVisitEnded.mock.calls).toEqual([[{ module: 'farm', villageId: '2', at: game.clock.now }]]);
});

test.each<{ fault: 'village' | 'troops' | 'session' | 'tab' | 'lists'; obstacle: string | null }>([
  { fault: 'village', obstacle: 'noVillage' },
  { fault: 'troops', obstacle: 'noTroops' },
  { fault: 'session', obstacle: null },
  { fault: 'tab', obstacle: 'noListTab' },
  { fault: 'lists', obstacle: 'noLists' },
])('without $fault it stands still, for the obstacle $obstacle, until it sends again', async ({ fault, obstacle }) => {
  // An object, so that the handlers below see it when the test mends the fault halfway.
  const missing = { is: fault as string };
  // Follows the navigation: url() reads it at each call, so a cycle sees where the last step has
  // led.
  let address = 'dorf1.php';
  const pageSafety: FarmPageSafety = {
    isUnidentifiedOverlayShown: async () => false,
    reportUnidentifiedDialogUntouched() {},
    refuseIfPageCovered: async () => false,
  };
  const navigation: FarmRuntimeDeps<string>['navigation'] = {
    async openRallyPoint(_page, { tab }) {
      const code = 'rally-point-tab-not-found';
      if (missing.is === 'tab') return { success: false, reason: code, code, details: {} };
      address = 'build.php?id=39&tt=99';
      return { success: true, tab, url: '' };
    },
    ensureSafePage: async () => ({ success: true, url: '' }),
    activateVillageForWorker: async () => null,
    getCurrentActiveVillageId: async () => '1',
  };
  const game = arrange([{ id: '71', canStart: fault !== 'troops', targets: [{ id: '1' }] }], 'per-list', {
    navigation,
  });
  // The real reload takes the place of the fake one, because a lost session and missing lists show
  // only in what the page answers to it.
  game.farmPage.refreshFarmListsPage = createRefreshFarmListsPage({ pageSafety });
  // A capital is asked again in spite of having had no tab.
  const village = Object.assign(game.config.villages[0] ?? {}, { isCapital: true, enabled: fault !== 'village' });
  const page = {
    url: () => `https://${WORLD_HOST}/${address}`,
    async reload() {
      // Without a session, the reload ends on the login page.
      if (missing.is === 'session') address = 'login.php';
      return null;
    },
    // In both cases the lists do not appear. Only the address then tells a lost session from a
    // village without lists.
    waitForSelector: async () =>
      ['lists', 'session'].includes(missing.is) ? Promise.reject(new Error('Timeout')) : null,
  } as unknown as GamePage;
  await game.farm.runFarmQueueCycle(page);
  // A standstill without a known obstacle is an object that holds null. That is not the same as
  // the null at the end, which means that the farm is not standing still.
  expect(game.farm.getFarmStandstill()).toEqual({ obstacle });

  // Matches none of the checks above, so the tab, the session and the lists are back at once.
  missing.is = 'nothing';
  village.enabled = true;
  for (const list of game.lists) list.canStart = true;
  expect((await game.farm.runFarmQueueCycle(page))?.nextLabel).toBe('run');
  expect(game.farm.getFarmStandstill()).toBeNull();
});

test.each([
  { why: 'there are more lists than allowed', lists: 8, cycles: 1, obstacle: 'tooManyLists' },
  { why: 'its file is damaged', lists: 1, isDamaged: true, cycles: 1, obstacle: 'switchedOffUnreadable' },
  { why: 'the button missed once', lists: 1, hasNoButton: true, cycles: 1, obstacle: null },
  { why: 'the button is never there', lists: 1, hasNoButton: true, cycles: 4, obstacle: 'startAllRefused' },
])('all lists are never started together, as $why: the obstacle is $obstacle', async (given) => {
  // Eight lists get the ids 0 to 7 and the targets 10 to 17.
  const lists = Array.from({ length: given.lists }, (_, index) => ({ id: `${index}`, targets: [{ id: `1${index}` }] }));
  const game = arrange(lists, 'start-all');
  if (given.isDamaged) {
    mkdirSync(join(game.root, 'deactivated-targets'));
    // An opening brace alone is not valid JSON, so it cannot be read which targets were switched
    // off.
    writeFileSync(join(game.root, 'deactivated-targets', `${WORLD_HOST}.json`), '{');
  }
  const { readFarmLists } = game.farmPage;
  // The page can be read and has its lists, but shows no button for all of them.
  game.farmPage.readFarmLists = async (...page) => {
    const view = await readFarmLists(...page);
    return view && given.hasNoButton ? { ...view, startAllButtons: [] } : view;
  };
  for (let cycle = 0; cycle < given.cycles; cycle += 1) {
    await game.farm.runFarmQueueCycle(PAGE);
    // Must outlast a short retry, or the next cycle would find itself too early. With four cycles,
    // the first three use up the short retries and the fourth reports the obstacle.
    game.clock.now += 3 * MINUTE_MS;
  }
  // Folds two cases into one: no standstill at all, and a standstill without an obstacle.
  expect(game.farm.getFarmStandstill()?.obstacle ?? null).toBe(given.obstacle);
});

test.each<{ why: string; lists: FakeList[]; beside?: FakeList['targets']; obstacle: string | null }>([
  { why: 'the last raids were lost or empty', lists: [], obstacle: 'noTargets' },
  {
    why: 'another list waits for troops',
    lists: [{ id: '72', canStart: false, targets: [{ id: '4' }] }],
    obstacle: null,
  },
  { why: 'another target rests from its raid', lists: [{ id: '72', targets: [{ id: '4' }] }], obstacle: null },
  { why: 'one beside them rests from its raid', lists: [], beside: [{ id: '3' }], obstacle: null },
])('no target is fit for a raid, $why: the obstacle is $obstacle', async ({ lists, beside = [], obstacle }) => {
  // Neither of the first two is worth a raid: 1 was lost, and 2 brings no loot. What is put beside
  // them decides the case.
  const targets: FakeList['targets'] = [{ id: '1', lastRaid: 'red' }, { id: '2', loot: 0 }, ...beside];
  const game = arrange([{ id: '71', targets }, ...lists], 'roi');
  // Ten hours, so that whatever the first cycle raids is still resting in the second.
  game.config.recentlySentCooldownMinutes = 600;
  await game.farm.runFarmQueueCycle(PAGE);
  // Goes on to the next run if one was set. The maximum keeps the clock from jumping back to zero
  // when there is none.
  game.clock.now = Math.max(game.clock.now, game.farm.getFarmNextRunAt() ?? 0);
  await game.farm.runFarmQueueCycle(PAGE);
  // Targets that rest or wait for troops will come back by themselves, so they give no obstacle;
  // only lists without any such hope do.
  expect(game.farm.getFarmStandstill()).toEqual({ obstacle });
});

// Each target needs 10 soldiers, so 5 are too few. A number that could not be read proves no lack
// of troops and so names no obstacle.
test.each([
  { atHome: 5, obstacle: 'noTroops' },
  { atHome: null, obstacle: null },
])('with $atHome soldiers read at home, too few for any target, the obstacle is $obstacle', async (given) => {
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'roi');
  game.farmPage.waitForUnitIconValue = async () => given.atHome;
  await game.farm.runFarmQueueCycle(PAGE);
  expect(game.farm.getFarmStandstill()).toEqual({ obstacle: given.obstacle });
});

test('the journal tells once that a list has no troops, until it has started again', async () => {
  const lists: FakeList[] = [
    { id: '791', targets: [{ id: '1' }] },
    { id: '792', name: 'Poor', targets: [{ id: '2' }] },
  ];
  const game = arrange(lists, 'per-list');
  // Runnable when the cycle counts its lists, and out of troops when its turn comes.
  const activity = game.farmPage.getFarmListActivityState;
  const isPoor = { now: true };
  // Only the list called Poor is changed, and only while the flag is up; its button then looks
  // switched off.
  game.farmPage.getFarmListActivityState = async (container) => {
    const state = await activity(container);
    if (!isPoor.now || (await game.farmPage.getFarmListName(container)) !== 'Poor') return state;
    return { ...state, startable: false, reason: 'start-button-disabled', outcome: 'button-confirmed-disabled' };
  };
  // The first cycle tells it, the second keeps silent, the third starts the list and so ends the
  // silence, and the fourth tells it anew. That makes two entries.
  for (const poor of [true, true, false, true]) {
    isPoor.now = poor;
    await game.farm.runFarmQueueCycle(PAGE);
    game.clock.now = game.farm.getFarmNextRunAt() ?? 0;
  }
  // The feed is shared by the whole test file, so skips told by other tests would be counted here
  // as well.
  const skips = activityFeed.getActivityJournal().events.filter(({ kind }) => kind === 'listSkipped');
  expect(skips.map(({ params }) => params)).toEqual(Array(2).fill({ reason: 'noTroops', list: 'Poor' }));
});

/**
 * What canStartPageHold answers when the page is kept for another job; the command hands its
 * reason on to the owner.
 */
const RESERVED = {
  deferred: true,
  reason: 'dodge-reserved',
  retryAtMs: Date.parse('2026-01-05T12:01:00Z'),
  retryInMs: 60_000,
  expectedHoldMs: 1,
  reservation: { jobKey: 'dodge', startAt: 0, endAt: 0 },
} as const;

test.each([
  { given: { canStartPageHold: () => RESERVED }, reason: 'dodge-reserved' },
  { given: { isBotRunning: () => false }, reason: 'farm-not-allowed' },
  { given: { ensureWorkerSession: async () => false }, reason: 'session-invalid' },
  { given: { observePassiveVillagePage: () => Promise.reject(new Error('gone')) }, reason: 'command-failed' },
])('refuses the owner with $reason', async ({ given, reason }) => {
  // Each row replaces one dependency of a farm that would otherwise send. In the last row the
  // dependency rejects, and the command must answer with a reason and not throw.
  const game = arrange([{ id: '71', targets: [{ id: '1' }] }], 'per-list', given);
  expect(await game.farm.runFarmCycleNowCommand(PAGE)).toMatchObject({ accepted: false, reason, result: null });
  expect(game.raids).toEqual([]);
});

type Game = ReturnType<typeof arrange>;

/**
 * Replaces the villages of the config by ones on the line of the targets, at (x|0), with their
 * place as id.
 */
const settleAt = ({ config }: Game, ...places: number[]) => {
  config.villages = places.map((x) => ({ ...buildSafeDefaultVillage(`${x}`, 'Millbrook'), x, y: 0 }));
};
/**
 * Blocks both ways of taking a tick away, the clearing of a list and the single box, while setting
 * a tick still works.
 */
const refuseUnticks = ({ farmPage }: Game) => {
  const { setCheckboxStateWithMouse: set } = farmPage;
  const failed = { success: false, method: 'visible-click-failed', finalState: true } as const;
  farmPage.clearFarmTargetSelection = async () => [failed];
  farmPage.setCheckboxStateWithMouse = async (page, box, isTicked) => (isTicked ? set(page, box, true) : failed);
};
/**
 * Gives back a function for the spoil field. It lets the sweep run as usual and then has its gate
 * refuse this one key.
 */
const blockList = (key: string) => (game: Game) => {
  const { sweepFarmListsClean: sweep } = game.farmPage;
  game.farmPage.sweepFarmListsClean = async (...args) => {
    const swept = await sweep(...args);
    return swept.gate ? { ...swept, gate: { ...swept.gate, isStartAllowed: (other) => other !== key } } : swept;
  };
};
/**
 * Target 1 is fit and 2 is lost in list 71; list 72 holds only 3, which is fit. A fault that stops
 * just the first list therefore leaves 3 as the only raid.
 */
const twoLists = (): FakeList[] => [
  { id: '71', targets: [{ id: '1' }, { id: '2', lastRaid: 'red' }] },
  { id: '72', targets: [{ id: '3' }] },
];

/**
 * The lists share one village object, so a raid from one lowers the troops that the others read.
 */
const inOneVillage = (village: FakeList['village'], ...targets: FakeList['targets'][]): FakeList[] =>
  targets.map((listed, index) => ({ id: `7${index + 1}`, village, targets: listed }));

// Each row spoils one thing after arrange and before a single cycle, then names what may still be
// raided. Targets with the same x are the same place: 4 at x 2 lies where target 2 was lost, so
// roi leaves it out too, even when the list that lost there cannot start. A place that is merely
// yellow bars others only while its own list still sends, and a list for oases accepts it.
test.each<{ fault: string; mode: Mode; lists: FakeList[]; spoil?: (game: Game) => void; raided: string[] }>([
  { fault: 'an unsafe row stays ticked', mode: 'per-list', lists: twoLists(), spoil: refuseUnticks, raided: ['3'] },
  {
    fault: 'an untick is told as done and is not',
    mode: 'per-list',
    lists: twoLists(),
    // Claims success and changes nothing, so only a fresh look at the rows can show that the red
    // target is still ticked.
    spoil({ farmPage }) {
      farmPage.clearFarmTargetSelection = async () => [{ success: true, method: 'mouse-click', finalState: false }];
    },
    raided: ['3'],
  },
  {
    fault: 'an untick is done and is told as failed',
    mode: 'per-list',
    lists: twoLists(),
    // The other way round: the tick is gone, but the page says it failed. The list is passed over
    // all the same.
    spoil({ farmPage }) {
      const { clearFarmTargetSelection: clear } = farmPage;
      farmPage.clearFarmTargetSelection = async (...list) =>
        (await clear(...list)).map((result) => ({ ...result, success: false }));
    },
    raided: ['3'],
  },
  {
    fault: 'another list is found in the place of one',
    mode: 'per-list',
    lists: twoLists(),
    // Whatever list is asked for, the answer is 72. The cycle must notice that it does not hold
    // 71, and 72 itself is still sent only once.
    spoil({ farmPage }) {
      const { resolveSendAllFarmList: find } = farmPage;
      farmPage.resolveSendAllFarmList = (page, { listIndex }) => find(page, { listIndex, listId: '72' });
    },
    raided: ['3'],
  },
  {
    fault: 'nothing is left of the troops by the time of the start',
    mode: 'roi',
    lists: [{ id: '71', targets: [{ id: '1' }] }],
    // The first reading finds 10 soldiers, enough to plan one target, and each later one finds
    // none.
    spoil({ farmPage }) {
      const troops = [10];
      farmPage.waitForUnitIconValue = async () => troops.shift() ?? 0;
    },
    raided: [],
  },
  {
    fault: 'a row says that it belongs to another list',
    mode: 'roi',
    lists: twoLists(),
    // List 71 keeps its own id, but its rows name 72. With such a contradiction it is unclear
    // whose targets would be raided.
    spoil({ farmPage }) {
      const { readFarmList: read } = farmPage;
      farmPage.readFarmList = async (inside) => {
        const list = await read(inside);
        return list?.listId === '71' ? { ...list, inputIds: { ...list.inputIds, rowListIds: ['72'] } } : list;
      };
    },
    raided: ['3'],
  },
  {
    fault: 'a row stays ticked that the troops no longer suffice for',
    mode: 'roi',
    lists: [{ id: '71', targets: [{ id: '1', loot: 500 }, { id: '2' }] }],
    // The first reading of 20 soldiers pays for both targets, the next one of 10 only for the one
    // with more loot. The other would have to be unticked, and that fails.
    spoil(game) {
      refuseUnticks(game);
      const troops = [20, 10];
      game.farmPage.waitForUnitIconValue = async () => troops.shift() ?? 10;
      // The page itself would hold the press back too.
      game.farmPage.clickFarmStartButton = async () => game.raids.push({ list: '71', targets: ['1', '2'] }) > 0;
    },
    raided: [],
  },
  {
    fault: 'a list is not proven clean',
    mode: 'per-list',
    lists: twoLists(),
    spoil: blockList('list:71'),
    raided: ['3'],
  },
  { fault: 'a list is not proven clean', mode: 'roi', lists: twoLists(), spoil: blockList('list:71'), raided: ['3'] },
  {
    fault: 'a place was lost from another list',
    mode: 'roi',
    lists: [...twoLists(), { id: '73', targets: [{ id: '4', x: 2 }] }],
    raided: ['1', '3'],
  },
  {
    fault: 'a place was lost from a list that has no troops left',
    mode: 'roi',
    lists: [
      { id: '71', canStart: false, targets: [{ id: '2', lastRaid: 'red' }] },
      { id: '72', targets: [{ id: '3' }, { id: '4', x: 2 }] },
    ],
    raided: ['3'],
  },
  {
    fault: 'a place once cost troops from a list that sends no more',
    mode: 'roi',
    lists: [
      { id: '71', canStart: false, targets: [{ id: '2', lastRaid: 'yellow' }] },
      { id: '72', targets: [{ id: '3' }, { id: '4', x: 2 }] },
    ],
    raided: ['3', '4'],
  },
  {
    fault: 'places of a list for oases cost troops from other lists',
    mode: 'roi',
    lists: [
      {
        id: '71',
        targets: [
          { id: '1', lastRaid: 'yellow' },
          { id: '2', lastRaid: 'yellow' },
          { id: '3', lastRaid: 'red' },
        ],
      },
      {
        id: '72',
        name: 'Оази тундра',
        targets: [
          { id: '4', x: 1 },
          { id: '5', x: 2, lastRaid: 'yellow' },
          { id: '6', x: 3, lastRaid: 'yellow' },
        ],
      },
      { id: '73', targets: [{ id: '7', x: 1 }] },
    ],
    raided: ['4', '5'],
  },
  {
    fault: 'only a list for oases takes losses, however its name is written',
    mode: 'roi',
    lists: [
      { id: '71', targets: [{ id: '1', lastRaid: 'yellow' }] },
      {
        id: '72',
        name: '\u202dоази тундра\u202c',
        targets: [
          { id: '2', lastRaid: 'yellow' },
          { id: '3', lastRaid: 'red' },
        ],
      },
    ],
    raided: ['2'],
  },
  {
    fault: 'the select-all box of a list for oases leaves out every row',
    mode: 'per-list',
    lists: [
      {
        id: '71',
        name: 'Оази тундра',
        targets: [
          { id: '1', lastRaid: 'yellow' },
          { id: '2', lastRaid: 'red' },
        ],
      },
    ],
    // Ticks nothing and says so. The rows must then be ticked one by one, which still raids the
    // yellow target and leaves out the red one.
    spoil({ farmPage }) {
      farmPage.clickNativeSelectAll = async () => ({ success: false, finalState: false });
    },
    raided: ['1'],
  },
  {
    fault: 'the home of one list is unknown',
    mode: 'roi',
    lists: [
      { id: '71', village: { x: 9, troops: 10 }, targets: [{ id: '1', loot: 10 }] },
      { id: '72', village: { x: -5, troops: 10 }, targets: [{ id: '2', loot: 700 }] },
    ],
    // The only known village lies at -5, but list 71 says that target 1 is 8 fields away, while
    // from -5 it would be 6. Its home fits no village, and it still sends its own ten soldiers.
    spoil: ({ config }) => Object.assign(config.villages[0] ?? {}, { x: -5, y: 0 }),
    raided: ['1', '2'],
  },
  {
    fault: 'a list of unknown home shares the troops of another',
    mode: 'roi',
    lists: inOneVillage({ x: -5, troops: 10 }, [{ id: '1', x: 2, loot: 700 }], [{ id: '2', x: 1 }]),
    // Target 1 at x 2 is 7 fields from both -5 and 9, so the home of its list stays open, while
    // target 2 at x 1 is 6 from -5 and 8 from 9. Both lists draw on the same ten soldiers, so only
    // the richer target may be raided.
    spoil: (game) => settleAt(game, -5, 9),
    raided: ['1'],
  },
])('$mode, when $fault: raids $raided', async ({ mode, lists, spoil, raided }) => {
  const game = arrange(lists, mode);
  // After arrange, as it needs the finished game, and before the cycle, as nothing may be read
  // unspoiled.
  spoil?.(game);
  await game.farm.runFarmQueueCycle(PAGE);
  expect(raidedTargets(game)).toEqual(raided);
});

test.each(['per-list', 'roi'] as const)('%s: a waiter during the rest of the buttons costs no list', async (mode) => {
  const game = arrange(twoLists(), mode);
  const { waitForStartButtonsToRecover: rest } = game.farmPage;
  // The waiter comes in the pause after a press, when the buttons have not yet recovered.
  game.farmPage.waitForStartButtonsToRecover = (...args) => {
    game.waiting.isWaiting = true;
    // Resting buttons look just like those of lists without troops. If the rest of the cycle took
    // them for that, list 72 would be dropped.
    for (const list of game.lists) list.canStart = false;
    return rest(...args);
  };
  // A retry means that the list still to be sent is kept for the next cycle and not written off.
  expect((await game.farm.runFarmQueueCycle(PAGE))?.nextLabel).toBe('retry');
});
