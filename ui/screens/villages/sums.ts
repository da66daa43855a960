import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setClassName, setText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { createRows, type Row } from '../../parts/rows.ts';

export type Sum = {
  labelKey: TextKey;
  value: number;
  /** How it looks once it is more than zero. */
  alarm?: 'warning' | 'danger';
};

/** The counts over a table. */
export function createSums(id: string): (sums: readonly Sum[]) => void {
  return createRows<Sum>(byId(id), { keyOf: ({ labelKey }) => labelKey, createRow: createSum });
}

function createSum(): Row<Sum> {
  const count = make('b');
  const label = make('span');
  const element = make('span', '', count, ' ', label);

  return {
    element,
    draw({ labelKey, value, alarm }) {
      setText(count, String(value));
      setText(label, translate(labelKey));
      setClassName(element, alarm && value > 0 ? `tl-sum is-${alarm}` : 'tl-sum');
    },
  };
}
