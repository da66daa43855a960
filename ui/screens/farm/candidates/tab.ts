/*
 * Ties the candidates tab together: it owns the state, loads the finder's answer and draws the
 * filters, result lines, table and scout card from it. User actions, loads and scouting changes
 * alter the state first and then call the one draw function, which builds a new model each time.
 * Being shown starts a load and the polls; a filter change loads after a short delay. Loads are
 * numbered, so that only the latest may change the result.
 */
import { getLanguage, translate } from '../../../i18n/translate.ts';
import { buttonById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createPoll } from '../../../parts/poll.ts';
import type { Page } from '../../../shell/page.ts';
import { startFilterCard } from './filterCard.ts';
import { buildFarmCandidatesFilters, createFarmCandidatesForm, MEASURE_NEAREST } from './filterForm.ts';
import {
  buildFarmCandidatesModel,
  type CandidatesState,
  describeFarmCandidatesOpenFailure,
  PAGE_SIZE,
} from './model.ts';
import { createResultLines } from './results.ts';
import type { VillageRow } from './rowModel.ts';
import { startScoutCard } from './scoutCard.ts';
import { createScouting } from './scouting.ts';
import { createCandidatesTable } from './table.ts';

export type CandidatesTab = {
  /** It loads and asks only while it is looked at. */
  setVisible(isVisible: boolean): void;
  /** Nothing of it comes with the status, but a new language does. */
  followLanguage(): void;
};

const DEBOUNCE_MS = 350;
const REFRESH_MS = 60_000;
const SCOUT_STATUS_POLL_MS = 3_000;

export function startCandidatesTab(page: Page): CandidatesTab {
  const { commands } = page;
  // The one object that all functions here change in place; the filter card is handed its form, so
  // the form must not be replaced.
  const state: CandidatesState = {
    result: null,
    form: createFarmCandidatesForm(),
    loading: false,
    loadFailed: false,
    expanded: new Set(),
    visibleCount: PAGE_SIZE,
  };
  const scouting = createScouting(page, draw);
  const scoutCard = startScoutCard(page, scouting);
  const drawFilters = startFilterCard(state.form, scheduleLoad);
  const drawResultLines = createResultLines();
  const drawTable = createCandidatesTable({ toggle, open, copy }, scouting);
  const polls = [
    createPoll(REFRESH_MS, () => state.loading || load()),
    createPoll(SCOUT_STATUS_POLL_MS, scouting.refresh),
  ];
  // A function and not a text, so that the message is translated anew on each draw and follows the
  // language.
  let describeAction = () => '';
  let drawnLanguage = getLanguage();
  let latestLoad = 0;
  let debounce: number | undefined;

  buttonById('farmCandidatesShowMore').addEventListener('click', () => {
    state.visibleCount += PAGE_SIZE;
    draw();
  });
  draw();

  return {
    setVisible(isVisible) {
      for (const poll of polls) poll.keepRunning(isVisible);
      if (isVisible) letGo(Promise.all([load(), scouting.refresh(), scoutCard.load()]));
    },
    followLanguage() {
      if (drawnLanguage !== getLanguage()) draw();
    },
  };

  function scheduleLoad(): void {
    // Other filters mean another list, so paging starts over at the first page.
    state.visibleCount = PAGE_SIZE;
    window.clearTimeout(debounce);
    debounce = window.setTimeout(() => letGo(load()), DEBOUNCE_MS);
    draw();
  }

  async function load(): Promise<void> {
    // A load that starts now already uses the current form, so one still waiting from a filter
    // change is dropped.
    window.clearTimeout(debounce);
    latestLoad += 1;
    const number = latestLoad;
    state.loading = true;
    draw();
    const answer = await commands.getFarmInactiveFinder(buildFarmCandidatesFilters(state.form)).catch(() => null);
    // An older answer is ignored entirely, loading flag included: if load 2 starts before load 1
    // answers, the flag is for load 2 to clear.
    if (number !== latestLoad) return;
    state.loading = false;
    // A host that refuses answers a code, and no view.
    state.loadFailed = !answer?.view;
    if (answer?.view) {
      state.result = answer;
      // Keeps what "show more" has opened across a refresh, but cuts it to the number of rows
      // there are, and never below one page.
      state.visibleCount = Math.max(PAGE_SIZE, Math.min(state.visibleCount, answer.view.rows.length));
    }
    draw();
  }

  function toggle(uid: number): void {
    // Set.delete answers whether the player was in the set, so one call both closes an open one
    // and reports a closed one.
    if (!state.expanded.delete(uid)) state.expanded.add(uid);
    draw();
  }

  async function open({ x, y }: VillageRow): Promise<void> {
    const answer = await commands.openFarmInactiveTile(x, y).catch(() => null);
    describeAction = () =>
      answer?.ok ? '' : describeFarmCandidatesOpenFailure(answer?.code ?? 'farm-inactive-open-failed');
    draw();
  }

  async function copy({ coordinatesText: coordinates }: VillageRow): Promise<void> {
    try {
      await navigator.clipboard.writeText(coordinates);
      describeAction = () => translate('farm.candidates.action.copied', { coordinates });
    } catch {
      describeAction = () => translate('farm.candidates.action.copyFailed', { coordinates });
    }
    draw();
  }

  function draw(): void {
    const model = buildFarmCandidatesModel(state);
    // Has to come before anything is drawn. scheduleLoad draws again by itself, hence the return;
    // this relies on MEASURE_NEAREST being among the options, or the two would call each other
    // without end.
    if (!model.measureOptions.some(({ value }) => value === state.form.measure)) {
      // That village is no longer the owner's.
      state.form.measure = MEASURE_NEAREST;
      scheduleLoad();
      return;
    }
    // Noted on every full draw, so followLanguage redraws only when the language has changed
    // since.
    drawnLanguage = getLanguage();
    drawFilters(model);
    drawResultLines(model, describeAction());
    drawTable(model);
    scoutCard.draw();
  }
}
