import type { NextWake } from '../../src/control/status/nextWake.ts';
import type { BotBuildTask, ModuleSections, ModuleStatus } from '../parts/moduleSections.ts';
import type { PreviewVillage } from './villages.ts';

const MINUTE = 60_000;

/** What the modules would tell of themselves on an ordinary day. */
export function moduleSections(villages: readonly PreviewVillage[], now: number): ModuleSections {
  const home = villages[0]?.id ?? null;
  const iso = (minutes: number) => new Date(now + minutes * MINUTE).toISOString();
  const wake = (minutes: number, reason: string, more: Partial<NextWake> = {}): NextWake => ({
    at: now + minutes * MINUTE,
    reason,
    villageId: home,
    buildingType: null,
    ...more,
  });
  return {
    build: {
      enabled: true,
      nextWake: wake(3.7, 'deadline', { visitReason: 'queue-completion' }),
      botTaskQueue: {
        initialized: true,
        tasksByVillageId: Object.fromEntries(villages.map(({ id }, index) => [id, tasksOf(id, index)])),
        countsByVillageId: Object.fromEntries(
          villages.map(({ id }, index) => [
            id,
            { activeCount: tasksOf(id, index).length, heldCount: index % 4 === 1 ? 1 : 0 },
          ]),
        ),
        errorsByVillageId: {},
      },
      capacityDiagnostics: villages.map(({ id }, index) => ({
        villageId: id,
        nextVisitAt: iso(4 + index * 11),
        nextVisitReason: 'queue-completion',
      })),
    },
    military: { enabled: true, nextWake: wake(22, 'visit', { buildingType: 'stable', visitReason: 'resources' }) },
    hero: {
      enabled: true,
      summaryAvailable: true,
      status: 'away',
      statusObservedAt: iso(-1),
      healthPercent: 86,
      healthObservedAt: iso(-12),
      away: { targetX: -31, targetY: 62, arrivalAt: iso(8.5) },
      lastSend: { x: -31, y: 62, sentAt: iso(-12) },
      nextDecisionAt: iso(30),
      pauseReason: null,
    },
    market: {
      enabled: false,
      mode: 'dry-run',
      state: 'off',
      breakUntilMs: null,
      plannedSends: [],
      nextWake: null,
    },
    npcExchange: {
      automatic: {
        autoEnabled: true,
        nextCheckAt: now + 31.3 * MINUTE,
        scheduleMode: 'smart',
        nextCheckReason: 'forecast',
        spentToday: 6,
        dailyMaxSpendGold: 15,
        dailyLimitReached: false,
      },
    },
  };
}

/** Turns the module's switch, as a back end would. */
export function switchModule<Status extends ModuleStatus>(status: Status, command: string): Status {
  const module = (['build', 'military', 'hero', 'autoDodge'] as const).find((name) => command === `${name}.toggle`);
  const section = module && status[module];
  if (section) return Object.assign({}, status, { [module]: { ...section, enabled: !section.enabled } });
  if (command !== 'npcExchange.auto.toggle' || !status.npcExchange) return status;
  const { automatic } = status.npcExchange;
  return Object.assign({}, status, {
    npcExchange: { automatic: { ...automatic, autoEnabled: !automatic.autoEnabled } },
  });
}

const WORKS = [
  { buildingKey: 'warehouse', targetLevel: 12, status: 'running', reason: null },
  { buildingKey: 'granary', targetLevel: 11, status: 'waiting', reason: { code: 'construction-queue-full' } },
  { buildingKey: 'clayPit', targetLevel: 10, status: 'planned', reason: null },
  {
    buildingKey: 'marketplace',
    targetLevel: 14,
    status: 'blocked',
    reason: { code: 'resource-insufficient', details: { etaState: 'storage-too-small' } },
  },
] as const;

/** Only the first village is built in right now, and every third has nothing to build. */
function tasksOf(villageId: string, village: number): BotBuildTask[] {
  if (village % 3 === 2) return [];
  return WORKS.slice(village === 0 ? 0 : 1 + (village % 3)).map(({ buildingKey, targetLevel, status, reason }) => ({
    id: `${villageId}-${buildingKey}`,
    action: { type: 'upgrade-building-to-level', buildingKey, targetLevel },
    lifecycle: { status, reason },
  }));
}
