import type { NpcExchangeAutoSnapshot } from '../../src/modules/npcExchange/automatic/autoSnapshot.ts';
import { translate } from '../i18n/translate.ts';
import { findCodeText } from './codeText.ts';
import { formatLiveAmount, joinFacts } from './format.ts';

export type AutoNpc = NpcExchangeAutoSnapshot;

/** How the next NPC check was planned, and why for then; empty while none is. */
export function describeNpcSchedule({ scheduleMode, nextCheckReason }: AutoNpc): string {
  if (scheduleMode === null) return '';
  const reason =
    nextCheckReason === 'dodge-reserved'
      ? translate('common.dodgeReservedNoTime')
      : scheduleMode === 'smart' && findCodeText('npc.schedule.reason.', nextCheckReason);
  return joinFacts(translate(`npc.schedule.mode.${scheduleMode}`), reason);
}

/** The gold of today, of the gold that it may cost. */
export function describeNpcSpending({ spentToday, dailyMaxSpendGold }: AutoNpc): string {
  return `${formatLiveAmount(spentToday)} / ${dailyMaxSpendGold === null ? '∞' : formatLiveAmount(dailyMaxSpendGold)}`;
}

/** Why the daily limit holds automatic exchanges back; null while it doesn't. */
export function describeNpcLimit({ dailyLimitReached, spentToday }: AutoNpc): string | null {
  if (!dailyLimitReached) return null;
  return translate(spentToday === null ? 'npc.budget.ledgerUnreadable' : 'npc.budget.limitReached');
}
