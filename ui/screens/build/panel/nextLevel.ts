/*
 * Turns the cost of a level and the last observed stock into the texts of the next-level card. The
 * rows come from the stock module once and feed both the row texts and the verdict, so the two
 * cannot disagree. The verdict is settled by a chain of early returns: unknown cost, unknown
 * stock, enough, then short with or without a time. The current time is passed in, which keeps the
 * result repeatable.
 */
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDirectAge, formatDirectClock } from '../../../parts/build/formats.ts';
import { getResourceLabel } from '../../../parts/build/labels.ts';
import { formatLiveAmount } from '../../../parts/format.ts';
import {
  type Amounts,
  getDirectNeedEtaMs,
  getDirectNeedRows,
  type NeedRow,
  type ObservedStock,
} from '../slots/stock.ts';

/** Only the level where its cost is not known. */
export type NextLevelCost = Amounts & { level: number };

export type NextLevelDescriptor = {
  title: string;
  rows: readonly NextLevelRow[];
  summary: { state: 'unknown' | 'enough' | 'short'; text: string };
  /**
   * Null when no row has a known amount, or when the time of observation is unknown.
   */
  stockLine: string | null;
};

export type NextLevelRow = { key: ResourceKey; state: NeedRow['state']; text: string; markText: string };

/** What the next level costs against what the village was last seen to have. */
export function getDirectPanelNextLevelDescriptor(
  cost: NextLevelCost,
  stock: ObservedStock,
  nowMs: number,
): NextLevelDescriptor {
  const rows = getDirectNeedRows(cost, stock);
  return {
    title: translate('build.page.nextLevel', { level: cost.level }),
    rows: rows.map((row) => {
      // Either side may be null here, so the formatter has to cope with an unknown amount.
      const text = `${formatLiveAmount(row.have)} / ${formatLiveAmount(row.need)}`;
      return { key: row.key, state: row.state, text, markText: markOf(row) };
    }),
    summary: getDirectNeedSummary(rows, stock, nowMs),
    stockLine: rows.some(({ have }) => have !== null) ? getDirectStockAgeLine(stock, nowMs) : null,
  };
}

/**
 * A store that can never hold the cost gets words instead of a number, since waiting does not
 * help. Crop lies in the granary, the other resources in the warehouse.
 */
function markOf({ key, state, missing }: NeedRow): string {
  if (state === 'storage-too-small') {
    return translate(key === 'crop' ? 'build.page.need.granaryTooSmall' : 'build.page.need.warehouseTooSmall');
  }
  // Rounded up, so that a gap of 0.2 reads as −1 and not as −0. The texts of all three states are
  // built before one is picked, so this runs for rows that lack nothing too.
  return { enough: '✓', short: `−${formatLiveAmount(Math.ceil(missing))}`, unknown: '' }[state];
}

function getDirectNeedSummary(
  rows: readonly NeedRow[],
  stock: ObservedStock,
  nowMs: number,
): NextLevelDescriptor['summary'] {
  // The order matters: without a cost there is nothing to compare, so that is reported before
  // missing stock. One unknown row is enough to withhold the verdict.
  if (rows.some(({ need }) => need === null)) return { state: 'unknown', text: translate('build.page.need.noCost') };
  if (rows.some(({ have }) => have === null)) return { state: 'unknown', text: translate('build.page.need.noStock') };
  // A row with too small a store counts as missing here, just like a short one. An empty string
  // therefore means that every row is 'enough'.
  const resources = rows.flatMap(({ key, state }) => (state === 'enough' ? [] : getResourceLabel(key))).join(', ');
  if (!resources) return { state: 'enough', text: translate('build.page.need.enough') };
  const etaMs = getDirectNeedEtaMs(rows, stock);
  if (etaMs === null) return { state: 'short', text: translate('build.page.need.short', { resources }) };
  // An estimate equal to now already counts as passed, and gets the wording for that.
  const key = etaMs <= nowMs ? 'build.page.need.shortEtaPassed' : 'build.page.need.shortEta';
  return { state: 'short', text: translate(key, { resources, time: formatDirectClock(etaMs, nowMs) }) };
}

function getDirectStockAgeLine({ observedAtMs, stale }: ObservedStock, nowMs: number): string | null {
  if (observedAtMs === null) return null;
  const line = translate('build.page.need.stockAge', { age: formatDirectAge(observedAtMs, nowMs) });
  return stale ? `${line} · ${translate('shell.stat.staleNote')}` : line;
}
