/*
 * Builds the read-only picture of the market from the runtime's standing record, the cycle memory,
 * the settings and the journal. The snapshot gives state, next wake and planned sends without
 * reading the journal; the full status wraps that snapshot and adds deliveries, starvation
 * forecasts and recent journal entries. Times are worked out anew on each call, and moments
 * already past drop out or count as zero hours left. Results and plans are handed out as copies,
 * so a reader cannot alter the runtime's own.
 */
import type { WorkerSchedule } from '../../../core/workerLoop.ts';
import { HOUR_MS } from '../../../utils/durations.ts';
import { asFiniteNumber, asInteger, within } from '../../../utils/readers.ts';
import { buildMarketVillageInput, findDwindlingCrop, type MarketVillageInput } from '../decide/villageInput.ts';
import { MARKET_JOURNAL_STATUS, type MarketJournalEntry } from '../journal/journalEntry.ts';
import type {
  MarketCycleResult,
  MarketDelivery,
  MarketSnapshot,
  MarketState,
  MarketStatus,
  MarketWake,
  PlannedSend,
  StarvationRow,
} from '../marketStatusTypes.ts';
import { villageSwitches } from '../settings/marketFields.ts';
import { marketMode } from './context.ts';
import type { CycleMemory } from './marketCycle.ts';
import type { Workbench } from './runtimeDeps.ts';

/** How the runtime stands. */
export type RuntimeStanding = {
  /**
   * Set and cleared by the runtime around each cycle; the status functions only read it.
   */
  cycleInFlight: boolean;
  /**
   * Null until a first cycle ends with something other than 'cancelled'.
   */
  lastResult: MarketCycleResult | null;
  /** What the worker said last, and when; null without a worker. */
  schedule: (WorkerSchedule & { atMs: number }) | null;
};

const DEFAULT_STATUS_JOURNAL_LIMIT = 50;
const MAX_STATUS_JOURNAL_LIMIT = 200;

/** What the market tells of itself; none of it touches the page. */
export function createMarketStatus(
  { deps, context, offers }: Workbench,
  standing: Readonly<RuntimeStanding>,
  memory: Readonly<CycleMemory>,
) {
  return {
    getMarketSnapshot,
    getMarketStatus({ limit }: { limit?: unknown } = {}): MarketStatus {
      const nowMs = context.now();
      // A limit the reader turns down falls back to 50, and 500 is cut to 200. The lower bound of
      // 1 matters because slice(-0) further down would return the whole journal.
      const shown = Math.min(
        within(1, Infinity, asInteger)(limit) ?? DEFAULT_STATUS_JOURNAL_LIMIT,
        MAX_STATUS_JOURNAL_LIMIT,
      );
      // An unreadable journal does not fail the status: the lists are built from no entries, and
      // journal.ok and journal.error tell the reader why they are empty.
      const stored = deps.journalStore.read();
      const entries = stored.ok ? stored.entries : [];
      const villages = context
        .getOwnVillages()
        .map((village) => buildMarketVillageInput(village, deps.getVillageSnapshot(village.id)));
      // The starvation list can be empty because nobody starves or because data is lacking, and
      // starvationKnown tells these apart. It needs at least one village, since every() is true
      // for an empty list. The journal part shows the last entries in reverse order, while total
      // counts them all.
      return {
        ...getMarketSnapshot(),
        executionAllowed: context.isExecutionAllowed(),
        lastResult: structuredClone(standing.lastResult),
        activeDeliveries: listOpenDeliveries(entries, nowMs),
        starvation: projectStarvation(villages, entries, nowMs),
        starvationKnown: villages.length > 0 && villages.every(({ stock, netCrop }) => stock && netCrop !== null),
        journal: {
          ok: stored.ok,
          error: stored.ok ? null : stored.error,
          total: entries.length,
          entries: entries.slice(-shown).reverse(),
        },
      };
    },
    getActiveDeliveries() {
      const stored = deps.journalStore.read();
      if (!stored.ok) return { ...stored, deliveries: [] };
      return { ok: true, deliveries: listOpenDeliveries(stored.entries, context.now()) };
    },
  };

  function getMarketSnapshot(): MarketSnapshot {
    const nowMs = context.now();
    // A schedule left over from a worker means nothing once the bot has stopped, so all times
    // derived from it become null.
    const schedule = context.isBotRunning() ? standing.schedule : null;
    // Turns a relative delay into a clock time, or null once it is reached. With a stamp of
    // 1,000,000 and a delay of 60,000 the answer is 1,060,000 until that moment, then null.
    const ahead = (inMs: number | null) =>
      schedule && inMs && schedule.atMs + inMs > nowMs ? schedule.atMs + inMs : null;
    // An expired break gives null, so the state falls back to 'idle' even before the worker has
    // sent a new schedule.
    const breakEndMs = schedule?.paused && schedule.reason === 'long-break' ? ahead(schedule.resumeInMs) : null;
    const state = stateOf(breakEndMs !== null);
    const countsDown = context.isBotRunning() && state !== 'off' && state !== 'not-allowed';
    // The next cycle needs 'idle' and the break end needs 'long-break', so at most one of the two
    // is set.
    const timing = {
      nextCycleAtMs: state === 'idle' ? ahead(schedule?.delayMs ?? null) : null,
      breakUntilMs: state === 'long-break' ? breakEndMs : null,
      plannedSends: countsDown ? projectPlannedSends(nowMs) : [],
    };
    return {
      enabled: context.getSettings().enabled,
      mode: marketMode(context),
      running: standing.cycleInFlight,
      state,
      ...timing,
      nextWake: nextMarketWake(timing),
      lastStatus: standing.lastResult?.status ?? null,
      lastCycleAt: memory.lastCycleAt,
      lastPlans: structuredClone(memory.lastPlans),
      offers: offers.projectOffers(),
    };
  }

  // The order decides: a cycle in flight shows as 'running' even if the market was switched off
  // meanwhile, and a break shows only when the market is on and allowed.
  function stateOf(isOnBreak: boolean): MarketState {
    if (standing.cycleInFlight) return 'running';
    if (!context.getSettings().enabled) return 'off';
    if (!context.isExecutionAllowed()) return 'not-allowed';
    return isOnBreak ? 'long-break' : 'idle';
  }

  function projectPlannedSends(nowMs: number): PlannedSend[] {
    const sends = context.getOwnVillages().flatMap(({ id, name }): PlannedSend[] => {
      const need = memory.needState.get(id);
      // Needs whose waiting time is over are left out, as there is nothing to count down to, and
      // so are villages that may not receive.
      if (!need || need.notBeforeMs <= nowMs || !villageSwitches(context.getSettings(), id).receive) return [];
      const { reason, notBeforeMs } = need;
      return [
        {
          receiverVillageId: id,
          receiverName: name || null,
          reason,
          notBeforeMs,
          donorVillageId: null,
          donorName: null,
        },
      ];
    });
    // Earliest first, because nextMarketWake looks at the first send only; the village id settles
    // ties so the order stays steady.
    return sends.sort(
      (a, b) => a.notBeforeMs - b.notBeforeMs || a.receiverVillageId.localeCompare(b.receiverVillageId),
    );
  }
}

function nextMarketWake({
  breakUntilMs,
  nextCycleAtMs,
  plannedSends: [send],
}: Pick<MarketSnapshot, 'breakUntilMs' | 'nextCycleAtMs' | 'plannedSends'>): MarketWake | null {
  const nowhere = { villageId: null, villageName: null };
  if (breakUntilMs !== null) return { at: breakUntilMs, reason: 'long-break', ...nowhere };
  // A send wins if it is due no later than the next check, also on a tie: send at 500 and check at
  // 800 gives the send. Without a known check, Infinity lets any planned send win.
  if (send && send.notBeforeMs <= (nextCycleAtMs ?? Infinity)) {
    return { at: send.notBeforeMs, reason: 'send', villageId: send.receiverVillageId, villageName: send.receiverName };
  }
  return nextCycleAtMs === null ? null : { at: nextCycleAtMs, reason: 'check', ...nowhere };
}

function listOpenDeliveries(entries: readonly MarketJournalEntry[], nowMs: number): MarketDelivery[] {
  return entries.flatMap(
    ({ id = null, status, donorId, receiverId, reason = null, taskId = null, resources = null, arrivalAtMs }) => {
      if (status !== MARKET_JOURNAL_STATUS.SENT && status !== MARKET_JOURNAL_STATUS.UNVERIFIED) return [];
      // Without an arrival time nobody can say whether the merchants are still on the road, so
      // such entries are dropped like those that have arrived.
      if (!arrivalAtMs || arrivalAtMs <= nowMs) return [];
      const ends = { donorVillageId: donorId ?? '', receiverVillageId: receiverId ?? '' };
      return {
        id,
        status,
        ...ends,
        reason,
        buildTaskId: reason === 'build-shortage' ? taskId : null,
        resources,
        arrivalAtMs,
      };
    },
  );
}

function projectStarvation(
  villages: readonly MarketVillageInput[],
  journal: readonly MarketJournalEntry[],
  nowMs: number,
): StarvationRow[] {
  const rows = villages.flatMap((village): StarvationRow[] => {
    const known = findDwindlingCrop(village, journal, nowMs);
    if (!known) return [];
    const { id: villageId, name } = village;
    const { crop: cropStock, netCrop: netCropPerHour, atMs } = known;
    const observedAtMs = asFiniteNumber(Date.parse(village.stockObservedAt ?? ''));
    // The rate is negative, hence the minus sign. With 600 crop at -200 an hour the stock lasts 3
    // hours from atMs, the moment the stock figure belongs to; if that was an hour ago, hoursLeft
    // is 2.
    const starvesAtMs = Math.round(atMs + (cropStock / -netCropPerHour) * HOUR_MS);
    // Never below zero, and rounded to two decimals: 1.2345 hours becomes 1.23.
    const hoursLeft = Math.round((Math.max(0, starvesAtMs - nowMs) / HOUR_MS) * 100) / 100;
    return [{ villageId, name, netCropPerHour, cropStock, observedAtMs, hoursLeft, starvesAtMs }];
  });
  return rows.sort((a, b) => a.starvesAtMs - b.starvesAtMs || a.villageId.localeCompare(b.villageId));
}
