/*
 * Turns one column of one village into a cell that is ready to draw. The number comes from
 * `columnValue`, and the tab and column then decide its unit, tone and bar. A value that is not
 * known ends as an 'unknown' cell, so it is not mistaken for zero.
 */
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import type { Line } from '../../../i18n/translate.ts';
import { formatLiveAmount } from '../../../parts/format.ts';
import { type ColumnKey, columnValue, type ResourceTab } from './resourceColumns.ts';
import { FILLING_SOON_SECONDS, NEAR_LIMIT_PERCENT, type ResourceAnalysis } from './stores.ts';

export type ResourceCell =
  | { kind: 'unknown' }
  | { kind: 'full' }
  /** A projection from the last read. */
  | { kind: 'filling'; finishAtMs: number; tone: 'danger' | 'warning' | null }
  | ValueCell;

type ValueCell = {
  kind: 'value';
  text: string;
  note: string | Line;
  tone: ResourceKey | 'warning' | null;
  barPercent: number | null;
};

const UNKNOWN: ResourceCell = { kind: 'unknown' };
const PER_HOUR: Line = { key: 'common.perHourUnit' };

export function resourceCell(
  tab: ResourceTab,
  key: ColumnKey,
  analysis: ResourceAnalysis,
  merchantsText: string | null,
): ResourceCell {
  // Has to come before `columnValue`, which returns null for merchants and would make the cell
  // unknown.
  if (key === 'merchants') return merchantsText === null ? UNKNOWN : valueCell(merchantsText);
  const value = columnValue(tab, key, analysis);
  if (value === null) return UNKNOWN;
  if (key === 'warehouseFull' || key === 'granaryFull') return fullInCell(value, analysis.observedAtMs);
  if (key === 'total') return valueCell(formatLiveAmount(value), { note: PER_HOUR });
  if (key === 'warehouse' || key === 'granary') return valueCell(formatLiveAmount(value));

  // The returns above have ruled out the other columns, so `key` is a resource here and can serve
  // as tone and as index into `stores`.
  if (tab === 'production') return valueCell(formatLiveAmount(value), { tone: key, note: PER_HOUR });
  if (tab === 'storage') return percentCell(value, key);
  const { percent } = analysis.stores[key];
  const note = percent === null ? '' : `${Math.round(percent)}%`;
  return valueCell(formatLiveAmount(value), { tone: key, note, barPercent: percent });
}

function valueCell(text: string, look: Partial<Omit<ValueCell, 'kind' | 'text'>> = {}): ValueCell {
  return { kind: 'value', text, note: '', tone: null, barPercent: null, ...look };
}

function percentCell(percent: number, resource: ResourceKey): ResourceCell {
  // The tone and the bar use the exact percent; rounding affects just the text.
  const tone = percent >= NEAR_LIMIT_PERCENT ? 'warning' : resource;
  return valueCell(`${Math.round(percent)}%`, { tone, barPercent: percent });
}

/** Counted from the moment the stock was read, not from the drawing. */
function fullInCell(seconds: number, observedAtMs: number | null): ResourceCell {
  // Without the time of the read there is no moment to count from.
  if (observedAtMs === null) return UNKNOWN;
  if (seconds === 0) return { kind: 'full' };
  // Both limits are inclusive: 3600 seconds is still 'danger'. A store read at T with 1800 seconds
  // left finishes at T + 1,800,000 ms.
  const tone = seconds <= 3600 ? 'danger' : seconds <= FILLING_SOON_SECONDS ? 'warning' : null;
  return { kind: 'filling', finishAtMs: observedAtMs + seconds * 1000, tone };
}
