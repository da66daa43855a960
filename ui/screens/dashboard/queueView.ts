/*
 * Draws a `QueuePreview` into the dashboard's queue panel. The elements are looked up once, when
 * the view is created, so the markup must exist by then; the returned function only rewrites their
 * content and hands the tasks to the row list.
 */
import { translate } from '../../i18n/translate.ts';
import { setText, setTitle, showText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { QueuedTask, QueuePreview } from './queuePreview.ts';

export function createQueueView(): (preview: QueuePreview) => void {
  const total = byId('dashQueueCount');
  const account = byId('dashQueueAccount');
  const village = byId('dashQueueVillage');
  const held = byId('dashQueueHeld');
  const empty = byId('dashQueueEmpty');
  const drawRows = createRows<QueuedTask>(byId('dashQueueList'), { keyOf: ({ id }) => id, createRow });

  return ({ count, villageCount, heldCount, items, emptyText }) => {
    // Only null becomes the "not available" mark; a count of 0 is shown as 0.
    setText(total, String(count ?? NOT_AVAILABLE));
    setText(account, translate('dashboard.queue.account', { value: count ?? NOT_AVAILABLE }));
    setText(village, translate('dashboard.queue.village', { value: villageCount ?? NOT_AVAILABLE }));
    setText(held, translate('dashboard.queue.held', { value: heldCount ?? NOT_AVAILABLE }));
    drawRows(items);
    // The text and the list exclude each other: one listed task is enough to pass null here.
    showText(empty, items.length > 0 ? null : emptyText);
  };
}

/**
 * Builds the empty elements only; the task's words come in with `draw`, so a row can be drawn
 * again when its status changes.
 */
function createRow(): Row<QueuedTask> {
  const village = make('span', 'tl-dash-queue-group');
  const task = make('span', 'tl-dash-queue-task');
  const status = make('span', 'tl-dash-queue-status');
  return {
    element: make('li', 'tl-dash-queue-row', village, task, status),
    draw(item) {
      setText(village, item.group);
      setTitle(village, item.group);
      setText(task, item.task);
      setTitle(task, item.task);
      setText(status, item.status);
    },
  };
}
