/*
 * Draws the line of counts above a table. The caller passes the full list on each draw, and the
 * elements are matched by label, so changed numbers are written into the ones already there.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setClassName, setText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';

export type Sum = {
  labelKey: TextKey;
  /** Null while it isn't known. */
  value: number | null;
  /** How it looks once it is more than zero. */
  alarm?: 'warning' | 'danger';
};

/** The counts over a table. */
export function createSums(id: string): (sums: readonly Sum[]) => void {
  // The label key identifies a count, so it must not occur twice in one list.
  return createRows<Sum>(byId(id), { keyOf: ({ labelKey }) => labelKey, createRow: createSum });
}

function createSum(): Row<Sum> {
  const count = make('b');
  const label = make('span');
  const element = make('span', '', count, ' ', label);

  return {
    element,
    draw({ labelKey, value, alarm }) {
      // Unknown and zero stay apart: null shows the sign for not available, 0 is written as a
      // number.
      setText(count, value === null ? NOT_AVAILABLE : String(value));
      setText(label, translate(labelKey));
      // Null and 0 both leave the alarm off.
      setClassName(element, alarm && value ? `tl-sum is-${alarm}` : 'tl-sum');
    },
  };
}
