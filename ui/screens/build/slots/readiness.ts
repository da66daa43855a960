/*
 * Decides whether a slot's next level can be paid from the observed stock, or at what time it will
 * be. The stock is first judged as a whole, and a text says why it can't be used; a single card is
 * then checked for being upgradable before its cost is compared with the stock. A null readiness
 * means that nothing can be claimed, not that the level is too dear.
 */
import type { DirectSlotCard } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDirectAge, formatDirectClock } from '../../../parts/build/formats.ts';
import { LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';
import { isAtMaxLevel, isEmptyCard } from './slotModel.ts';
import { getDirectNeedEtaMs, getDirectNeedRows, type ObservedStock } from './stock.ts';

/** Whether a slot's next level can be paid now, or when. */
export type SlotReadiness = { state: 'ready' | 'eta'; text: string; etaMs?: number };

/** Why no readiness is shown; null when the stock can be relied on. */
export function describeUnusableStock({ observedAtMs, have, stale }: ObservedStock, nowMs: number): string | null {
  // One missing amount is enough to call the whole stock unknown.
  if (observedAtMs === null || LIVE_RESOURCE_KEYS.some((key) => typeof have[key] !== 'number')) {
    return translate('build.page.ready.stockUnknown');
  }
  return stale ? translate('build.page.ready.stockStale', { age: formatDirectAge(observedAtMs, nowMs) }) : null;
}

export function getDirectSlotReadiness(
  card: DirectSlotCard,
  stock: ObservedStock,
  nowMs: number,
): SlotReadiness | null {
  const { currentLevel, maxLevel, nextLevelCost } = card;
  if (card.inGameTargetLevel !== null || !card.actionable || card.reasonCode || isEmptyCard(card)) return null;
  if (currentLevel === null || maxLevel === null || isAtMaxLevel(card)) return null;
  // The cost must belong to the very next level: at level 3 a cost for level 5, or none, gives no
  // readiness.
  if (nextLevelCost?.level !== currentLevel + 1) return null;
  const rows = getDirectNeedRows(nextLevelCost, stock);
  if (rows.every(({ state }) => state === 'enough'))
    return { state: 'ready', text: translate('build.page.ready.badge') };
  const etaMs = getDirectNeedEtaMs(rows, stock);
  // A time already past isn't turned into "ready", because the amounts are still those of the old
  // reading.
  if (etaMs === null || etaMs <= nowMs) return null;
  return { state: 'eta', etaMs, text: translate('build.page.ready.eta', { time: formatDirectClock(etaMs, nowMs) }) };
}

/** No capital, or several, is none that can be relied on. */
export function isDirectVillageCapitalUnknown(
  villages: readonly { id: string; isCapital: boolean }[],
  villageId: string | null,
): boolean {
  return villages.some(({ id }) => id === villageId) && villages.filter(({ isCapital }) => isCapital).length !== 1;
}
