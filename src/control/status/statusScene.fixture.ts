/*
 * Builds a complete status snapshot builder for tests, from real modules and a few fixed answers.
 * The modules are first brought into a known state: config and villages, then breaks and farm
 * schedule, then the lifecycle and one observation for each village. They are then wired into the
 * table that createStatusSnapshot takes. Time comes from one standing clock, so a test that passes
 * `now` can work out the times it expects. A test changes a scene by passing only what differs
 * from the defaults.
 */
import { createInspectionMode, type InspectionMode } from '../../application/inspectionMode.ts';
import { createRuntimeState, type LifecycleState } from '../../application/runtimeState.ts';
import { createConfig } from '../../config/config.ts';
import { createLongBreaks, type LongBreaks } from '../../core/longBreaks.ts';
import { createPageLock, type PageLock } from '../../core/pageLock.ts';
import { createPageReservationGate } from '../../core/reservationGate.ts';
import { createScanScene } from '../../modules/attackDetection/scanScene.fixture.ts';
import { summarizeJobs } from '../../modules/autoDodge/jobs/schedulerSnapshot.ts';
import { projectAutoDodge } from '../../modules/autoDodge/uiSnapshot.ts';
import { createFarmSchedule } from '../../modules/farm/farmSchedule.ts';
import { createLiveStatusStore } from '../../modules/liveStatus/liveStatusStore.ts';
import { observationOf } from '../../modules/liveStatus/observation.fixture.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from '../../modules/longBreaks/longBreakDefaults.ts';
import { projectAutoSnapshot } from '../../modules/npcExchange/automatic/autoSnapshot.ts';
import { freshWorkerState } from '../../modules/npcExchange/automatic/workerState.ts';
import { evaluateNpcGoldBudget } from '../../modules/npcExchange/exchange/goldBudget.ts';
import { createPageCoverGuard, type PageCoverGuard } from '../../modules/pageSafety/pageCoverGuard.ts';
import { UNWATCHED } from '../../modules/pageSafety/unwatched.fixture.ts';
import { buildSafeDefaultVillage } from '../../modules/villages/defaultVillage.ts';
import { projectSessionPacing } from '../../modules/villages/sessionPacing.ts';
import { toUiVillage } from '../../modules/villages/villageSettingsView.ts';
import { buildStatusDepsOf } from '../build/buildStatus.fixture.ts';
import { type BuildStatusDeps, createBuildStatus } from '../build/buildStatus.ts';
import { createNpcExchangeReadOut } from '../npcExchangeReadOut.ts';
import { createAttackStatus } from './attackStatus.ts';
import { createBotStatus } from './botStatus.ts';
import { createStatusSnapshot } from './createStatusSnapshot.ts';
import { createExecutionStatus } from './executionStatus.ts';
import { createFarmStatus } from './farmStatus.ts';
import { createHeroStatus } from './heroStatus.ts';
import { createInspectionStatus } from './inspectionStatus.ts';
import { createLiveStatus } from './liveStatus.ts';
import { createLongBreakStatus } from './longBreakStatus.ts';
import { createMilitaryStatus } from './militaryStatus.ts';
import { createPageCoverStatus } from './pageCoverStatus.ts';
import { createVillagesStatus } from './villagesStatus.ts';

/**
 * Each field is optional; what a test leaves out gives a running bot with the farm on, one
 * village, no cover and a free page lock.
 */
export type StatusScene = {
  now?: number;
  state?: LifecycleState;
  isFarmEnabled?: boolean;
  /**
   * A function, unlike isFarmEnabled, so that a test can let the answer change between snapshots
   * or throw.
   */
  getSendAllEnabled?: () => boolean;
  villageCount?: number;
  building?: Partial<BuildStatusDeps>;
  /** To make a source fail. */
  inspectionMode?: Pick<InspectionMode, 'getState'>;
  pageCoverGuard?: Pick<PageCoverGuard, 'getSnapshot'>;
  pageLock?: Pick<PageLock, 'getPageLockSnapshot'>;
  /**
   * Replaces the real breaks in three sections at once: the session in liveStatus, execution and
   * longBreak. If its getLongBreakScheduleState throws, liveStatus becomes null as a whole, while
   * execution only loses its break.
   */
  longBreaks?: LongBreaks;
};

/** The back end as far as its status goes, with real modules that nobody runs. */
export function createStatusScene({
  now: at = Date.now(),
  state = 'running',
  isFarmEnabled = true,
  getSendAllEnabled = () => true,
  villageCount = 1,
  building,
  inspectionMode = createInspectionMode(),
  pageCoverGuard = createPageCoverGuard({ ...UNWATCHED, getPage: () => null }),
  pageLock = createPageLock(),
  longBreaks,
}: StatusScene = {}) {
  // The clock stands still: two snapshots of one scene carry the same generatedAt, however long
  // the test takes.
  const now = () => at;
  const config = createConfig({});
  config.humanBehavior.longBreak = LONG_BREAK_SETTINGS_DEFAULTS;
  // Ids count from '1' as texts, so a villageCount of 2 gives '1' and '2', named 'Village 1' and
  // 'Village 2'.
  config.villages = Array.from({ length: villageCount }, (_, index) =>
    buildSafeDefaultVillage(String(index + 1), `Village ${index + 1}`),
  );
  // Made after config has its break settings, so they are in place whenever the breaks read them.
  const breaks = longBreaks ?? createLongBreaks({ config, now });
  // With random fixed at 0 and the range [1, 1], the next run lands exactly 60_000 ms after now,
  // which the snapshot test counts on.
  const schedule = createFarmSchedule({ now, random: () => 0 });
  schedule.markFarmExecuted([1, 1]);
  const runtimeState = createRuntimeState({ now });
  // Other states are reached by way of 'starting': 'running' takes two moves, 'stopped' only the
  // one below.
  if (state !== 'stopped') runtimeState.moveTo('starting');
  runtimeState.moveTo(state);

  const seen = createLiveStatusStore({ now });
  const observation = observationOf(new Date(at).toISOString());
  // The same observation is recorded once for each village with only id and name exchanged, so
  // that the projection holds an entry for every configured village.
  for (const { id: villageId, name } of config.villages) {
    seen.recordObservation({
      ...observation,
      village: observation.village && { ...observation.village, villageId, name },
    });
  }

  // The table's type demands an entry for each key of the snapshot, so a new section has to be
  // added here as well. attackDetection and attackGroups have no line of their own: they come from
  // the spread of createAttackStatus.
  return createStatusSnapshot({
    generatedAt: now,
    processStartedAt: runtimeState.getProcessStartedAt,
    inspection: createInspectionStatus(inspectionMode),
    pageCover: createPageCoverStatus(pageCoverGuard),
    bot: createBotStatus(runtimeState),
    farm: createFarmStatus({
      // The scene's plain boolean is wrapped here, because the farm section asks anew at each
      // snapshot.
      isFarmEnabled: () => isFarmEnabled,
      getSendAllEnabled,
      config,
      schedule,
      runtime: { getManualFarmCycleStatus: () => ({ inFlight: false, lastRunAt: null, lastResult: null }) },
    }),
    build: createBuildStatus(buildStatusDepsOf(building)),
    military: createMilitaryStatus({ isMilitaryEnabled: () => false, getMilitaryNextWake: () => null }),
    hero: createHeroStatus({ isHeroEnabled: () => false, getHeroSummary: () => null }),
    market: () => null,
    ...createAttackStatus({
      runtime: createScanScene().runtime,
      isAttackDetectionEnabled: () => true,
      getJobsByAttackKeyForDisplay: () => new Map(),
    }),
    // The read-out is a function that is called at once, so `manual` holds its result. Both halves
    // are projected again for each snapshot, from a fresh worker state and a budget without a
    // daily limit.
    npcExchange: () => ({
      manual: createNpcExchangeReadOut<never>({
        config,
        runtimeState,
        isNpcExchangeInFlight: () => false,
        getLastResult: () => null,
      })(),
      automatic: projectAutoSnapshot({
        config,
        state: freshWorkerState(),
        running: false,
        budget: evaluateNpcGoldBudget({ dailyMaxSpend: null, spentToday: 0 }),
        now: at,
      }),
    }),
    autoDodge: () =>
      projectAutoDodge(
        { enabled: false, mode: 'live', activeAttackCount: 0, villagesWithTarget: [] },
        { ...summarizeJobs([], at), reservations: [] },
        at,
      ),
    villages: createVillagesStatus({ getVillageSettingsSnapshot: () => config.villages.map(toUiVillage) }),
    liveStatus: createLiveStatus(() => ({
      ...seen.getProjection(),
      session: projectSessionPacing({
        lifecycleState: state,
        onlineTodayMs: 0,
        longBreakEnabled: true,
        breakState: breaks.getLongBreakScheduleState(),
        nowMs: at,
      }),
    })),
    execution: createExecutionStatus({ pageLock, reservationGate: createPageReservationGate(), longBreaks: breaks }),
    longBreak: createLongBreakStatus(breaks),
  });
}
