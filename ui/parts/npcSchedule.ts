import { translate } from '../i18n/translate.ts';
import { findCodeText } from './codeText.ts';
import { formatLiveAmount } from './format.ts';
import type { AutoNpc } from './moduleSections.ts';

/** How the next NPC check was planned, and why for then. */
export function describeNpcSchedule({
  scheduleMode,
  nextCheckReason,
}: Pick<AutoNpc, 'scheduleMode' | 'nextCheckReason'>): string {
  const reason =
    nextCheckReason === 'dodge-reserved'
      ? translate('common.dodgeReservedNoTime')
      : scheduleMode === 'smart' && findCodeText('npc.schedule.reason.', nextCheckReason);
  return [translate(`npc.schedule.mode.${scheduleMode}`), reason].filter(Boolean).join(' · ');
}

/** The gold of today, of the gold that it may cost. */
export function describeNpcSpending({
  spentToday,
  dailyMaxSpendGold,
}: Pick<AutoNpc, 'spentToday' | 'dailyMaxSpendGold'>): string {
  return `${formatLiveAmount(spentToday)} / ${dailyMaxSpendGold === null ? '∞' : formatLiveAmount(dailyMaxSpendGold)}`;
}
