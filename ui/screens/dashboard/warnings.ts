import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { describeLastScanResult } from '../../parts/attackState.ts';
import { NOTHING } from '../../parts/format.ts';
import { describeNpcLimit } from '../../parts/npcSchedule.ts';
import type { Value } from './value.ts';

/** What the owner should look into. */
export function getDashboardWarnings({ bot, inspection, attackDetection, npcExchange }: StatusSnapshot): Value {
  const scan = attackDetection.enabled && describeLastScanResult(attackDetection);
  const warnings = [
    bot.lastError?.startsWith('proxy-') && translate('dashboard.warning.proxyBlocked'),
    bot.lastError?.trim() && !bot.lastError.startsWith('proxy-') && translate('dashboard.warning.botError'),
    inspection.active && translate('inspection.badge'),
    scan === 'failed' && translate('dashboard.warning.attackScanFailed'),
    scan === 'incomplete' && translate('dashboard.warning.attackScanIncomplete'),
    describeNpcLimit(npcExchange.automatic),
  ].filter(Boolean);
  return warnings.length > 0 ? { text: warnings.join(' · '), tone: 'warning' } : { text: NOTHING, tone: 'muted' };
}
