/*
 * Picks the one thing that the market wakes for next and words it. getDashboardNext compares its
 * time with the work of other modules and adds the time to the text unless isWhole is set.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { formatClock, NOT_AVAILABLE } from '../../parts/format.ts';
import { dashboardVillageName } from '../../parts/villageName.ts';

/** What the market does next; "isWhole" when the text tells the time itself. */
export type MarketStep = { at: number; text: string; isWhole: boolean };

export function getMarketStep({ market, villages }: StatusSnapshot, nowMs: number): MarketStep | null {
  // A market that is off or not allowed has no step, even if a wake is still recorded.
  if (!market?.nextWake || market.state === 'off' || market.state === 'not-allowed') return null;
  const { at, reason, villageId, villageName } = market.nextWake;
  if (reason === 'long-break') {
    const time = formatClock(at, nowMs);
    // The text already contains the end of the break, so the caller must not add the time again.
    return { at, text: translate('dashboard.next.marketBreak', { time }), isWhole: true };
  }
  if (reason === 'check') return { at, text: translate('dashboard.next.marketCheck'), isWhole: false };
  // A name that is missing or only spaces gives way to a lookup by id, and without an id to the
  // "not available" text.
  const village =
    villageName?.trim() || (villageId === null ? NOT_AVAILABLE : dashboardVillageName(villages, villageId));
  return { at, text: translate('dashboard.next.marketSend', { village }), isWhole: false };
}
