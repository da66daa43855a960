/*
 * Runs one market cycle, from the permission checks through reading and deciding to sending and
 * the offers pass. execute stops early without permission, session or journal; work then lets the
 * read loop call decide as pages come in, journals the final decision and carries out its plans,
 * or only logs them in a dry run. Need states, last plans and donor cooldowns pass from one cycle
 * to the next, so the object returned here must outlive a single cycle. Giving way to other work
 * can end the cycle at several points, and pacing then settles when to return.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { decideMarketCycle } from '../decide/decideMarketCycle.ts';
import { journalEntriesFor } from '../decide/decisionEntries.ts';
import {
  type MarketNeedStates,
  type MarketSendPlan,
  type PlannedDelivery,
  withoutSendInputs,
} from '../decide/decisionTypes.ts';
import type { IncomingAttackProjection } from '../decide/incomingAttacks.ts';
import { createWorkingJournal, type WorkingJournal } from '../journal/workingJournal.ts';
import { log, MARKET_LOG, warn } from '../marketLog.ts';
import type { MarketCycleResult, SendCounts } from '../marketStatusTypes.ts';
import type { PageReads } from '../page/marketplaceRead.ts';
import { createMarketWhyReporter } from '../why/whyReporter.ts';
import { gateReason, marketMode } from './context.ts';
import { collectInputs } from './cycleInputs.ts';
import type { CyclePacing } from './cyclePacing.ts';
import { createDonorCooldowns } from './donorCooldowns.ts';
import { describeDelivery, executeLivePlan } from './liveSend.ts';
import { MAX_PAGE_READS_PER_CYCLE, runReadLoop } from './readLoop.ts';
import type { Workbench } from './runtimeDeps.ts';
import { createStarvationAlerts } from './starvationAlerts.ts';

/** What a cycle leaves for the next one and for the status. */
export type CycleMemory = { needState: MarketNeedStates; lastCycleAt: number | null; lastPlans: PlannedDelivery[] };

/**
 * The memory is one object changed in place, so a holder sees the newest values; it must be read
 * through this reference and not copied once.
 */
export type MarketCycle = {
  readonly memory: Readonly<CycleMemory>;
  /** Inside the market's hold of the page. */
  execute(page: GamePage, options: { forceOffersCheck: boolean }): Promise<MarketCycleResult>;
};

/**
 * `attempted` counts the plans finished before the phase ended and leaves out the one that gave
 * way. `counts` is null in a dry run, which sends nothing.
 */
type SendPhase = { counts: SendCounts | null; attempted: number; gaveWay: boolean };

export function createMarketCycle(bench: Workbench, pacing: CyclePacing): MarketCycle {
  const { deps, context, offers } = bench;
  const memory: CycleMemory = { needState: new Map(), lastCycleAt: null, lastPlans: [] };
  const donorCooldowns = createDonorCooldowns(deps.readDataHub);
  const alertStarvation = createStarvationAlerts(context.sendAlert);
  const whyReporter = createMarketWhyReporter(log);
  let lastLoggedAttackDataReason: string | null = null;

  return {
    memory,
    async execute(page, { forceOffersCheck }) {
      // Permission may have gone while the cycle waited for its turn on the page.
      if (!context.isBotRunning() || !context.isMarketEnabled()) {
        log('Cycle skipped: MARKET is no longer allowed to run (stopped, OFF or not authorized).');
        noteOffersGate(bench);
        return { status: 'disabled' };
      }
      const nowMs = context.now();
      // Set before the session and journal checks, so cycles that fail there count as having run.
      memory.lastCycleAt = nowMs;
      if (!(await deps.ensureSession(page, MARKET_LOG))) return { status: 'session-unavailable' };
      // Comes before any read or send: the blocks on pairs and the unverified sends are known from
      // the journal alone.
      const stored = deps.journalStore.read();
      if (!stored.ok) {
        warn(`Journal unreadable (${stored.error}); no decision this cycle.`);
        return { status: 'journal-unreadable' };
      }
      return work(page, createWorkingJournal(deps.journalStore, stored.entries), nowMs, forceOffersCheck);
    },
  };

  async function work(
    page: GamePage,
    journal: WorkingJournal,
    nowMs: number,
    forceOffersCheck: boolean,
  ): Promise<MarketCycleResult> {
    const mode = marketMode(context);
    const inputs = collectInputs(bench, nowMs);
    const { attacks } = inputs;
    logAttackDataChange(attacks);
    const cooldowns = donorCooldowns.beginCycle(inputs.listVillages(), nowMs);
    // Every call gets the needs as the cycle found them: one that an earlier call has planned must not count as new.
    const { needState } = memory;

    const loop = await runReadLoop(bench, { page, inputs, journal, decide });
    if (loop.ended !== 'decided') {
      // Returns before learnFrom and before the decision is journaled, so an interrupted loop
      // neither rests a donor nor leaves an entry for a half-informed decision.
      memory.lastPlans = [];
      return loop.ended === 'stopped' ? { status: 'stopped' } : pacing.afterYield(loop.where);
    }
    const { decision, pageReads } = loop;
    const { plans, skips, reads } = decision;
    cooldowns.learnFrom(decision, pageReads);
    // Written before the sends, so the decision is on record even if a send then fails. In a dry
    // run this is the only journal write for the plans, as logDryRun just logs.
    journal.record(journalEntriesFor(decision, { nowMs, mode, attacks, journal: journal.entries }));

    const { counts, attempted, gaveWay } = mode === 'live' ? await sendAll(page, plans, journal) : logDryRun(plans);
    // After giving way, only the finished plans count: if the second of three gives way, attempted
    // is 1 and one plan is kept.
    memory.lastPlans = (gaveWay ? plans.slice(0, attempted) : plans).map(withoutSendInputs);
    // Comes before the return for giving way, so a yielded cycle still raises its alerts.
    alertStarvation(decision, inputs.listVillages(), journal.entries, { nowMs, mode });
    if (gaveWay) return pacing.afterYield('between live sends');

    // A dry run attempts nothing, so there only page reads count as use of the page.
    const pageUsed = pageReads.size > 0 || attempted > 0;
    const pass = await offers.runOffersPass(page, inputs, journal, { pageUsed, forceOffersCheck });
    if (pass?.yielded) return { ...pacing.afterYield('in the offers pass'), offers: pass };

    const villages = inputs.listVillages();
    const next = pacing.afterDecision(decision, villages, nowMs);
    whyReporter.report({
      decision,
      villages,
      readLimit: MAX_PAGE_READS_PER_CYCLE,
      sent: counts?.sent ?? null,
      pageReadCount: pageReads.size,
      nextDelayMs: next.nextDelayMs,
    });
    // Reads still wanted at this point mean that the loop ended before the decision had all the
    // pages it asked for. Spreading null counts adds nothing, so a dry run's result has no send
    // figures.
    return {
      status: reads.length > 0 ? 'read-budget-exhausted' : 'decided',
      mode,
      plans: plans.length,
      ...counts,
      skips: skips.length,
      pageReads: pageReads.size,
      ...(pass && { offers: pass }),
      ...next,
    };

    // Called again with each larger set of reads. nowMs stays that of the cycle's start, so due
    // times do not shift between calls, while observationNowMs follows the clock because pages are
    // read in between.
    function decide(readSoFar: PageReads) {
      const decided = decideMarketCycle({
        nowMs,
        observationNowMs: context.now(),
        random: context.random,
        settings: context.getSettings(),
        villages: inputs.listVillages(),
        journal: journal.entries,
        pageReads: readSoFar,
        knownAbsentMarketplaces: [...context.absentMarketplaces().keys()],
        donorCooldowns: cooldowns.until,
        needState,
        attackDataAvailable: attacks.available,
        liveMode: mode === 'live',
      });
      // Each call starts from the needs captured above and overwrites this, so the last call's
      // result is what the next cycle gets.
      memory.needState = decided.needState;
      return decided;
    }
  }

  async function sendAll(page: GamePage, plans: MarketSendPlan[], journal: WorkingJournal): Promise<SendPhase> {
    const counts = { sent: 0, unverified: 0, refused: 0 };
    for (const [attempted, plan] of plans.entries()) {
      if (!context.isBotRunning()) return { counts, attempted, gaveWay: false };
      // The first plan is exempt, so a cycle that has done its reading gets one send through even
      // while others wait.
      if (attempted > 0 && context.hasHigherPriorityWaiter()) return { counts, attempted, gaveWay: true };
      const status = await executeLivePlan(bench, page, plan, journal);
      if (status === 'gave-way') return { counts, attempted, gaveWay: true };
      counts[status] += 1;
    }
    return { counts, attempted: plans.length, gaveWay: false };
  }

  function logAttackDataChange({ unavailableReason: reason }: IncomingAttackProjection): void {
    // Logs only changes. The initial null stands for available data, so a first cycle that has it
    // says nothing.
    if (reason === lastLoggedAttackDataReason) return;
    lastLoggedAttackDataReason = reason;
    log(reason ? `Attack data unavailable (${reason}).` : 'Attack data available again.');
  }
}

/**
 * Does nothing while the gate is open, which leaves an earlier note in place.
 */
export function noteOffersGate({ context, offers }: Workbench): void {
  const reason = gateReason(context);
  if (reason) offers.noteOffersPass(reason);
}

function logDryRun(plans: MarketSendPlan[]): SendPhase {
  for (const plan of plans) log(`DRY-RUN would send ${describeDelivery(plan)}`);
  return { counts: null, attempted: 0, gaveWay: false };
}
