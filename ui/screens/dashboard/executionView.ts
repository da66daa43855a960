/*
 * Builds the elements of the execution strip once and returns a function that fills them from each
 * new strip. All decisions about wording and state were made before; here a null text only empties
 * or hides its element. The queue of waiters is the one part with a changing number of elements
 * and is left to a row helper.
 */
import { translate } from '../../i18n/translate.ts';
import { setClassName, setHidden, setText, showText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';
import type { ExecutionStrip } from './execution.ts';

export function createExecutionView(): (strip: ExecutionStrip) => void {
  const container = byId('dashExecution');
  const label = make('span', 'tl-label');
  const elapsed = make('span', 'tl-dash-exec-elapsed');
  const worker = make('span');
  const title = make('div', 'tl-dash-exec-title', make('span', 'tl-dash-exec-pulse'), worker);
  const action = make('div', 'tl-dash-exec-action is-indeterminate');
  const step = make('div', 'tl-dash-exec-step');
  const hint = make('div', 'tl-dash-exec-hint');
  const waitersLabel = make('span', 'tl-label');
  const waitersList = make('span', 'tl-dash-exec-queue');
  const waiters = make('div', 'tl-dash-exec-waiters', waitersLabel, waitersList);
  // Prepending leaves any markup already in the container in place, after the strip.
  container.prepend(make('div', 'tl-dash-exec-head', label, elapsed), title, action, step, hint, waiters);

  const drawWaiters = createRows<Waiter>(waitersList, {
    // Waiters carry no id, and two may have the same text, so the place in the queue serves as
    // key. A row therefore belongs to a place and not to a waiter, which is why draw sets both
    // text and badge.
    keyOf: ({ place }) => String(place),
    createRow() {
      const element = make('span');
      return {
        element,
        draw({ text, badge }) {
          setText(element, text);
          setClassName(element, `tl-badge ${badge}`);
        },
      };
    },
  });

  return (strip) => {
    setClassName(container, `tl-dash-exec is-${strip.state}${strip.isReleased ? ' is-released' : ''}`);
    setText(label, strip.label);
    setText(elapsed, strip.elapsed ?? '');
    setText(worker, strip.title ?? '');
    setHidden(title, strip.title === null);
    showText(action, strip.action);
    showText(step, strip.step);
    showText(hint, strip.hint);
    setText(waitersLabel, translate('execution.waiters'));
    // The label sits in the same element as the list, so an empty queue hides both.
    setHidden(waiters, strip.waiters.length === 0);
    drawWaiters(strip.waiters.map((waiter, place) => ({ ...waiter, place })));
  };
}

/**
 * The strip's waiters have no place of their own; it is added from the array index at each draw.
 */
type Waiter = ExecutionStrip['waiters'][number] & { place: number };
