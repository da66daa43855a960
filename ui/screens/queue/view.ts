/*
 * Draws the queue page and wires its buttons, tabs and order switch to the actions. Each draw
 * starts from a moment, a snapshot of build status, village and time, which the models turn into
 * texts for the elements. A full render covers the whole page, while a tick repeats only the parts
 * that count down. Little state is held here: the timing tracker, the gold availability and what
 * the parts keep for themselves; the rest is read anew from the page.
 */
import type { BuildGoldAvailability } from '../../../src/modules/economy/finishing/goldDecision.ts';
import { translate } from '../../i18n/translate.ts';
import { waitsForStart } from '../../parts/botState.ts';
import { loadBuildGoldSettings } from '../../parts/build/goldAnswer.ts';
import { getBuildGoldVillageStatusDescriptor } from '../../parts/build/goldStatus.ts';
import { resolveBuildPageVillageId } from '../../parts/build/pageVillage.ts';
import { createConstructionTimingTracker } from '../../parts/constructionTiming.ts';
import { setDisabled, setHidden, setText, setTone, showText } from '../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createTabs } from '../../parts/tabs.ts';
import { dashboardVillageName } from '../../parts/villageName.ts';
import { whenChanged } from '../../parts/whenChanged.ts';
import { shellKnownVillages } from '../../shell/header/villageOptions.ts';
import type { Page, Screen } from '../../shell/page.ts';
import { createQueueActions } from './actions.ts';
import { createQueueCards } from './cardsView.ts';
import { createCosts } from './costsView.ts';
import { createQueueTaskDetail } from './detailView.ts';
import { createGameQueueRows, createHistoryRows, createOverviewRows } from './listsView.ts';
import { getBotTaskQueueStateDescriptor, getHistoryRows, getQueueTotalsDescriptor } from './model/botQueue.ts';
import type { QueueMoment } from './model/countdowns.ts';
import { getActualQueueRowDescriptors, getActualQueueStateDescriptor } from './model/gameQueue.ts';
import { getQueueOrderModeDescriptor } from './model/orderMode.ts';
import { getQueueVillageOverviewRows } from './model/overview.ts';
import { getQueueSummaryDescriptor } from './model/summary.ts';
import type { StateLine } from './model/words.ts';

export function startQueue(page: Page): Screen {
  const tracker = createConstructionTimingTracker();
  const isInspecting = () => page.status.current()?.inspection.active === true;
  const villageId = () => resolveBuildPageVillageId(page.status.current()?.build, page.village.id());
  // renderQueuePage and getMoment are function declarations and so are hoisted, which lets them be
  // handed over here before the parts they draw exist.
  const actions = createQueueActions(page, { villageId, redraw: renderQueuePage });
  // Evaluated at each draw, so a pending action or an inspection locks the controls on the next
  // one without being stored.
  const isLocked = () => actions.isPending() || isInspecting();
  const detail = createQueueTaskDetail({ getMoment, describeVillage, isInspecting, forceDelete: actions.forceDelete });
  const tabs = createTabs<'active' | 'history'>({
    buttons: { active: 'queueTabActive', history: 'queueTabHistory' },
    first: 'active',
    onSelect: renderQueuePage,
  });
  const drawOverview = whenChanged(createOverviewRows(byId('queueOverviewRows'), page.village.pick));
  const drawGameQueue = createGameQueueRows(byId('queueActualRows'));
  const drawHistory = createHistoryRows(byId('queueBotRows'), detail.openTask);
  const drawCards = createQueueCards(byId('queueGroupCards'), { ...actions, openStep: detail.openStep });
  const drawRequired = createCosts(byId('queueSummaryResources'));
  const clearButton = buttonById('queueClearButton');
  const orderToggle = inputById('queueOrderModeToggle');
  // Stays null until the first load ends, and goes back to null if an answer carries no
  // availability.
  let availability: BuildGoldAvailability | null = null;

  clearButton.addEventListener('click', actions.clear);
  // The browser has already flipped the box by now, so its state is the wanted mode; the next
  // render sets it again from the status and the request.
  orderToggle.addEventListener('change', () => actions.setOrderMode(orderToggle.checked ? 'flexible' : 'strict'));

  return {
    render: renderQueuePage,
    // The page is drawn at once with what is known, and once more when the gold settings arrive,
    // so a slow answer doesn't hold it up.
    enter() {
      renderQueuePage();
      letGo(loadAvailability());
    },
    // Leaves out the overview, state lines and totals, which wait for a full render.
    tick() {
      const moment = getMoment();
      if (moment) drawCountdowns(moment);
    },
  };

  /** Null while there is nothing to draw, or nobody to see it. */
  function getMoment(): QueueMoment | null {
    const build = page.navigation.current() === 'queue' && page.status.current()?.build;
    // A missing village becomes an empty id, which the code below tests as false to hide or
    // disable what needs a village. The tracker is the same one in every moment, so timing it has
    // noted lasts across draws.
    return build ? { build, villageId: villageId() ?? '', nowMs: Date.now(), tracker } : null;
  }

  function describeVillage(): string {
    const id = villageId() ?? '';
    const name = dashboardVillageName(page.status.current()?.villages ?? [], id);
    // A village whose name is just its id isn't shown as the id twice.
    return name === id ? id : `${name} (${id})`;
  }

  async function loadAvailability(): Promise<void> {
    availability = (await loadBuildGoldSettings(page.commands)).availability ?? null;
    // The owner may have left the page during the wait; the render then finds no moment and draws
    // nothing, but the availability is kept for the next visit.
    renderQueuePage();
  }

  function renderQueuePage(): void {
    const moment = getMoment();
    if (!moment) return;
    const { build, villageId: id, nowMs } = moment;
    const isActiveTab = tabs.current() === 'active';
    const villages = shellKnownVillages(page.status.current());
    const overview = getQueueVillageOverviewRows(build, villages, { selectedVillageId: id, nowMs });
    drawOverview(overview.rows);
    setHidden(byId('queueOverviewTable'), overview.rows.length === 0);
    const bot = page.status.current()?.bot;
    // The start hint shows only while the bot waits for its start and no village is known yet.
    setHidden(byId('queueStartHint'), !bot || !waitsForStart(bot) || villages.length > 0);
    showText(byId('queueOverviewEmpty'), overview.message);
    const context = translate(id ? 'queue.pageVillageContext' : 'queue.pageNoVillageSelected', {
      village: describeVillage(),
    });
    setText(byId('queuePageVillageContext'), context);

    const gold = getBuildGoldVillageStatusDescriptor(build, id);
    drawState('queueActualState', getActualQueueStateDescriptor(build.actualQueueByVillageId[id]));
    drawState('queueBotState', getBotTaskQueueStateDescriptor(build.botTaskQueue, id));
    drawState('queueGoldStatus', { label: gold.text, tone: gold.tone });
    setHidden(clearButton, !isActiveTab);
    setDisabled(clearButton, !id || isLocked());
    // On the history tab the last action's message is blanked, not lost: it is asked for again at
    // the next render.
    setText(byId('queueManageResult'), isActiveTab ? actions.message() : '');
    setHidden(byId('queueSummaryCard'), !isActiveTab);
    renderQueueOrderMode(moment);
    // The history is drawn only while its tab is open, so choosing the tab has to trigger a full
    // render, as onSelect does.
    if (!isActiveTab) drawHistory(getHistoryRows(build.botTaskQueue, id));
    drawCountdowns(moment);
    drawTotals(moment);
  }

  function drawCountdowns(moment: QueueMoment): void {
    // The game queue and the open task detail belong to both tabs, so they must come before the
    // check that returns on the history tab.
    drawGameQueue(getActualQueueRowDescriptors(moment.build.actualQueueByVillageId[moment.villageId], moment.nowMs));
    detail.tick(moment);
    if (tabs.current() !== 'active') return;
    // The lock is worked out anew here, so cards follow a finished action or inspection within a
    // tick, while the clear button and order switch wait for a full render.
    drawCards(moment, { availability, isLocked: isLocked() });
    const summary = getQueueSummaryDescriptor(moment);
    drawTexts({
      queueSummaryActiveBuild: summary.activeBuildCount,
      queueSummaryQueued: summary.queuedCount,
      queueSummaryFutureSteps: summary.futureStepsCount,
      queueSummaryBlocked: summary.blockedCount,
      queueSummaryUncertain: summary.uncertainCount,
      queueSummaryHeld: summary.heldCount,
      queueSummaryCurrentBuild: summary.currentBuildLabel,
      queueSummaryEstimatedTotal: summary.estimatedTotalLabel,
    });
    drawRequired(summary.resourcesStillRequiredLines);
  }

  function renderQueueOrderMode({ build, villageId: id }: QueueMoment): void {
    // The requested mode is passed along so that a redraw shows the owner's choice, not the stored
    // mode, as long as the actions report a request for this village.
    const order = getQueueOrderModeDescriptor(build, id, { isLocked: isLocked(), requested: actions.requestedOrder() });
    setHidden(byId('queueOrderMode'), !id);
    orderToggle.checked = order.checked;
    // In the browser this flag is separate from checked and only changes the look, so both are set
    // each time; an unknown order is then not mistaken for strict.
    orderToggle.indeterminate = order.indeterminate;
    setDisabled(orderToggle, order.disabled);
    setText(byId('queueOrderModeState'), order.stateLabel);
    byId('queueOrderModeState').classList.toggle('is-on', order.checked);
    showText(byId('queueOrderModeError'), order.errorMessage);
  }
}

function drawTotals({ build, villageId }: QueueMoment): void {
  const totals = getQueueTotalsDescriptor(build.actualQueueByVillageId[villageId], build.botTaskQueue, villageId);
  drawTexts({
    queueTotalsActualActive: totals.activeCount,
    queueTotalsBotTasks: totals.botTaskCount,
    queueTotalsBotHistory: totals.botHistoryCount,
    queueTotalsBotHeld: totals.botHeldCount,
  });
  // The warning goes through showText rather than drawTexts, since unlike the counts it may have
  // nothing to say.
  showText(byId('queueTotalsInvalidWarning'), totals.invalidWarningLabel);
}

function drawState(id: string, { label, tone }: StateLine): void {
  setText(byId(id), label);
  setTone(byId(id), tone);
}

/**
 * The keys are element ids, so a renamed element in the page must be renamed in the callers'
 * objects too.
 */
function drawTexts(textsById: Record<string, string>): void {
  for (const [id, text] of Object.entries(textsById)) setText(byId(id), text);
}
