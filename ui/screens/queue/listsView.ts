/*
 * Draws three plain lists of the queue screen: the villages' overview table, the game's own
 * building queue, and the finished tasks. Each function binds a container and returns the row
 * drawer made by createRows, to be called with new rows whenever they change. Elements and
 * listeners are made once per row, while texts, classes and attributes are refreshed by draw.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setText } from '../../parts/draw.ts';
import { make, makeButton } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';
import type { TaskRow } from './model/botQueue.ts';
import type { GameQueueRow } from './model/gameQueue.ts';
import type { OverviewRow } from './model/overview.ts';

/**
 * Ties each column's class ending to the row property with its text and to the key of its heading.
 * The as const keeps the literal types, so that row[text] and translate(heading) are checked by
 * the compiler.
 */
const OVERVIEW_COLUMNS = [
  { name: 'counts', text: 'countsText', heading: 'queue.overview.columnCounts' },
  { name: 'head', text: 'headText', heading: 'queue.overview.columnHead' },
  { name: 'travian', text: 'travianQueueText', heading: 'queue.overview.columnTravianQueue' },
  { name: 'order', text: 'orderModeText', heading: 'queue.overview.columnOrder' },
] as const;

export function createOverviewRows(body: HTMLElement, pick: (villageId: string) => void) {
  return createRows<OverviewRow>(body, {
    keyOf: ({ villageId }) => villageId,
    createRow({ villageId }) {
      const name = makeButton('queue-overview-village tl-cell-name');
      const cells = OVERVIEW_COLUMNS.map((column) => ({
        ...column,
        cell: make('td', `queue-overview-cell--${column.name}`),
      }));
      const element = make('tr', 'queue-overview-row', make('td', '', name), ...cells.map(({ cell }) => cell));
      element.dataset.villageId = villageId;
      // Listens on the whole row; a click on the name button bubbles up to it, so the button needs
      // no listener of its own and pick runs once.
      element.addEventListener('click', () => pick(villageId));
      return {
        element,
        draw(row) {
          element.classList.toggle('is-selected', row.selected);
          setAttribute(name, 'aria-current', row.selected ? 'true' : null);
          setText(name, row.name);
          for (const { cell, text, heading } of cells) {
            setText(cell, row[text]);
            // The heading travels with each cell as an attribute, and is translated at each draw
            // so that it follows a change of language.
            setAttribute(cell, 'data-label', translate(heading));
          }
        },
      };
    },
  });
}

export function createGameQueueRows(list: HTMLElement) {
  return createRows<GameQueueRow>(list, {
    // Game queue rows have no key, so nothing from the item may be fixed at creation; draw sets
    // all three texts.
    createRow() {
      const building = make('span', 'tl-cell-name');
      const time = make('span', 'is-default');
      const detail = make('span', 'tl-note');
      return {
        element: make('li', 'queue-actual-row', building, time, detail),
        draw(row) {
          setText(building, row.buildingLabel);
          setText(time, row.remainingTimeLabel);
          setText(detail, row.detailLabel);
        },
      };
    },
  });
}

export function createHistoryRows(list: HTMLElement, open: (taskId: string) => void) {
  return createRows<TaskRow>(list, {
    keyOf: ({ id }) => id,
    createRow({ id }) {
      const action = make('span', 'is-default');
      const badge = make('span');
      const element = makeButton('queue-bot-row', action, badge);
      // The id is captured once, which is sound because the rows are keyed by it.
      element.addEventListener('click', () => open(id));
      return {
        element,
        draw({ actionSummary, status }) {
          setText(action, actionSummary);
          setText(badge, status.label);
          setClassName(badge, status.className);
        },
      };
    },
  });
}
