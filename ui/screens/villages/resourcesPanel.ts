/*
 * Draws the table of stores with its tabs, sortable head, rows, counts and production sum. Tab and
 * order are kept here, not in the sources, so new sources don't reset them. A click on a tab or a
 * head changes that state and calls redraw, and the caller is expected to answer by calling the
 * returned function with the current sources. That function builds a fresh model and hands it to
 * the row drawers, which reuse elements by key.
 */
import { translate, translateLine } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setDisabled, setHidden, setText, setWidth, showText } from '../../parts/draw.ts';
import { byId, make, makeButton } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import { createTabs } from '../../parts/tabs.ts';
import { drawTimer } from './drawTimer.ts';
import type { ResourceCell } from './model/resourceCells.ts';
import type { ResourceColumn, ResourceTab } from './model/resourceColumns.ts';
import {
  getVillagesResourcesModel,
  nextSort,
  type ResourceSort,
  type VillagesResourcesRow,
} from './model/resourcesModel.ts';
import type { VillagesSources } from './model/sources.ts';
import { createSums } from './sums.ts';
import { createVillageRow } from './villageRow.ts';

/**
 * The village column is not among the columns of a tab, so the head uses this smaller shape for
 * both.
 */
type HeadColumn = { key: ResourceSort['key']; labelKey: ResourceColumn['labelKey'] };
/**
 * Tab and columns travel with the row because its key needs the tab and its cells need the labels.
 */
type TableRow = VillagesResourcesRow & { tab: ResourceTab; columns: readonly ResourceColumn[] };
type DrawnCell = { cell: ResourceCell; label: string; stale: boolean };

const VILLAGE_COLUMN: HeadColumn = { key: 'village', labelKey: 'villageOverview.column.village' };
const BY_VILLAGE: ResourceSort = { key: 'village', direction: 1 };

/** What lies in the stores of every village. Its own tabs and its order stay while the owner looks elsewhere. */
export function createResourcesPanel(
  pick: (villageId: string) => void,
  redraw: () => void,
): (sources: VillagesSources) => void {
  // Shared by the click handlers, which replace it, and by the head, which reads it on each draw.
  let sort = BY_VILLAGE;
  const tabs = createTabs<ResourceTab>({
    buttons: {
      resources: 'villagesResourceTabResources',
      storage: 'villagesResourceTabStorage',
      production: 'villagesResourceTabProduction',
      capacity: 'villagesResourceTabCapacity',
    },
    first: 'resources',
    onSelect() {
      // The old sort key may belong to a column that the new tab doesn't have, so each change of
      // tab goes back to the names.
      sort = BY_VILLAGE;
      redraw();
    },
  });
  const drawSums = createSums('villagesResourcesSummary');
  const drawHead = createRows<HeadColumn>(byId('villagesResourcesHead'), {
    keyOf: ({ key }) => key,
    createRow: createHead,
  });
  const drawRows = createRows<TableRow>(byId('villagesResourcesRows'), {
    // The tab is part of the key, as in storage:7, because a row makes its cells once for the
    // columns it starts with. With the id alone, a change of tab could reuse a row with the wrong
    // number of cells.
    keyOf: ({ tab, villageId }) => `${tab}:${villageId}`,
    createRow,
  });

  return (sources) => {
    const tab = tabs.current();
    const { columns, rows, summary, productionSum } = getVillagesResourcesModel(sources, { tab, sort });
    drawSums([
      { labelKey: 'villages.summary.villages', value: summary.villages },
      { labelKey: 'villages.summary.nearLimit', value: summary.nearLimit, alarm: 'warning' },
      { labelKey: 'villages.summary.fillingSoon', value: summary.fillingSoon, alarm: 'warning' },
    ]);
    drawHead([VILLAGE_COLUMN, ...columns]);
    drawRows(rows.map((row) => ({ ...row, tab, columns })));
    setHidden(byId('villagesResourcesSum'), productionSum === null);
    // A negative sum brings its own minus and others get a plus, so 4 000 is written as +4 000.
    // Without a sum the line is hidden and the 0 is not seen.
    const sign = productionSum?.startsWith('-') ? '' : '+';
    setText(byId('villagesProductionSum'), `${sign}${productionSum ?? 0} ${translate('common.perHourUnit')}`);
  };

  function createHead({ key }: HeadColumn): Row<HeadColumn> {
    const label = make('span');
    const arrow = make('span');
    const button = makeButton('', label, arrow);
    const isResource = key === 'wood' || key === 'clay' || key === 'iron' || key === 'crop';
    if (isResource) button.prepend(make('span', `tl-dot tl-dot--${key}`));
    // The stores analysis holds no merchants, so there is no value in it to sort this column by.
    setDisabled(button, key === 'merchants');
    // The arrow is only for the eye; aria-sort on the head cell tells the same to screen readers.
    arrow.ariaHidden = 'true';
    button.addEventListener('click', () => {
      // The sort has to change before the redraw, which reads it for both the model and the
      // arrows.
      sort = nextSort(sort, key);
      redraw();
    });
    const element = make('th', key === 'village' ? '' : 'tl-num', button);

    return {
      element,
      draw({ labelKey }) {
        const isSorted = sort.key === key;
        const isAscending = sort.direction === 1;
        setText(label, translate(labelKey));
        showText(arrow, isSorted ? (isAscending ? '▲' : '▼') : null);
        setClassName(button, isSorted ? 'is-sorted' : '');
        // Null where the table isn't sorted by this column, so only one head carries an order.
        setAttribute(element, 'aria-sort', isSorted ? (isAscending ? 'ascending' : 'descending') : null);
      },
    };
  }

  function createRow(row: TableRow): Row<TableRow> {
    const { element, draw } = createVillageRow(row, pick);
    // One drawer for each cell of the first model; later models reach them by index and have to
    // keep the same columns.
    const cells = row.cells.map(createCell);
    element.append(...cells.map((cell) => cell.element));

    return {
      element,
      draw(shown) {
        draw(shown, { hint: shown.observed ? '' : translate('villages.notObserved') });
        shown.cells.forEach((cell, index) => {
          const column = shown.columns[index];
          if (!column) return;
          // Merchants come from the game's overview, not from the village itself.
          const stale = shown.stale && column.key !== 'merchants';
          cells[index]?.draw({ cell, label: translate(column.labelKey), stale });
        });
      },
    };
  }
}

/**
 * Handles each kind of cell with the same elements, since a cell can turn from filling to full or
 * unknown between two draws.
 */
function createCell(): Row<DrawnCell> {
  const value = make('span');
  const note = make('span', 'tl-cell-sub');
  const fill = make('span', 'tl-bar-fill');
  const bar = make('span', 'tl-bar', fill);
  const element = make('td', '', make('span', 'tl-amount', value, note));

  return {
    element,
    draw({ cell, label, stale }) {
      setAttribute(element, 'data-label', label);
      // Without a tone the class would end in a blank, which trim removes.
      setClassName(element, `tl-num ${toneClass(cell)}`.trim());
      // Only a filling cell passes an end time. The others pass null and give their own text for
      // that case.
      drawTimer(value, cell.kind === 'filling' ? cell.finishAtMs : null, { otherwise: cellText(cell) });
      value.classList.toggle('is-stale', stale && cell.kind === 'value');
      showText(note, cell.kind === 'value' ? noteText(cell.note) : null);
      const percent = cell.kind === 'value' ? cell.barPercent : null;
      // The bar is taken out, not emptied, so a cell without a share shows no empty track.
      // Unknown, full and filling cells have none.
      if (percent === null) return bar.remove();
      // Rounded to one decimal place: a third of a store becomes 33.3.
      setWidth(fill, Math.round(percent * 10) / 10);
      // In a row that isn't in the document yet this appends again, which does no harm because the
      // bar is already the last child.
      if (!bar.isConnected) element.append(bar);
    },
  };
}

/**
 * For a filling cell this is only the text to fall back on, as the timer has an end time to show.
 */
function cellText(cell: ResourceCell): string {
  if (cell.kind === 'value') return cell.text;
  return cell.kind === 'full' ? translate('villages.full') : NOT_AVAILABLE;
}

function noteText(note: Extract<ResourceCell, { kind: 'value' }>['note']): string {
  return typeof note === 'string' ? note : translateLine(note);
}

/**
 * A full store is drawn as danger. A filling or value cell brings its own tone, and null leaves it
 * plain.
 */
function toneClass(cell: ResourceCell): string {
  if (cell.kind === 'unknown') return 'is-unavailable';
  const tone = cell.kind === 'full' ? 'danger' : cell.tone;
  return tone ? `is-${tone}` : '';
}
