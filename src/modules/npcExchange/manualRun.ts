/*
 * Carries out an exchange that the owner asks for and answers whether it took place. A request
 * passes the gameplay gate, the budget, the hold on the page and the in-flight claim, and only
 * then waits for the page lock. Once it has the page, whatever may have changed during the wait is
 * asked again. The claim is taken before the lock and given back after the run, so a request that
 * gets no claim is turned away instead of queued. The last result lives in the closure and is
 * replaced by a run that reached the exchange or failed unexpectedly.
 */
import { isPageLockRunReset, withPageLock } from '../../core/pageLock.ts';
import { formatDeferral, type PageHoldCheck, readHoldDeferral } from '../../core/reservationGate.ts';
import { NPC_RUN_NOW_LABEL } from '../../core/tasks.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { ALREADY_IN_FLIGHT, type HeldClaim, type NpcClaim } from './claim.ts';
import type { RunCapitalNpcExchange } from './exchange/capitalExchange.ts';
import { log } from './exchange/exchangeLog.ts';
import { type NpcExchangeResult, toResult } from './exchange/exchangeResult.ts';
import type { NpcBudgetDecision } from './exchange/goldBudget.ts';
import { askBudget, type GoldBooks } from './exchange/payment.ts';
import type { NpcConfig } from './settings/npcSettings.ts';

/** Accepted means that the run took place; how it went is in its result. */
export type ManualRunAnswer = { accepted: true } | ManualRunRefusal;

export type ManualRunRefusal = {
  accepted: false;
  /**
   * A code such as 'no-active-page', or the one that the gameplay gate or the hold check gave.
   */
  reason: string;
  /** What the owner is asked about. */
  decision?: NpcBudgetDecision | null;
  /**
   * Set only when a hold on the page defers the run.
   */
  retryAtMs?: number;
};

export type ManualRunDeps = {
  config: NpcConfig;
  books: GoldBooks;
  claim: NpcClaim;
  runCapitalNpcExchange: RunCapitalNpcExchange;
  isBotRunning: () => boolean;
  isInspectionModeActive: () => boolean;
  authorizeGameplay: () => { allowed: boolean; code: string };
  canStartPageHold: PageHoldCheck;
  reportNpcExchangeUsage: (result: Pick<NpcExchangeResult, 'redeemed' | 'goldCharged'>) => void;
  /** The village's stock has changed, or may have. */
  onExchangeDone: (exchange: { villageId: string }) => void;
};

/** The owner's "NPC now". It asks every gate that protects gold itself, whoever calls it. */
export function createManualRun(deps: ManualRunDeps) {
  const { config, books, claim, runCapitalNpcExchange } = deps;
  let lastResult: NpcExchangeResult | null = null;

  return { getLastResult: () => lastResult, runCapitalNpcExchangeCommand };

  async function runCapitalNpcExchangeCommand(
    page: GamePage | null,
    { confirmed }: { confirmed: boolean },
  ): Promise<ManualRunAnswer> {
    if (!page) return refuse('no-active-page');
    const refusal = refuseGameplay();
    if (refusal) return refuse(refusal);

    const decision = askBudget(books, { isManual: true, overrideConfirmed: confirmed });
    // Only live mode stops here; in any other mode the decision is made but blocks nothing. The
    // decision travels with the refusal so that the owner can be asked, and a repeated call with
    // confirmed set hands askBudget the override.
    if (config.npcExchange.mode === 'live' && decision.outcome !== 'allowed') {
      log.info(`Run needs confirmation | Reason: ${decision.reason}`);
      return { ...refuse('confirmation-required'), decision };
    }
    const deferral = readHoldDeferral(deps.canStartPageHold, Date.now());
    if (deferral) {
      log.info(`Run refused: ${formatDeferral(deferral)}.`);
      return { ...refuse(deferral.reason), retryAtMs: deferral.retryAtMs };
    }
    // There is no await before this point, so no other call can slip in between the gates above
    // and the claim.
    const held = claim.claimNpcExchangeInFlight();
    if (!held) {
      log.info(`Run rejected: ${ALREADY_IN_FLIGHT}.`);
      return refuse('already-running');
    }
    try {
      // The await is needed: without it a rejection would pass by the catch, and the claim would
      // be released while the run still goes on.
      return await withPageLock(() => runOnPage(page, held, confirmed), { label: NPC_RUN_NOW_LABEL });
    } catch (error) {
      return answerError(error);
    } finally {
      held.release();
    }
  }

  async function runOnPage(page: GamePage, held: HeldClaim, confirmed: boolean): Promise<ManualRunAnswer> {
    // Serves twice: once right after the lock is taken, and again as isStillAllowed for the
    // exchange itself. A claim lost in the meantime answers 'cancelled' before the gameplay gate
    // is even asked.
    const refuseManualNpcRunAfterLock = () => {
      if (!deps.isBotRunning()) return 'bot-not-ready';
      return held.isHeld() ? refuseGameplay() : 'cancelled';
    };
    const refusal = refuseManualNpcRunAfterLock();
    if (refusal) {
      log.info(`Run refused after taking the page: ${refusal}; nothing was exchanged.`);
      return refuse(refusal);
    }
    const isStillAllowed = () => refuseManualNpcRunAfterLock() === null;
    const result = await runCapitalNpcExchange(page, { isManual: true, overrideConfirmed: confirmed, isStillAllowed });

    const { step, success, reason, mode, redeemed, capitalVillageDid: villageId, budgetDecision } = result;
    lastResult = result;
    deps.reportNpcExchangeUsage(result);
    // A redeem without a clear confirmation may have changed the stock, so it is reported even
    // with redeemed false.
    if (villageId && (redeemed || step === 'redeem-confirmation-unknown')) deps.onExchangeDone({ villageId });
    log.info(`Step: ${step} | ${success ? 'success' : `failed (${reason})`} | Mode: ${mode} | Redeemed: ${redeemed}`);
    // The exchange can still ask for confirmation after the first budget check has passed. Any
    // other failed step, with success false, counts as accepted because the run took place.
    return step === 'confirmation-required' ? { ...refuse(step), decision: budgetDecision } : { accepted: true };
  }

  function answerError(error: unknown): ManualRunAnswer {
    if (isPageLockRunReset(error)) {
      log.info('Run cancelled: the bot was stopped while it waited for the page; nothing was exchanged.');
      return refuse('cancelled');
    }
    const reason = safeErrorMessage(error);
    // The error is stored as a result, so the caller gets an accepted run and finds the failure
    // through getLastResult. A reset while waiting leaves the former result in place.
    lastResult = toResult(config.npcExchange.mode, { step: 'unexpected-error', reason });
    log.warn(`Unexpected error: ${reason}`);
    return { accepted: true };
  }

  // Null means allowed. Inspection mode is asked first, so its code wins over that of the gameplay
  // gate.
  function refuseGameplay(): string | null {
    if (deps.isInspectionModeActive()) return 'inspection-mode-active';
    const { allowed, code } = deps.authorizeGameplay();
    return allowed ? null : code;
  }
}

function refuse(reason: string): ManualRunRefusal {
  return { accepted: false, reason };
}
