export type NpcBudgetQuestion = {
  /** Null for no limit. */
  dailyMaxSpend: number | null;
  /** Null while the ledger can't be read. */
  spentToday: number | null;
  /** The price of the exchange at hand, once the dialog has shown it. */
  projectedSpend?: number | null;
  isManual?: boolean;
  overrideConfirmed?: boolean;
};

export type NpcBudgetDecision = {
  outcome: 'allowed' | 'blocked' | 'confirmation-required';
  reason:
    | 'no-limit-configured'
    | 'within-daily-limit'
    | 'daily-limit-reached'
    | 'ledger-unreadable'
    | 'manual-override-confirmed';
  dailyMaxSpend: number | null;
  spentToday: number | null;
  /** Null without a limit, and while the spend is unknown. */
  remaining: number | null;
  projectedSpend: number | null;
};

/** An automatic run is refused over the limit; the owner's own is never refused, but he is asked. */
export function evaluateNpcGoldBudget(question: NpcBudgetQuestion): NpcBudgetDecision {
  const { dailyMaxSpend, spentToday, projectedSpend = null, isManual = false, overrideConfirmed = false } = question;
  const remaining = dailyMaxSpend === null || spentToday === null ? null : Math.max(0, dailyMaxSpend - spentToday);
  const decide = (outcome: NpcBudgetDecision['outcome'], reason: NpcBudgetDecision['reason']) => ({
    outcome,
    reason,
    dailyMaxSpend,
    spentToday,
    remaining,
    projectedSpend,
  });
  const objection = isManual ? 'confirmation-required' : 'blocked';

  if (isManual && overrideConfirmed) return decide('allowed', 'manual-override-confirmed');
  if (dailyMaxSpend === null) return decide(isManual ? objection : 'allowed', 'no-limit-configured');
  if (remaining === null) return decide(objection, 'ledger-unreadable');
  const isOver = remaining === 0 || (projectedSpend ?? 0) > remaining;
  return isOver ? decide(objection, 'daily-limit-reached') : decide('allowed', 'within-daily-limit');
}
