/*
 * Builds the table card of one village, or of the account, for the data screen. `createCard` and
 * `createRow` make the elements once and return a `draw` that fills them, so new data changes
 * texts and marks without a new table. Rows are matched by their datum, and each value is split
 * further into parts.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setText, showText } from '../../parts/draw.ts';
import { make, makeButton } from '../../parts/elements.ts';
import { createFold } from '../../parts/fold.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { DataRow } from './model.ts';

/** A village, or without an id the account. */
export type DataCard = { id: string | null; name: string; rows: readonly DataRow[]; opensByItself: boolean };

/**
 * The cells in `createRow` follow this order by hand; a column added or moved here has to be added
 * or moved there too.
 */
const COLUMNS = ['datum', 'value', 'age', 'source'] as const;

/**
 * Only the id is read at creation, so it must stay the same for the card's life; name and rows may
 * change with each draw.
 */
export function createCard({ id }: DataCard): Row<DataCard> {
  const title = makeButton('');
  const heads = COLUMNS.map((column) => ({ column, cell: make('th') }));
  const body = make('tbody');
  const head = make('thead', '', make('tr', '', ...heads.map(({ cell }) => cell)));
  const table = make('table', 'tl-table', head, body);
  const element = make('section', 'tl-card', make('header', 'tl-card-head', make('h2', '', title)), table);
  const fold = createFold(title, table);
  const drawRows = createRows<DataRow>(body, { keyOf: ({ datum }) => datum, createRow });
  setAttribute(element, 'data-village-id', id);

  return {
    element,
    draw({ name, rows, opensByItself }) {
      fold(opensByItself);
      setText(title, name);
      for (const { column, cell } of heads) setText(cell, translate(`dataHub.column.${column}`));
      drawRows(rows);
    },
  };
}

/**
 * The datum is written to the element once, which holds because it is also the row's key.
 */
function createRow({ datum }: DataRow): Row<DataRow> {
  const label = make('td');
  const value = make('td', 'tl-data-value');
  const ageText = make('span');
  const badge = make('span', 'tl-badge tl-badge--warning');
  const age = make('td', 'tl-data-age', ageText, ' ', badge);
  const source = make('code');
  const element = make('tr', '', label, value, age, make('td', 'tl-data-source', source));
  const drawParts = createRows<string>(value, { createRow: createPart });
  element.dataset.datum = datum;

  return {
    element,
    draw(row) {
      element.classList.toggle('is-unavailable', !row.known);
      // Staleness shows in three places: this attribute, the class on the value and the badge
      // beside the age.
      element.toggleAttribute('data-stale', row.stale);
      value.classList.toggle('is-stale', row.stale);
      setText(label, row.label);
      // A line breaks between the parts of a value, not within a number.
      drawParts(row.value.split(/(?<= · )/));
      setText(ageText, row.age);
      showText(badge, row.stale ? translate('dataHub.stale') : null);
      setText(source, row.source);
    },
  };
}

/**
 * One part of a value: "1 · 2" arrives as "1 · " and "2". The split consumes nothing, so the parts
 * together still read as the whole value.
 */
function createPart(): Row<string> {
  const element = make('span');
  return { element, draw: (text) => setText(element, text) };
}
