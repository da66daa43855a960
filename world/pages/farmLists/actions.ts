/*
 * Answers what the farm lists in an open page ask for: starting lists, expanding or collapsing
 * one, and the menu of a row. The handlers change the lists in the world first and read their
 * answer from it afterwards, so the page can be brought up to date without a new load. Starting
 * and changing a target both report on all lists through `listsNow`.
 */
import { type Html, html } from '../../html.ts';
import { canStart, changeTarget, homeOf, startFarmList } from '../../model/farmLists.ts';
import type { FarmTarget } from '../../model/types.ts';
import { data, type Handler, notFound, type PageFamily, page, type Visit } from '../../visit.ts';
import { dialog } from '../frame/dialog.ts';
import { slots, statusOf } from './farmLists.ts';

/**
 * Even a quick answer waits this long, so the rows come after the press and not with it.
 */
const ROWS_COME_AFTER_MS = 300;
const SLOW_MS = 2_000;
const REST_MS = { short: 1_000, long: 4_000 } as const;

/**
 * Gives undefined when no list has the id sent, which the callers have to check.
 */
const listOf = ({ world, form }: Visit) => world.farmLists.find(({ id }) => id === Number(form.get('list')));

/** What every list in the page shows after a press. */
const listsNow = (visit: Visit) =>
  visit.world.farmLists.map((list) => ({
    id: list.id,
    status: statusOf(visit, list),
    canStart: canStart(visit.world, list),
    troops: homeOf(visit.world, list)?.troops ?? {},
  }));

/** Starts one list, with the ticked rows or all, or every list there is. */
const start: Handler = (visit) => {
  const { world, form, states } = visit;
  // A missing `targets` would be read as the number 0. The filter drops zeros and what is not a
  // number, so `12,,x` becomes [12] and nothing ticked an empty array.
  const chosen = (form.get('targets') ?? '').split(',').map(Number).filter(Boolean);
  // An unknown id gives an array with undefined in it: the loop then starts nothing, and does not
  // fall back to all lists.
  const lists = form.has('list') ? [listOf(visit)] : world.farmLists;
  for (const list of lists) if (list) startFarmList(world, list, chosen);
  return data({ lists: listsNow(visit), restMs: REST_MS[states.farmList.rest] });
};

const expand: Handler = (visit) => {
  const list = listOf(visit);
  if (!list) return notFound;
  // Has to be set before `slots` runs, as that looks at `expanded` to decide whether there are
  // rows to send.
  list.expanded = visit.form.get('expanded') === 'true';
  const delayMs = visit.states.farmList.answer === 'slow' ? SLOW_MS : ROWS_COME_AFTER_MS;
  return { ...data({ rows: slots(visit, list)?.markup ?? '' }), delayMs };
};

/** A row's menu: a posted change, or the dialog behind "Edit". */
const target: Handler = (visit) => {
  const { world, method, form, query } = visit;
  // The request for the dialog carries the id in its query, a posted change in its form.
  const id = Number((method === 'POST' ? form : query).get('target'));
  const list = world.farmLists.find(({ targets }) => targets.some((one) => one.id === id));
  const changed = list?.targets.find((one) => one.id === id);
  if (!list || !changed) return notFound;
  if (method !== 'POST') return page(editDialog(changed));
  changeTarget(world, list, changed, form.get('change') ?? '', Number(form.get('count')));
  return data({ lists: listsNow(visit) });
};

const editDialog = ({ id, count }: FarmTarget): Html =>
  dialog(html`<div class="editTarget"><label>Troops <input type="text" name="count" value="${count}" maxlength="5"></label>
  <button type="button" class="saveTarget" data-target="${id}">Save</button></div>`);

export const farmListActions: PageFamily['routes'] = {
  '/farm-lists/start': start,
  '/farm-lists/expand': expand,
  '/farm-lists/target': target,
};
