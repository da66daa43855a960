/*
 * Builds a table row for one village and keeps it up to date in place. The cells and listeners are
 * made once, and `draw` changes their texts, badges and marks, so focus on the row survives a
 * redraw. The village id is fixed when the row is made: a row must go on being drawn with the same
 * village, or a press would pick the wrong one.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setText, showText } from '../../parts/draw.ts';
import { make } from '../../parts/elements.ts';
import { joinFacts } from '../../parts/format.ts';
import type { PageVillage } from './model/pageVillages.ts';

export type VillageRow = {
  element: HTMLTableRowElement;
  draw(village: PageVillage, marks?: { isCapital?: boolean; hint?: string }): void;
};

/** A village in a table: its name comes first, and the whole row picks it. */
export function createVillageRow({ villageId }: PageVillage, pick: (villageId: string) => void): VillageRow {
  const name = make('span', 'tl-cell-name');
  const capital = make('span', 'tl-badge tl-badge--gold');
  const selected = make('span', 'tl-badge tl-badge--neutral');
  const place = make('span', 'tl-cell-sub');
  const element = make('tr', '', make('td', 'tl-village-cell', name, capital, selected, place));
  element.dataset.villageId = villageId;
  // A table row can't take the focus by itself; this puts it in the tab order.
  element.tabIndex = 0;
  element.addEventListener('click', () => pick(villageId));
  element.addEventListener('keydown', (event) => {
    // Keys pressed on something focusable inside the row bubble up to here and must not pick the
    // village.
    if (event.target !== element || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Otherwise the space bar would also scroll the page.
    event.preventDefault();
    pick(villageId);
  });

  return {
    element,
    // Marks left out fall back to their defaults, so a badge or hint of an earlier draw doesn't
    // linger.
    draw(village, { isCapital = false, hint = '' } = {}) {
      setText(name, village.name);
      showText(capital, isCapital ? translate('shell.village.capital') : null);
      showText(selected, village.selected ? translate('villages.selectedBadge') : null);
      setText(place, joinFacts(village.coordinatesText || villageId, hint));
      setClassName(element, village.selected ? 'is-selected village-overview-row-active' : '');
      // Null rather than 'false' for the other rows: a selector such as `[aria-current]` would
      // match 'false' too.
      setAttribute(element, 'aria-current', village.selected ? 'true' : null);
    },
  };
}
