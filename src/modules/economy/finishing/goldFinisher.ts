/*
 * Ends a build visit by deciding about a gold finish and carrying out one press at most. A visit
 * takes a sight of the page, falls back on the queue seen earlier if the page shows none, and puts
 * both to the decision rules; the press then asks those rules again with fresh facts. Two maps
 * outlive the visit, keyed by server and village: the latest decision row and the queues whose
 * press was never proven. Both are held in memory, so a new finisher starts without them.
 * Settings, ledger and marks are fetched anew for each decision.
 */
import { recordActivity } from '../../../core/activityFeed.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { nowIso, toIso } from '../../../utils/isoTime.ts';
import { nextLocalDayMs } from '../../../utils/localDay.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type GoldSpendJournal, openJournalEntry } from '../../gold/goldSpendJournal.ts';
import { GOLD_SPEND_MODULE, type GoldSpendLedger } from '../../gold/goldSpendLedger.ts';
import type { GoldSpendResult } from '../../gold/journalEntry.ts';
import { decisionLine } from '../decide/decisionLine.ts';
import type { BotBuildTaskStore } from '../store/storeTypes.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import type { GameBuildQueueSnapshot } from '../village/gameBuildQueue.ts';
import type { FinishingPage, VillageSight } from './finishingPage.ts';
import { decideGoldFinish, GOLD_FINISH_PRICE, type GoldDecision, type GoldFacts } from './goldDecision.ts';
import { listOrders, type PressRefusal, pressGoldFinish, type RuleRefusal, sharesAnEntry } from './goldPress.ts';
import type { BuildGoldSettingsStore } from './goldSettings.ts';
import { readMarkedEntries } from './markedEntries.ts';

export type GoldFinisher = {
  /** The end of a build visit: decides, and presses once if the rules allow it. The caller holds the page. */
  finishWithGold(page: GamePage, scope: BuildScope, visit: VisitEnd): Promise<GoldStep>;
  /** Whether a visit may be worth its while though nothing can be built. */
  mayFinishIn(scope: BuildScope): boolean;
  isBuildGoldOn(): boolean;
  getBuildGoldFinishDecisions(): GoldFinishRow[];
};

type VisitEnd = SecondOrder & { mustStop(): boolean };

type SecondOrder = Pick<GoldFacts, 'canSecondOrderCome'>;

/** What the visit makes of it. */
type GoldStep = {
  next: 'build-on' | 'give-way' | 'leave';
  waitUntil?: string;
  /** One that a second look may settle. */
  failure?: string;
};

type GoldFinishRow = BuildScope & GoldDecision & { price: number; decidedAt: string; press: GoldPressRecord | null };

type GoldPressRecord = { outcome: 'done' | 'refused' | 'unknown'; reason: string; at: string; price: number };

export type GoldFinisherDeps = BuildGoldSettingsReader & {
  ledger: GoldSpendLedger;
  journal: Pick<GoldSpendJournal, 'appendGoldSpendJournalEntry'>;
  taskStore: Pick<BotBuildTaskStore, 'loadScopedQueue'>;
  onPage(page: GamePage, scope: BuildScope): FinishingPage;
  /** As this visit has seen it last, for a page that shows none. */
  getSeenQueue(villageId: string): GameBuildQueueSnapshot | null;
  isBuildWorkingIn(villageId: string): boolean;
  isExecutorHeld(): boolean;
  readConfigVillageName(villageId: string): string | null;
};

type BuildGoldSettingsReader = Pick<BuildGoldSettingsStore, 'loadBuildGoldSettings'>;

/**
 * Stands in while gold is off, which spares the page a read; the settings rule refuses before any
 * of these nulls matters.
 */
const UNSEEN: VillageSight = { tribeId: null, plusActive: null, balance: null, isExpectedVillage: false, queue: null };

const SWITCHED_OFF = { decision: 'skip', reason: 'disabled', details: null } as const satisfies GoldDecision;

/**
 * Refusals that come back to the caller as a failure; the others end the visit quietly. The check
 * against the refusal type catches a misspelt reason, while the wider string type lets any reason
 * be looked up.
 */
const PASSING_REFUSALS: readonly string[] = [
  'queue-view-unreachable',
  'village-mismatch',
  'queue-changed',
  'finish-now-click-failed',
  'use-click-failed',
  'press-failed',
] satisfies PressRefusal[];

export function createGoldFinisher(deps: GoldFinisherDeps): GoldFinisher {
  const { ledger, journal } = deps;
  const rows = new Map<string, GoldFinishRow>();
  /** The game may still act on a press that it has not answered, so these orders are never pressed for again. */
  const unproven = new Map<string, GameBuildQueueSnapshot>();
  // Settings that can't be read come as null and count as off.
  const isBuildGoldOn = () => deps.loadBuildGoldSettings().settings?.enabled === true;
  const markedEntriesOf = (scope: BuildScope) =>
    readMarkedEntries(readOr(() => deps.taskStore.loadScopedQueue(scope).envelope, null));

  return {
    isBuildGoldOn,
    // Needs no page: a marked entry in the stored tasks is reason enough to visit, and the visit
    // itself finds out whether the order still runs.
    mayFinishIn: (scope) => isBuildGoldOn() && markedEntriesOf(scope).size > 0,
    /** A village decides when it is visited; the switch holds for all of them at once. */
    getBuildGoldFinishDecisions() {
      const { settings } = deps.loadBuildGoldSettings();
      const decided = [...rows.values()];
      // Relabels copies and leaves the stored rows as they are, so an earlier decision shows again
      // if the switch comes back before the next visit.
      if (settings?.enabled === false) return decided.map((row) => ({ ...row, ...SWITCHED_OFF }));
      // With gold on, a disabled row is out of date and left out. If the settings can't be read,
      // all rows are shown as they stand.
      return settings ? decided.filter(({ reason }) => reason !== SWITCHED_OFF.reason) : decided;
    },

    async finishWithGold(gamePage, scope, { mustStop, canSecondOrderCome }) {
      const page = deps.onPage(gamePage, scope);
      const sight = isBuildGoldOn() ? await page.read() : UNSEEN;
      const queue = sight.queue ?? deps.getSeenQueue(scope.villageId);
      const pressedFor = unproven.get(keyOf(scope));
      // Blocks until a complete queue shares no event with the one pressed for. After a press for
      // events 1 and 2, a queue of 2 and 3 still blocks, while 3 and 4 or an empty queue lifts it.
      // Leaving before the rules run also keeps the row of that press.
      if (pressedFor && (!queue?.complete || sharesAnEntry(queue, pressedFor))) return { next: 'leave' };
      unproven.delete(keyOf(scope));

      const row = note(scope, decide(scope, { ...sight, queue, canSecondOrderCome }, 0));
      if (row.decision === 'wait') return { next: 'leave', waitUntil: row.details.waitUntil };
      // The ledger counts by local day, so nothing can change before the next midnight.
      if (row.reason === 'daily-cap') return { next: 'leave', waitUntil: toIso(nextLocalDayMs(Date.now())) };
      if (row.decision === 'skip' || !queue) return { next: 'leave' };
      // Asked only once a finish is due and before anything is charged, so giving way costs
      // nothing and the next visit decides anew.
      if (mustStop()) return { next: 'give-way' };

      // The row is the very object held in the map, so setting its press here also updates what
      // the decisions list shows.
      row.press = await press(page, scope, { queue, canSecondOrderCome });
      const { outcome, reason } = row.press;
      if (outcome === 'done') return { next: 'build-on' };
      // Keeps the queue that was decided on, because its event ids are what later visits are
      // compared with.
      if (outcome === 'unknown') unproven.set(keyOf(scope), queue);
      return {
        next: 'leave',
        ...((outcome === 'unknown' || PASSING_REFUSALS.includes(reason)) && { failure: reason }),
      };
    },
  };

  function decide(scope: BuildScope, seen: VillageSight & SecondOrder, ownCharge: number): GoldDecision {
    // The rules add the price themselves, so a charge already made has to come off first: with 48
    // spent before, the ledger says 50, and without taking off 2 the check would see 52 against a
    // cap of 50.
    const spent = ledger.getSpentToday();
    return decideGoldFinish({
      ...seen,
      settings: deps.loadBuildGoldSettings().settings,
      markedEntries: markedEntriesOf(scope),
      spentToday: spent === null ? null : spent - ownCharge,
      nowMs: Date.now(),
    });
  }

  function askRules(scope: BuildScope, seen: VillageSight & SecondOrder, ownCharge: number): RuleRefusal | null {
    // Runs without awaiting anything, so its answer is still fresh when the press follows.
    // Settings and marks are read again, and a switch turned off while the dialog was open still
    // stops the press.
    if (!deps.isExecutorHeld()) return 'executor-not-held';
    if (!deps.isBuildWorkingIn(scope.villageId)) return 'disabled';
    const again = decide(scope, seen, ownCharge);
    return again.decision === 'finish' ? null : again.reason;
  }

  /** A finish stays the news of its village until there is something to finish again. */
  function note(scope: BuildScope, decision: GoldDecision): GoldFinishRow {
    const before = rows.get(keyOf(scope));
    const isIdle = decision.reason === 'queue-empty' || decision.reason === 'no-marked-entry';
    // Only a proven finish is carried over, and only while there is nothing to finish; any other
    // decision starts with no press.
    const lastPress = isIdle && before?.press?.outcome === 'done' ? before.press : null;
    const row = { ...scope, ...decision, price: GOLD_FINISH_PRICE, decidedAt: nowIso(), press: lastPress };
    rows.set(keyOf(scope), row);
    // Visits repeat, so a line is logged only when the reason changes, and none for a village
    // where gold is off.
    if (decision.reason !== before?.reason && decision.reason !== 'disabled') {
      console.log(decisionLine('GOLD', { village: scope.villageId, decision: row.decision, reason: row.reason }));
    }
    return row;
  }

  async function press(
    page: FinishingPage,
    scope: BuildScope,
    { queue, canSecondOrderCome }: SecondOrder & { queue: GameBuildQueueSnapshot },
  ) {
    const { villageId } = scope;
    // Listed before the press, since a finished queue no longer holds these orders.
    const orders = listOrders(queue);
    // Called up to twice for one press: at the charge with an unproven outcome and at the end with
    // the real one. Should the run break off in between, the gold already stands in the journal as
    // counted.
    const noteResult = openJournalEntry(journal, {
      ...scope,
      module: GOLD_SPEND_MODULE.BUILD,
      villageName: deps.readConfigVillageName(villageId),
      what: { kind: 'build-orders', orders },
    });
    const result = await pressGoldFinish({
      page,
      ledger,
      queue,
      // The sight is fresh from the page, but whether a second order can come is still the answer
      // given at the start of the visit.
      askRules: (sight, ownCharge) => askRules(scope, { ...sight, canSecondOrderCome }, ownCharge),
      onCharged: noteResult,
    });
    noteResult(result);

    const { gold, reason } = result;
    const outcome = pressOutcomeOf(result);
    console.log(decisionLine('GOLD PRESS', { village: villageId, outcome, reason, gold }));
    if (outcome !== 'refused') {
      const kind = outcome === 'done' ? 'goldFinished' : 'goldFinishUnproven';
      recordActivity({ module: 'build', kind, villageId, params: { gold, orders: orders.length, reason } });
    }
    return { outcome, reason, at: nowIso(), price: GOLD_FINISH_PRICE } as const;
  }
}

function pressOutcomeOf({ outcome }: GoldSpendResult): GoldPressRecord['outcome'] {
  if (outcome === 'finished') return 'done';
  // Whatever is neither finished nor surely unspent counts as unknown, a click without
  // confirmation included, and so blocks another press for the same orders.
  return outcome === 'not-spent' ? 'refused' : 'unknown';
}

function keyOf({ serverHost, villageId }: BuildScope): string {
  return `${serverHost}::${villageId}`;
}
