/*
 * Sets up build visits for tests: the real orchestrator and stores run, with the tasks in a
 * temporary directory, while the game is one mutable record. A press adds an order to that record,
 * a snapshot reads the record back, and `pass` turns orders that are due into levels. Time comes
 * from `game.seconds`, so it stands still until `pass` or a test moves it. What the visits did
 * collects in `seen`, and `visit` can be called repeatedly on the same stores.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { buildDefaults } from '../../../config/build.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { resolveAttemptView } from '../decide/observationViews.ts';
import { BOTH_VIEWS, type GameVillage, snapshotOf, timeAfter, villageOf } from '../decide/villageRead.fixture.ts';
import type { ExecutorInput } from '../executor/executorInput.ts';
import { type ExecutorRefusal, type ExecutorResult, notAttempted, refusal } from '../executor/executorResult.ts';
import { createBotBuildTaskStore } from '../store/botBuildTaskStore.ts';
import { createBuildSnapshotStore } from '../store/buildSnapshotStore.ts';
import { queueActions } from '../store/store.fixture.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import { NOW, SCOPE } from '../tasks/tasks.fixture.ts';
import { createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import type { VillageView } from '../village/buildingSnapshot.ts';
import type { DurableOrchestrationInput, TaskSelectionReport } from './cycle.ts';
import { createBuildOrchestrator } from './orchestrator.ts';
import type { BuildPageSide } from './pageSide.ts';
import { createBuildReadOuts } from './readOuts.ts';

/** How the next press goes wrong: it is refused, does nothing, or takes effect with something failing after it. */
export type PressFault = ExecutorRefusal | 'dead' | 'unconfirmed' | 'crash' | 'blind';

/**
 * An order made by a press is due after ten minutes: `pass(599)` leaves it one second, `pass(600)`
 * makes it a level.
 */
const BUILD_SECONDS = 600;

/** The orchestrator over the real stores, with a game that is no more than a record and takes every order. */
export function setUp(
  actions: readonly ConcreteBuildAction[],
  start: Partial<GameVillage> = {},
  orderMode: BuildQueueOrderMode = 'strict',
) {
  const tasksRootDir = mkdtempSync(join(tmpdir(), 'build-visit-'));
  // Registers with the running test, so `setUp` has to be called inside one. `rmSync` refuses a
  // directory without `recursive`.
  onTestFinished(() => rmSync(tasksRootDir, { recursive: true }));
  const taskStore = createBotBuildTaskStore({ tasksRootDir });
  const snapshotStore = createBuildSnapshotStore();
  const ids = actions.length > 0 ? queueActions(taskStore, actions) : [];
  taskStore.setScopedQueueOrderMode({ ...SCOPE, orderMode, updatedAt: NOW });

  // Pages and presses read this record at the moment of the call, so a test may change it between
  // visits or in the middle of one.
  const game = {
    ...villageOf(start),
    origin: SCOPE.serverHost,
    seconds: 0,
    pressFaults: [] as PressFault[],
    /** The pointer has arrived on the button. */
    onAim() {},
  };
  // `presses` holds slot and level, as in `1:2`, and `listeners` is a balance that returns to zero
  // once the page's listeners have been taken off again.
  const seen = {
    presses: [] as string[],
    reads: [] as string[],
    lines: [] as string[],
    reports: [] as TaskSelectionReport[],
    listeners: 0,
  };
  const now = () => timeAfter(game.seconds);
  let view: VillageView = 'resource';
  let isBlind = false;

  function press({ nextAttempt, visitObservation, isStillQueued }: ExecutorInput): ExecutorResult {
    // Each press uses up one fault, even when the task turns out to be gone below; with an empty
    // list the press works.
    const fault = game.pressFaults.shift();
    if (typeof fault === 'object') return notAttempted(fault);
    // Runs before the queue is asked again, so a test can withdraw the task while the pointer is
    // already on the button.
    game.onAim();
    if (!isStillQueued()) return notAttempted(refusal('build-click-not-dispatched'));
    if (!visitObservation?.trail.tracking) throw new Error('A press needs the read of its visit.');
    const { slotId, buildingKey, attemptedTargetLevel: level } = nextAttempt;
    const { snapshot } = visitObservation;
    // Taken from the read of the visit, before the new order is added, so the evidence shows the
    // queue as it was before the press.
    const preDispatchActualQueue = createActualTravianBuildQueue({ ...snapshot, villageId: SCOPE.villageId });
    seen.presses.push(`${slotId}:${level}`);
    view = resolveAttemptView(nextAttempt);
    if (fault !== 'dead') {
      // A building that stands keeps its level until `pass` finishes the order; an empty slot
      // starts at level 0.
      game.slots[slotId] ??= [buildingKey, 0];
      game.orders = [...game.orders, { id: 9000 + seen.presses.length, slotId, level, seconds: BUILD_SECONDS }];
    }
    // Thrown after the order was recorded: the game builds, but the caller gets no result.
    if (fault === 'crash') throw new Error('The process died.');
    isBlind = fault === 'blind';
    // The outcome can differ from the record: `unconfirmed` has placed an order, `dead` reports a
    // click without one.
    return {
      attempted: true,
      outcome: fault === 'unconfirmed' ? 'dispatch-unknown' : 'click-dispatched',
      target: { intendedServerHost: SCOPE.serverHost, intendedVillageId: SCOPE.villageId, ...nextAttempt },
      reason: null,
      evidence: { preDispatchActualQueue },
      attemptObservation: { source: 'visit', snapshot },
    };
  }

  const pageSide: BuildPageSide = {
    async navigateToVillageView(_page, wanted) {
      view = wanted;
      return { ok: true, clicked: true, url: '' };
    },
    async getVillageBuildingSnapshot(_page, { onlyView, finalView }) {
      if (isBlind) throw new Error('The page is gone.');
      view = finalView ?? view;
      seen.reads.push(onlyView ?? 'both');
      return snapshotOf(game, onlyView ? [onlyView] : BOTH_VIEWS, now());
    },
    getEconomySnapshot: async () => ({ currentResources: game.stock, maxCapacity: { warehouse: 800, granary: 800 } }),
    attemptExactBuildAction: async (input) => press(input),
  };
  const url = () => `${game.origin}/dorf${view === 'resource' ? 1 : 2}.php`;
  const page: Partial<GamePage> = {
    url,
    mainFrame: () => ({ url }),
    on: () => seen.listeners++,
    off: () => seen.listeners--,
  };

  // Each visit gets a new orchestrator, so nothing kept inside the previous one carries over.
  // `changes` is spread last and wins over the defaults.
  function visit(changes: Partial<DurableOrchestrationInput> = {}) {
    isBlind = false;
    return createBuildOrchestrator({ taskStore, snapshotStore, pageSide }).runDurableBuildOrchestrationCycle({
      page: page as GamePage,
      config: buildDefaults(),
      intendedServerHost: SCOPE.serverHost,
      intendedVillageId: SCOPE.villageId,
      capabilityToken: Symbol('hold'),
      restartId: 'start',
      now: now(),
      getNowIso: now,
      freshnessPolicy: { maxAgeMs: 300_000 },
      village: { id: SCOPE.villageId, isCapital: false },
      tribe: 'gaul',
      // Task ids become their position in `ids`, such as `#0` for the first; an unknown id shows
      // as `#-1`.
      log: (line) => seen.lines.push(line.replace(/[0-9a-f]{64}/g, (id) => `#${ids.indexOf(id)}`)),
      onTaskSelection: (report) => seen.reports.push(report),
      getNetCrop: () => null,
      getVillageProduction: () => null,
      getMarketDeliveries: () => ({ ok: true, deliveries: [] }),
      readTroopWait: () => null,
      takenLane: null,
      ...changes,
    });
  }

  /** Lets time pass, in which the game finishes what is due. */
  function pass(seconds: number): void {
    game.seconds += seconds;
    // An order without a time counts as 0 and is finished by the next call.
    const orders = game.orders.map((each) => ({ ...each, seconds: (each.seconds ?? 0) - seconds }));
    for (const { slotId, level } of orders.filter((each) => each.seconds <= 0)) {
      game.slots[slotId] = [game.slots[slotId]?.[0] ?? '', level];
    }
    game.orders = orders.filter((each) => each.seconds > 0);
  }

  const tasks = () => taskStore.loadScopedQueue(SCOPE).envelope?.tasks ?? [];
  return {
    game,
    seen,
    ids,
    taskStore,
    snapshotStore,
    pageSide,
    visit,
    pass,
    tasks,
    readOuts: createBuildReadOuts(taskStore),
    /** Every task as its status and reason. */
    states: () => tasks().map(({ lifecycle }) => [lifecycle.status, lifecycle.reason?.code].join(' ').trim()),
    code: async (changes?: Partial<DurableOrchestrationInput>) => (await visit(changes)).code,
  };
}
