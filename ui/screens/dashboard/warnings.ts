/*
 * Gathers what needs the owner's attention into one line of text. Each check gives a text or
 * something falsy; the texts that remain are joined in a fixed order, and with none left a muted
 * dash is returned.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { describeDodgeGap, describeLastScanResult } from '../../parts/attackState.ts';
import { NOTHING } from '../../parts/format.ts';
import { describeNpcLimit } from '../../parts/npcSchedule.ts';
import type { Value } from './value.ts';

/** What the owner should look into. */
export function getDashboardWarnings(status: StatusSnapshot): Value {
  // An error of blanks only is trimmed to an empty text and drops out below.
  const { bot, inspection, attackDetection, npcExchange } = status;
  // What stopped an earlier run is over once the bot plays.
  const error = bot.state === 'running' ? null : bot.lastError?.trim();
  // Becomes false with detection off, so an old scan result matches neither comparison below.
  const scan = attackDetection.enabled && describeLastScanResult(attackDetection);
  // "proxy-unreachable" gets the proxy text by its prefix; "Disk full" would get the general one.
  const warnings = [
    error && translate(error.startsWith('proxy-') ? 'dashboard.warning.proxyBlocked' : 'dashboard.warning.botError'),
    inspection.active && translate('inspection.badge'),
    scan === 'failed' && translate('dashboard.warning.attackScanFailed'),
    scan === 'incomplete' && translate('dashboard.warning.attackScanIncomplete'),
    describeDodgeGap(status),
    describeNpcLimit(npcExchange.automatic),
  ].filter(Boolean);
  return warnings.length > 0 ? { text: warnings.join(' · '), tone: 'warning' } : { text: NOTHING, tone: 'muted' };
}
