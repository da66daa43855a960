/*
 * Turns what other modules report into counts for the usage store and readings for the troop
 * store. Each hook is wrapped in quietly, holds no state of its own, sorts out what should not
 * count and reshapes the rest. Checks on ids, unit keys and amounts are left to the stores, which
 * is why a hook may pass on an amount of 0.
 */
import { toIsoTime } from '../../utils/isoTime.ts';
import { quietly } from '../../utils/quietly.ts';
import type { TroopObservationStore } from './troopObservationStore.ts';
import type { CountedVillage, UsageCounterStore } from './usageCounterStore.ts';
import { troopKeyFromUnitClass } from './values.ts';

export type GameTelemetry = { troops: TroopObservationStore; usage: UsageCounterStore };

export type GameTelemetryHooks = ReturnType<typeof createGameTelemetryHooks>;

export type TrainingPageObservation = {
  villageId: string | number;
  building: string;
  observedAtMs: number;
  observation: {
    formPresent: boolean;
    units: readonly { troopId: string; present: number | null }[];
    queue: {
      known: boolean;
      rows: readonly { unitClass: string | null; count: number | null; seconds: number | null }[] | null;
    } | null;
  } | null;
};

export type RallyPointTroops = {
  villageId: CountedVillage;
  observedAtMs: number;
  /** The table of own troops, with its counts as `t1` to `t11`. */
  troops: { did: string | null; unitCellCount: number } | null | undefined;
};

type DodgeJob = { status: string; targetVillageDid: CountedVillage };

/** What the modules call after their own work. None answers anything, and none throws. */
export function createGameTelemetryHooks({ troops, usage }: GameTelemetry) {
  return {
    reportUsage: quietly(usage.count),

    reportFarmCycleUsage: quietly(({ action, count }: { action?: string; count?: number }) => {
      if (action !== 'farm_sent') return;
      usage.count('farmCycles');
      // A missing count becomes 0, which the store refuses, so only the cycle is counted. A count
      // of 3 adds one cycle and three lists.
      usage.count('farmListsStarted', { amount: count ?? 0 });
    }),

    reportMilitaryOrderConfirmed: quietly((order: { villageId: CountedVillage; troopId: string; amount: number }) => {
      // The order and its units are counted apart: a troopId outside "t1" to "t11" loses the units
      // but still leaves one order.
      usage.count('militaryOrders', { villageId: order.villageId });
      usage.countUnits(order.villageId, order.troopId, order.amount);
    }),

    reportTrainingPageObservation: quietly(({ observation, ...reading }: TrainingPageObservation) => {
      if (!observation?.formPresent) return;
      // A queue that is not known goes on as null, so the queue stored earlier stays. Known but
      // empty rows replace it.
      const rows = observation.queue?.known ? observation.queue.rows : null;
      // The seconds left become a fixed end time, counted from the moment of the reading: 90
      // seconds read at 12:00:00 end at 12:01:30. The store later drops rows whose unit or end is
      // null.
      troops.recordTrainingPage({
        ...reading,
        units: Object.fromEntries(observation.units.map(({ troopId, present }) => [troopId, present])),
        queue: rows?.map(({ unitClass, count, seconds }) => ({
          unit: troopKeyFromUnitClass(unitClass),
          count,
          endsAt: seconds === null ? null : toIsoTime(reading.observedAtMs + seconds * 1000),
        })),
      });
    }),

    reportRallyPointTroops: quietly(({ villageId, observedAtMs, troops: table }: RallyPointTroops) => {
      // Compared as text, so village 7 matches did "7". A missing table gives undefined here,
      // which equals no text, and stops as well.
      if (table?.did !== String(villageId)) return;
      // A cell that the table does not have reads as 0, and says nothing.
      const shown = Object.entries(table).filter(([key]) => Number(key.slice(1)) <= table.unitCellCount);
      // With a unitCellCount of 2, t1 and t2 stay and t3 goes. Members such as did give NaN for
      // their number, and a comparison with NaN is false, so they go too.
      troops.recordRallyPoint({ villageId: table.did, observedAtMs, units: Object.fromEntries(shown) });
    }),

    reportAutoDodgeScheduleUsage: quietly(
      (outcome: { scheduled: boolean; job?: Pick<DodgeJob, 'targetVillageDid'> | null }) => {
        if (outcome.scheduled) usage.count('autoDodgeScheduled', { villageId: outcome.job?.targetVillageDid });
      },
    ),

    reportAutoDodgeJobUsage: quietly((getJob: (jobKey: string) => DodgeJob | null | undefined, jobKey: string) => {
      // An unknown job leaves the status undefined, and then neither counter rises. The same holds
      // for other endings, such as "cancelled".
      const { status, targetVillageDid: villageId } = getJob(jobKey) ?? {};
      if (status === 'executed' || status === 'executed-late') usage.count('autoDodgeExecuted', { villageId });
      if (status === 'failed' || status === 'late') usage.count('autoDodgeFailed', { villageId });
    }),

    reportAutoDodgeLateOnRestoreUsage: quietly(({ lateOnRestoreCount }: { lateOnRestoreCount: number }) => {
      // No village is known here, so only the totals of the account rise.
      usage.count('autoDodgeFailed', { amount: lateOnRestoreCount });
    }),

    /** Gold may be charged for an exchange that was never seen confirmed. */
    reportNpcExchangeUsage: quietly((result: { redeemed?: boolean | null; goldCharged?: number | null } | null) => {
      if (result?.redeemed) usage.count('npcExchanges');
      usage.count('npcGoldSpent', { amount: result?.goldCharged ?? 0 });
    }),
  };
}
