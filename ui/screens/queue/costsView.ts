/*
 * Shows a list of resource costs as small marked amounts, updated in place through keyed rows.
 */
import { setText, setTitle } from '../../parts/draw.ts';
import { make } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';
import type { CostLine } from './model/words.ts';

/** Four amounts, each behind the mark of its resource. */
export function createCosts(container: Element): (lines: readonly CostLine[]) => void {
  return createRows<CostLine>(container, {
    // The resource also picks the mark's class at creation, so a row can't change resource later,
    // and a list should name each resource once.
    keyOf: ({ resource }) => resource,
    createRow({ resource }) {
      const name = make('span', 'tl-unseen');
      const amount = make('span');
      const element = make('span', '', make('i', `tl-dot tl-dot--${resource}`), name, amount);
      return {
        element,
        draw({ label, value }) {
          setTitle(element, label);
          // The trailing space keeps the name and the amount apart when the text is read as one.
          setText(name, `${label} `);
          setText(amount, value);
        },
      };
    },
  });
}
