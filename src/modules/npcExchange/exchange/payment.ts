/*
 * Pays for one exchange in a fixed order: the budget is asked, the gold is counted in the ledger,
 * a journal entry is opened, and only then is the redeem callback run. Its outcome decides what
 * stays: a proven or unproven press keeps the charge, and otherwise the ledger is asked to take it
 * back. The activity feed hears of finished exchanges and of skipped ones.
 */
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import { clearActivityChange, isActivityChange } from '../../../core/activityChange.ts';
import { recordActivity } from '../../../core/activityFeed.ts';
import { type GoldSpendJournal, openJournalEntry } from '../../gold/goldSpendJournal.ts';
import type { GoldSpendLedger } from '../../gold/goldSpendLedger.ts';
import { totalOf } from '../amounts.ts';
import type { Redeem } from '../dialog/redeem.ts';
import { failAt, log } from './exchangeLog.ts';
import type { Ending } from './exchangeResult.ts';
import { evaluateNpcGoldBudget, type NpcBudgetDecision, type NpcBudgetQuestion } from './goldBudget.ts';

export type GoldBooks = {
  ledger: GoldSpendLedger;
  journal: Pick<GoldSpendJournal, 'appendGoldSpendJournalEntry'>;
  /** Null for no limit. */
  getDailyCap: () => number | null;
  getSelectedGameWorldUrl: () => string | null;
};

export type Asker = Pick<NpcBudgetQuestion, 'isManual' | 'overrideConfirmed'>;

export type Purchase = Asker & {
  villageId: string;
  villageName: string | null;
  target: ResourceAmounts;
  gold: number;
  /** How full the granary was before, in whole percent. */
  cropFill: number | null;
};

export function askBudget(
  { ledger, getDailyCap }: GoldBooks,
  question: Omit<NpcBudgetQuestion, 'dailyMaxSpend' | 'spentToday'> = {},
): NpcBudgetDecision {
  // Without a projected spend, only a limit that is already used up counts as reached.
  return evaluateNpcGoldBudget({ ...question, dailyMaxSpend: getDailyCap(), spentToday: ledger.getSpentToday() });
}

/** The gold is counted before the press and given back only when the button provably never went down. */
export async function payForExchange(
  books: GoldBooks,
  purchase: Purchase,
  redeem: () => Promise<Redeem>,
): Promise<Ending> {
  const { ledger, journal } = books;
  const { villageId, villageName, target, gold, cropFill, isManual, overrideConfirmed } = purchase;
  const about = { module: 'npc', villageId, villageName } as const;

  const budgetDecision = askBudget(books, { projectedSpend: gold, isManual, overrideConfirmed });
  // Allowed decisions are passed on as well, because they clear the reason remembered for the
  // village.
  publishNpcExchangeSkipped(purchase, budgetDecision);
  if (budgetDecision.outcome !== 'allowed') {
    const step = budgetDecision.outcome === 'blocked' ? 'daily-limit-reached' : 'confirmation-required';
    return { step, goldCharged: 0, budgetDecision };
  }

  // The budget lets an unknown spend pass only where no limit rests on it, or the owner has agreed.
  const charge = ledger.chargeGoldSpend(gold, { replacesUnreadable: budgetDecision.spentToday === null });
  // A charge that was not written ends the run before redeem is called, so no press goes
  // uncounted.
  if (!charge.ok) {
    const reason = `The gold could not be counted, so nothing was pressed (${charge.message})`;
    return { ...failAt('ledger-write-failed', reason), goldCharged: 0 };
  }
  const what = { kind: 'npc-exchange', resources: target, total: totalOf(target) } as const;
  const note = openJournalEntry(journal, { ...about, serverHost: books.getSelectedGameWorldUrl(), what });
  const unproven = { gold, outcome: 'outcome-not-proven', reason: 'redeem-confirmation-unknown' } as const;
  // Noted before the press: if redeem throws, the charge stands and the journal already says that
  // the outcome is not proven.
  note(unproven);

  const { outcome, reason } = await redeem();
  if (outcome === 'proven') {
    note({ gold, outcome: 'exchanged', reason: 'redeem-verified' });
    log.info(`Redeemed | Gold cost: ${gold} | Spent today: ${charge.spentToday}`);
    recordActivity({ ...about, kind: 'exchangeDone', params: { gold, cropFill } });
    return { step: 'redeemed', goldCharged: gold };
  }
  if (outcome === 'unproven') {
    // The same outcome is noted again, now with the reason that redeem gave. The full price stays
    // counted, since the gold may have been spent.
    note({ ...unproven, detail: reason });
    log.info(`Ambiguous | Step: ${unproven.reason} | Reason: ${reason} | Charged (conservative): ${gold}`);
    return { step: unproven.reason, reason, goldCharged: gold };
  }
  // If the ledger can't give the charge back, the gold is still counted there, so the journal and
  // the result both report the full price instead of 0.
  const goldCharged = ledger.giveBack(charge) ? 0 : gold;
  note({ gold: goldCharged, outcome: 'not-spent', reason: outcome, detail: reason });
  // Only 'not-allowed' is a step of its own; any other outcome left at this point ends the run at
  // 'redeem'.
  return { ...failAt(outcome === 'not-allowed' ? outcome : 'redeem', reason), goldCharged };
}

/** Told once for as long as the reason stays the same. */
function publishNpcExchangeSkipped({ villageId, villageName, gold }: Purchase, decision: NpcBudgetDecision): void {
  const changeKey = `npc:gold:${villageId}`;
  const reason = skipReasonOf(decision);
  // Clearing the key lets the same reason be told again later: limit reached, limit reached,
  // allowed, limit reached makes two entries for the village, not three.
  if (reason === null) clearActivityChange(changeKey);
  else if (isActivityChange(changeKey, reason)) {
    recordActivity({ module: 'npc', kind: 'exchangeSkipped', villageId, villageName, params: { reason, gold } });
  }
}

function skipReasonOf({ outcome, reason }: NpcBudgetDecision): string | null {
  if (outcome === 'allowed') return null;
  // The outcome is looked at before the reason, so a manual run over its limit is told as a
  // confirmation to give, not as a daily limit.
  if (outcome === 'confirmation-required') return 'confirmationRequired';
  return reason === 'ledger-unreadable' ? 'ledgerUnreadable' : 'dailyLimit';
}
