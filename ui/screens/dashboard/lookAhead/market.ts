/*
 * Turns the market section into look-ahead items. Its state decides first: off gives none, not
 * allowed gives one blocked check, and a long break gives one waiting check, each without the
 * planned sends. In any other state there is one item per planned send, plus the next check if
 * that is what the market wakes for.
 */
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { dashboardVillageName } from '../../../parts/villageName.ts';
import type { Moment } from '../modules.ts';
import { ahead } from '../value.ts';
import type { AheadItem } from './item.ts';

export function lookAheadMarket({ status: { market, villages, inspection }, nowMs }: Moment): AheadItem[] {
  if (!market || market.state === 'off') return [];
  const check = { module: 'market', task: translate('dashboard.next.marketCheck') } as const;
  if (market.state === 'not-allowed') {
    const key = inspection.active ? 'market.status.notAllowed.inspection' : 'market.status.notAllowed.other';
    return [{ ...check, at: null, verdict: 'blocked', reason: translate(key) }];
  }
  if (market.state === 'long-break') {
    // An end that has passed becomes null, so the row shows neither a clock nor a ready time but
    // still waits.
    const until = ahead(market.breakUntilMs, nowMs);
    const reason = translate('dashboard.build.reason.longBreak');
    return [{ ...check, at: until, verdict: 'wait', reason, readyAt: until }];
  }
  // A reason without a known text is shown as its bare code, so it is not lost.
  const items: AheadItem[] = market.plannedSends.map(({ receiverVillageId, reason, notBeforeMs }) => ({
    module: 'market',
    at: notBeforeMs,
    task: translate('dashboard.next.marketSend', { village: dashboardVillageName(villages, receiverVillageId) }),
    verdict: 'scheduled',
    reason: findCodeText('market.reason.', reason) ?? reason,
  }));
  // Other wake reasons add nothing here. The position in the list doesn't matter, since
  // projectLookAhead sorts by time.
  if (market.nextWake?.reason === 'check') items.push({ ...check, at: market.nextWake.at, verdict: 'scheduled' });
  return items;
}
