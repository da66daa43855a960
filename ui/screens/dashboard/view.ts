/*
 * Wires the dashboard to the page: it builds the views once, then turns each status into models
 * and hands them to those views. `render` and `enter` both lead to `draw`, which updates the top
 * bar on every screen and the panels only while the dashboard is shown. Activity has its own path,
 * because it can change without a new status. The one state kept between draws is `held`.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { setClassName, setHidden, setText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { letGo } from '../../parts/letGo.ts';
import { getDashboardModuleFlags } from '../../parts/moduleFlags.ts';
import { whenChanged } from '../../parts/whenChanged.ts';
import type { StartScreen } from '../../shell/page.ts';
import { translateBotState } from '../../shell/statusWords.ts';
import { projectActivityStrip } from './activityStrip.ts';
import { createActivityStripView } from './activityView.ts';
import { projectCards } from './cards/cards.ts';
import { createCardView } from './cards/cardView.ts';
import { createDashboardControls } from './controls.ts';
import { type ExecutionStrip, type HeldPage, holdExecution, projectExecution } from './execution.ts';
import { createExecutionView } from './executionView.ts';
import { createLookAheadView } from './lookAhead/lookAheadView.ts';
import { getDashboardAutomationCount, MODULE_KEYS, MODULES, type Moment } from './modules.ts';
import { getDashboardNext } from './nextAction.ts';
import { getDashboardQueue } from './queuePreview.ts';
import { createQueueView } from './queueView.ts';
import { getDashboardSecurity } from './security.ts';
import { getStartAdvice } from './start.ts';
import { plain, UNKNOWN } from './value.ts';
import { createValuesView } from './valuesView.ts';
import { getDashboardWarnings } from './warnings.ts';

export const startDashboard: StartScreen = (page) => {
  const grid = byId('dashGrid');
  const security = byId('dashSecurity');
  const automationCount = byId('dashAutomationCount');
  const botState = byId('dashRuntimeState');
  const start = byId('dashStart');
  const startAdvice = byId('dashStartAdvice');
  // The module key stays beside its draw function, because the models are looked up by that key
  // later.
  const cards = MODULE_KEYS.map((module) => ({ module, draw: createCardView(MODULES[module].card) }));
  const drawControls = createDashboardControls(page);
  const drawExecution = createExecutionView();
  const drawQueue = createQueueView();
  const drawLookAhead = createLookAheadView();
  const drawStrip = createActivityStripView();
  const drawValues = createValuesView();
  const isShown = () => page.navigation.current() === 'dashboard';
  /** No status tells in which mode he is, and another browser can change it. */
  const followHero = whenChanged<StatusSnapshot['hero']>(() => letGo(page.heroSwitch.load().then(page.status.redraw)));
  // Each draw passes the earlier value to `holdExecution` and keeps what comes back, so this has
  // to outlive a single draw.
  let held: HeldPage | null = null;

  page.activity.onChange(drawActivity);

  // Entering draws the current status again, since the panels were skipped while another screen
  // was shown.
  return { render, enter: () => render(page.status.current()) };

  function render(status: StatusSnapshot | null): void {
    // Runs before the null check, so activity appears even when there is no status yet.
    drawActivity();
    // The markup shows that nothing is known yet.
    const heroMode = page.heroSwitch.overview()?.mode ?? null;
    // The clock is read once for the moment, so the parts drawn from it count from the same
    // instant.
    if (status) draw({ status, loaded: page.loaded, heroMode, nowMs: Date.now() });
  }

  function draw(moment: Moment): void {
    const { status, nowMs } = moment;
    const next = getDashboardNext(moment);
    // Stays above the check for the shown screen, so that the held execution keeps up with the
    // status while the dashboard is hidden.
    held = holdExecution(held, status.execution, nowMs);
    const nextValue = next ? plain(next.text) : UNKNOWN;
    // The top bar stands over every screen.
    drawValues({ topNextTask: nextValue });
    if (!isShown()) return;

    // Below the check, so a hidden dashboard does not load the hero's mode. Once loaded, the
    // status is redrawn and `render` picks the mode up.
    followHero(status.hero);
    // Strip and cards get the same `work`, so both point at the same module.
    const work = projectExecution(status, held, next, nowMs);
    drawAutomation(moment, work);
    drawControls(status);
    drawExecution(work);
    drawStart(status);
    setText(botState, translateBotState(status.bot));
    setClassName(botState, `badge badge-${status.bot.state}`);
    drawValues({ dashRuntimeNext: nextValue, dashRuntimeWarnings: getDashboardWarnings(status) });
    drawQueue(getDashboardQueue(status, page.village.id()));
    drawSecurity(status);
    drawLookAhead(moment);
  }

  // The total is the number of modules; the count becomes "not available" when the flags can't
  // settle it.
  function drawAutomation(moment: Moment, work: ExecutionStrip): void {
    const count = getDashboardAutomationCount(getDashboardModuleFlags(moment.status)) ?? NOT_AVAILABLE;
    setText(automationCount, translate('dashboard.automation.onCount', { count, total: MODULE_KEYS.length }));
    const models = projectCards(moment);
    // The other cards are handed null, so a card that was executing before is told that it no
    // longer is.
    for (const { module, draw } of cards) draw(models[module], module === work.module ? work : null);
    grid.classList.toggle('has-executing', work.module !== null);
  }

  function drawStart({ bot }: StatusSnapshot): void {
    const advice = getStartAdvice(bot, page.loaded.isPractice);
    setHidden(start, advice === null);
    setText(startAdvice, advice ?? '');
  }

  function drawSecurity(status: StatusSnapshot): void {
    const { isAlert, facts } = getDashboardSecurity(status);
    security.classList.toggle('is-alert', isAlert);
    drawValues(facts);
    // Each fact needs two elements, for example `dashSecFailed` for the text and
    // `dashSecFailedDot` for the mark. `setClassName` gets the complete class text, so the base
    // class is repeated with it.
    for (const [id, { dot }] of Object.entries(facts)) setClassName(byId(`${id}Dot`), `tl-dot tl-dash-dot--${dot}`);
  }

  function drawActivity(): void {
    // Without a status the strip is still drawn, with no villages to take names from.
    const villages = page.status.current()?.villages ?? [];
    drawStrip(projectActivityStrip(page.activity.current(), villages, Date.now()));
  }
};
