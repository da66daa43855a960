/*
 * Fills the look-ahead card, whose elements are looked up once by id, and hands back the function
 * that draws it. The caller runs that function with each new moment; the two filter buttons redraw
 * from the last one. The chosen filter and the last moment live in the closure, so the choice
 * survives new data. Each row comes from createRow, which builds the elements, while the row's own
 * draw fills them.
 */
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, showText } from '../../../parts/draw.ts';
import { buttonById, byId, make } from '../../../parts/elements.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import type { Moment } from '../modules.ts';
import type { Verdict } from './item.ts';
import { type AheadRow, projectLookAhead } from './lookAhead.ts';

const BADGES: Readonly<Record<Verdict, string>> = {
  ok: 'tl-badge--success',
  wait: 'tl-badge--warning',
  blocked: 'tl-badge--danger',
  scheduled: 'tl-badge--neutral',
};

/** Draws what comes next; the owner may look at the problems alone. */
export function createLookAheadView(): (moment: Moment) => void {
  const age = byId('dashLookAheadMeta');
  const empty = byId('dashLookAheadEmpty');
  const all = buttonById('dashLookAheadAll');
  const problems = buttonById('dashLookAheadProblems');
  const drawRows = createRows<AheadRow>(byId('dashLookAheadList'), { keyOf: ({ id }) => id, createRow });
  let problemsOnly = false;
  // Null until the first draw. A click before that only stores the choice, which the first draw
  // then follows.
  let last: Moment | null = null;

  all.addEventListener('click', () => filter(false));
  problems.addEventListener('click', () => filter(true));
  return draw;

  function filter(isWanted: boolean): void {
    problemsOnly = isWanted;
    // The kept moment carries the time at which it was made. With the current time the countdowns
    // and the stated age are right at the click, although the status itself is no newer.
    if (last) draw({ ...last, nowMs: Date.now() });
  }

  function draw(moment: Moment): void {
    last = moment;
    const lookAhead = projectLookAhead(moment, { problemsOnly });
    setText(age, lookAhead.age);
    setAttribute(all, 'aria-pressed', String(!problemsOnly));
    setAttribute(problems, 'aria-pressed', String(problemsOnly));
    // The count covers all problems under either filter, so the label does not change just because
    // the owner switches.
    setText(problems, translate('execution.ahead.problems', { count: lookAhead.problems }));
    drawRows(lookAhead.rows);
    showText(empty, lookAhead.emptyText);
  }
}

/**
 * Builds the elements of a row without any data. Everything that depends on the row is set in
 * draw, so nothing from an earlier state may be left untouched there.
 */
function createRow(): Row<AheadRow> {
  const clock = make('span');
  const inTime = make('span', 'tl-dash-ahead-in');
  const module = make('div', 'tl-dash-ahead-module');
  const task = make('span');
  const village = make('span', 'tl-dash-ahead-village');
  const badge = make('span');
  const why = make('span');
  const eta = make('span', 'tl-dash-ahead-eta');
  const reason = make('span', 'tl-dash-ahead-reason', why, eta);
  const element = make(
    'li',
    '',
    make('div', 'tl-dash-ahead-time', clock, inTime),
    module,
    make('div', 'tl-dash-ahead-task', task, village),
    make('div', 'tl-dash-ahead-verdict', badge, reason),
  );

  return {
    element,
    draw(row) {
      setClassName(element, `tl-dash-ahead-row is-${row.verdict}`);
      setText(clock, row.clock);
      showText(inTime, row.in);
      setText(module, row.module);
      setText(task, row.task);
      showText(village, row.village);
      // The key is built from the verdict, so each Verdict needs its own text under
      // "execution.verdict." as well as a class in BADGES.
      setText(badge, translate(`execution.verdict.${row.verdict}`));
      setClassName(badge, `tl-badge ${BADGES[row.verdict]}`);
      showText(why, row.reason);
      showText(eta, row.eta);
      // The reason and the ready time share this wrapper; it goes away only when both are missing.
      setHidden(reason, !row.reason && !row.eta);
    },
  };
}
