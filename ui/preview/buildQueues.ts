/*
 * Makes up the build section's queue and gold data for a preview. withPresentedQueues derives its
 * entries from the tasks and snapshots already in the given section, so those have to be filled in
 * beforehand. buildGoldCommands keeps the gold settings in a closure: saving changes them, and the
 * next reading returns them together with a journal made afresh, whose build cap follows the saved
 * one.
 */
import type { BuildStatus } from '../../src/control/build/buildStatusTypes.ts';
import type { BuildGoldSettingsAnswer } from '../../src/control/build/goldCommands.ts';
import { projectQueuePresentation, projectReadVillage } from '../../src/control/build/villageProjections.ts';
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { BotBuildTaskExecutionMeta } from '../../src/modules/economy/store/queueProjection.ts';
import type { GoldSpendJournalEntry } from '../../src/modules/gold/journalEntry.ts';

const HOUR = 3_600_000;

export const UNTRIED: BotBuildTaskExecutionMeta = {
  latestAttemptId: null,
  latestAttemptOutcomeCode: null,
  latestAttemptQueueEntryId: null,
  latestAttemptFinishesAt: null,
  latestAttemptCancellationEvidence: null,
  attemptCount: 0,
  unresolvedAttempt: false,
  recoveryRequiresResolution: false,
  finishWithGold: false,
  goldMarkSource: null,
};

/** The same section with its tasks laid out level by level, the first of each village marked for gold. */
export function withPresentedQueues(build: BuildStatus): BuildStatus {
  const { botTaskQueue, snapshotsByVillageId } = build;
  const villages = Object.entries(botTaskQueue.tasksByVillageId);
  // A village without a snapshot still gets a presentation; undefined is then passed in place of
  // the projected reading.
  const presentations = villages.map(([id, tasks]) => {
    const snapshot = snapshotsByVillageId[id];
    return [id, projectQueuePresentation(tasks, snapshot && projectReadVillage(id, snapshot, [], { isCapital: true }))];
  });
  // Keyed by task id across all villages at once, so ids must differ between villages too, or a
  // later entry replaces an earlier one.
  const metas = villages.flatMap(([, tasks]) =>
    tasks.map(({ id }, place) => [id, { ...UNTRIED, finishWithGold: place === 0 }]),
  );
  const waiting = {
    decision: 'skip',
    reason: 'reserve',
    price: 2,
    details: null,
    decidedAt: null,
    press: null,
  } as const;
  // The order mode goes by place: villages 0, 3 and 6 are strict, as place % 3 is 0 there, and
  // those between are flexible.
  return {
    ...build,
    botTaskQueue: { ...botTaskQueue, executionMetaByTaskId: Object.fromEntries(metas) },
    queuePresentationByVillageId: Object.fromEntries(presentations),
    orderModeByVillageId: Object.fromEntries(villages.map(([id], place) => [id, place % 3 ? 'flexible' : 'strict'])),
    goldFinishByVillageId: Object.fromEntries(villages.map(([id]) => [id, waiting])),
  };
}

export function buildGoldCommands(villageId: string): CommandTargets {
  const defaults = { enabled: false, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
  // Starts switched on although the defaults are off, so the first answer already differs from its
  // defaults.
  let settings = { ...defaults, enabled: true };
  return {
    setBuildGoldSettings(values) {
      settings = { ...settings, ...values };
      return { success: true, error: null, errors: [], settings };
    },
    getBuildGoldSettings: () => ({
      success: true,
      settings,
      defaults,
      limits: {
        dailyCapGold: { min: 0, max: 10_000 },
        reserveGold: { min: 0, max: 1_000_000 },
        secondEntryWaitMinutes: { min: 0, max: 1_440 },
      },
      error: null,
      availability: 'available',
      spentToday: 2,
      goldJournal: journalOf(villageId, settings.dailyCapGold),
    }),
  };
}

function journalOf(villageId: string, dailyCap: number): BuildGoldSettingsAnswer['goldJournal'] {
  const entry = (hoursAgo: number, changes: Partial<GoldSpendJournalEntry>): GoldSpendJournalEntry => {
    // The time serves as the id as well, so entries of one journal need different hoursAgo values.
    // The day key is the first ten characters of the ISO text, the date in UTC.
    const at = new Date(Date.now() - hoursAgo * HOUR).toISOString();
    return {
      id: at,
      at,
      dayKey: at.slice(0, 10),
      serverKey: 'preview',
      villageId,
      villageName: null,
      module: 'build',
      gold: 2,
      outcome: 'finished',
      reason: 'queue-finished',
      what: { kind: 'build-orders', orders: [{ buildingName: 'Warehouse', targetLevel: 4 }] },
      ...changes,
    };
  };
  const resources = { lumber: 9_000, clay: 9_000, iron: 9_000, crop: 2_400 };
  // The total is the sum of the four resources: 3 × 9,000 + 2,400 = 29,400.
  const what = { kind: 'npc-exchange', resources, total: 29_400 } as const;
  const recent = [
    entry(0.5, {}),
    entry(1, { module: 'npc', gold: 3, outcome: 'exchanged', reason: 'redeem-verified', what }),
    entry(26, { gold: 0, outcome: 'not-spent', reason: 'queue-changed' }),
    entry(50, { outcome: 'outcome-not-proven', reason: 'queue-not-finished-in-time' }),
  ];
  // The day's sums are written out, not added up: 2 for build and 3 for npc, the gold of the first
  // two entries above.
  return {
    state: 'loaded',
    todayKey: entry(0, {}).dayKey,
    villages: { [villageId]: { villageName: null, todayGoldByModule: { build: 2, npc: 3 }, recent } },
    counters: { build: { spentToday: 2, dailyCap }, npc: { spentToday: 3, dailyCap: null } },
  };
}
