import type { LongBreakModule, LongBreakSettings, LongBreakWindow } from '../../src/config/longBreak.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { ActivityAlert, ActivityEvent, ActivitySnapshot } from '../../src/core/activityFeed.ts';
import type { LogEntry } from '../../src/logging/logStore.ts';
import type { FarmSettings } from '../../src/modules/farm/farmSettings.ts';
import type { DeactivatedTarget } from '../../src/modules/farm/startAll/deactivatedTargets.ts';
import type { AccountOverviewSnapshot } from '../../src/modules/villageStatistics/accountOverview.ts';
import { buildSection, IDLE_BUILD } from './building.ts';
import { withPresentedQueues } from './buildQueues.ts';
import { withBuiltVillage } from './builtVillage.ts';
import { defenceSections, IDLE_DEFENCE } from './defence.ts';
import { heroSection, IDLE_HERO } from './heroSection.ts';
import { withTwoHundredTasks } from './longQueue.ts';
import { moduleSections } from './modules.ts';
import { IDLE_NPC } from './npcExchange.ts';
import type { SharedAccountScene } from './sharedAccount.ts';
import { accountOverview } from './villageReadings.ts';
import { makeVillages, type PreviewVillage, seenVillages } from './villages.ts';

/** Everything that a back end would answer at one moment. */
export type Scene = {
  status: StatusSnapshot;
  accountOverview: AccountOverviewSnapshot | null;
  activity: ActivitySnapshot;
  log: LogEntry[];
  farmSettings: FarmSettings;
  deactivatedTargets: DeactivatedTarget[];
  longBreakSettings: LongBreakSettings;
  sharedAccount: SharedAccountScene;
};

export type SceneName = keyof typeof SCENES;

type Moment = { now: number };

const MINUTE = 60_000;

export const SCENES = {
  /** A day on which the owner has nothing to do. */
  calm: (moment: Moment) => playing(moment, makeVillages(8)),
  one: (moment: Moment): Scene => ({ ...playing(moment, makeVillages(1)), sharedAccount: 'member' }),
  thirty: (moment: Moment) => playing(moment, makeVillages(30)),
  /** Thirty villages, the first with two hundred build tasks. */
  longQueue(moment: Moment): Scene {
    const scene = playing(moment, makeVillages(30));
    return { ...scene, status: withTwoHundredTasks(scene.status) };
  },
  /** The app was opened and nothing read yet. */
  unknown: (moment: Moment) => nothingKnown(moment),
  /** Whatever can go wrong, at once. */
  bad: (moment: Moment) => wentWrong(moment, makeVillages(8)),
} as const;

function playing({ now }: Moment, villages: PreviewVillage[]): Scene {
  const [first] = villages;
  const sections = moduleSections(villages, now);
  return {
    status: {
      ...sections,
      generatedAt: now,
      processStartedAt: now - 401 * MINUTE,
      inspection: { active: false, activatedAt: null, reason: null },
      pageCover: {
        active: false,
        phase: 'clear',
        since: null,
        lastCheckAt: now - 4_000,
        signal: null,
        telegramDelivered: null,
        flapping: false,
      },
      bot: { state: 'running', lastError: null },
      farm: {
        enabled: true,
        sendAllEnabled: false,
        nextRunAt: now + 24 * MINUTE + 10_000,
        countdown: { enabled: true, nextRunAt: now + 24 * MINUTE + 10_000 },
        standstill: null,
        strategy: 'roi',
        manualCycle: { inFlight: false, lastRunAt: now - 65 * MINUTE, lastResult: null },
        pause: null,
      },
      villages: villages.map(({ coordinates: _, ...village }) => village),
      liveStatus: {
        refreshIntervalMs: MINUTE,
        staleAfterMs: 150_000,
        selectedVillageId: first?.id ?? null,
        selectionGeneration: 1,
        activeVillageId: first?.id ?? null,
        sidebarObservedAt: isoAgo(now, 1),
        sidebarVillages: villages.map(({ id, name, coordinates }) => ({ villageId: id, name, coordinates })),
        account: {
          gold: { value: 312, observedAt: isoAgo(now, 1), stale: false },
          silver: { value: 1_204, observedAt: isoAgo(now, 1), stale: false },
          tribe: { value: { id: 3, name: 'Gauls' }, observedAt: isoAgo(now, 90), stale: false },
          plusActive: { value: true, observedAt: isoAgo(now, 1), stale: false },
          goldClub: { value: null, observedAt: null, stale: false },
        },
        villages: seenVillages(villages, now),
        refreshing: false,
        lastRefresh: {
          trigger: 'interval',
          startedAt: isoAgo(now, 1),
          finishedAt: isoAgo(now, 1),
          ok: true,
          reason: null,
        },
        consecutiveFailures: 0,
        session: {
          state: 'active',
          longBreakEnabled: true,
          onlineTodayMs: 401 * MINUTE,
          timeLeft: { kind: 'until-break', ms: 73 * MINUTE },
        },
      },
      build: withPresentedQueues(withBuiltVillage(buildSection(villages, now), first?.id ?? null)),
      hero: heroSection(now),
      ...defenceSections(villages, now),
      execution: {
        available: true,
        holder: {
          module: 'farm',
          action: 'cycle',
          label: 'FARM',
          priority: 'NORMAL',
          villageId: first?.id ?? null,
          villageName: first?.name ?? null,
          startedAt: now - 65_000,
          expectedMs: 100_000,
        },
        waiters: [],
        longBreak: null,
      },
      longBreak: {
        modules: eachModule(() => ({ mode: 'follow', onBreak: false, resumeAt: null, nextBreakAt: now + 73 * MINUTE })),
      },
    },
    accountOverview: accountOverview(villages, now),
    activity: activityOf(events(now, villages), []),
    log: logLines(now),
    farmSettings: {
      farmingStrategy: 'roi',
      sendAllEnabled: false,
      sendAllStartMode: 'per-list',
      intervalMinMinutes: 20,
      intervalMaxMinutes: 35,
      recentlySentCooldownMinutes: 45,
      farmListCount: 6,
      yellowSwordFarmListNames: ['Oases north', 'Old neighbours', 'Night round'],
    },
    deactivatedTargets: deactivated(now),
    sharedAccount: 'owner',
    longBreakSettings: {
      enabled: true,
      ...WINDOW,
      modules: eachModule((module) => {
        return {
          mode: module === 'market' ? 'own' : 'follow',
          earlyReturnMinutes: module === 'hero' ? 20 : 0,
          ...WINDOW,
        };
      }),
    },
  };
}

function nothingKnown({ now }: Moment): Scene {
  const scene = playing({ now }, []);
  return {
    ...scene,
    status: {
      ...scene.status,
      ...NO_SECTIONS,
      ...IDLE_DEFENCE,
      bot: { state: 'stopped', lastError: null },
      farm: {
        ...scene.status.farm,
        enabled: false,
        nextRunAt: null,
        countdown: { enabled: false, nextRunAt: null },
        manualCycle: { inFlight: false, lastRunAt: null, lastResult: null },
      },
      liveStatus: null,
      execution: { available: false, holder: null, waiters: [], longBreak: null },
      longBreak: null,
    },
    accountOverview: null,
    activity: activityOf([], []),
    log: [],
    deactivatedTargets: [],
    sharedAccount: 'unconfigured',
  };
}

function wentWrong({ now }: Moment, villages: PreviewVillage[]): Scene {
  const scene = playing({ now }, villages);
  const covered: ActivityAlert = {
    key: 'session:pageCovered',
    level: 'error',
    module: 'session',
    kind: 'pageCoveredNoTelegram',
    villageId: null,
    villageName: null,
    params: {},
    at: isoAgo(now, 24),
  };
  return {
    ...scene,
    sharedAccount: 'troubled',
    status: {
      ...scene.status,
      inspection: { active: true, activatedAt: isoAgo(now, 30), reason: 'operator-request' },
      pageCover: {
        ...scene.status.pageCover,
        active: true,
        phase: 'covered',
        since: now - 24 * MINUTE,
        telegramDelivered: false,
        flapping: true,
      },
      bot: { state: 'error', lastError: 'proxy-unreachable' },
      farm: { ...scene.status.farm, pause: { reason: 'page-covered', resumeAt: null } },
      execution: { ...scene.status.execution, holder: null },
    },
    activity: activityOf(scene.activity.events, [covered]),
  };
}

const NO_SECTIONS = {
  build: IDLE_BUILD,
  military: { enabled: false, nextWake: null },
  hero: IDLE_HERO,
  market: null,
  npcExchange: IDLE_NPC,
};

const WINDOW: LongBreakWindow = {
  intervalMinHours: 3,
  intervalMaxHours: 6,
  durationMinMinutes: 15,
  durationMaxMinutes: 45,
};

function eachModule<T>(make: (module: LongBreakModule) => T): Record<LongBreakModule, T> {
  return {
    farm: make('farm'),
    build: make('build'),
    military: make('military'),
    hero: make('hero'),
    market: make('market'),
  };
}

function activityOf(events: readonly ActivityEvent[], alerts: readonly ActivityAlert[]): ActivitySnapshot {
  return { latestEvent: events[0] ?? null, events, alerts, journalGeneration: 1 };
}

/** Newest first, over the last day. */
function events(now: number, villages: readonly PreviewVillage[]): ActivityEvent[] {
  const kinds = [
    {
      module: 'military',
      kind: 'unitsOrdered',
      severity: 'success',
      params: { amount: 40, unit: 'Phalanx', building: 'barracks' },
    },
    { module: 'farm', kind: 'listsSent', severity: 'success', params: { count: 6 } },
    { module: 'build', kind: 'upgradeQueued', severity: 'success', params: { building: 'warehouse', level: 12 } },
    { module: 'attackDetection', kind: 'newAttack', severity: 'error', params: { count: 2, arrival: '14:31:07' } },
    { module: 'farm', kind: 'listSkipped', severity: 'warning', params: { list: 'Oases south', reason: 'noTroops' } },
    { module: 'system', kind: 'breakEnded', severity: 'info', params: { next: isoAgo(now, -73) } },
  ] as const;
  return Array.from({ length: 60 }, (_, index) => {
    const village = villages[index % Math.max(1, villages.length)];
    const kind = kinds[index % kinds.length] ?? kinds[0];
    return {
      id: `preview-${100 - index}`,
      ...kind,
      villageId: village?.id ?? null,
      villageName: village?.name ?? null,
      at: isoAgo(now, 3 + index * 23),
    };
  });
}

function logLines(now: number): LogEntry[] {
  return Array.from({ length: 120 }, (_, index) => ({
    timestamp: now - (120 - index) * 7_000,
    level: index % 17 === 5 ? 'warn' : index % 41 === 7 ? 'error' : 'info',
    message: index % 3 === 0 ? '🌾 [FARM] List "Oases north": 14 targets sent.' : '🛡️ [ATTACK DETECTION] Scan complete.',
  }));
}

function deactivated(now: number): DeactivatedTarget[] {
  const target = (
    slotId: string,
    listName: string,
    targetName: string | null,
    reason: 'red' | 'yellow',
    hours: number,
  ) => ({
    slotId,
    farmListId: '12',
    listName,
    targetName,
    coordinates: { x: -29 - Number(slotId), y: 51 + Number(slotId) },
    reason,
    deactivatedAt: isoAgo(now, hours * 60),
  });
  return [
    target('1', 'Oases south', 'Unoccupied oasis', 'red', 2),
    target('2', 'Old neighbours', 'Nettle Bridge', 'yellow', 5),
    target('3', 'Morning round', null, 'yellow', 26),
  ];
}

function isoAgo(now: number, minutes: number): string {
  return new Date(now - minutes * MINUTE).toISOString();
}
