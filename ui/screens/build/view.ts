/*
 * Assembles the build page: it makes the frame that the parts share, starts the parts in
 * dependency order and redraws them from one render function. The parts reach the current status,
 * the shown village and each other through the frame, whose members are functions, so they read
 * the present value on each call. A pressed tile opens the slot panel, whose request lands in the
 * direct draft. Entering the page renders everything, while a tick touches just the panel and the
 * game queue lines.
 */
import type { DirectDraftItem } from '../../../src/modules/economy/direct/directBuildRequest.ts';
import { waitsForStart } from '../../parts/botState.ts';
import { resolveBuildPageVillageId } from '../../parts/build/pageVillage.ts';
import { setHidden } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createModuleSwitch } from '../../parts/moduleSwitch.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startDiagnostics } from './diagnostics/view.ts';
import { createDirectBuild } from './direct/directBuild.ts';
import { startGroupRow } from './direct/groupRow.ts';
import { startReviewCard } from './direct/reviewCard.ts';
import type { BuildFrame } from './frame.ts';
import { startGameQueueLines } from './gameQueueLines.ts';
import { startBuildGold } from './gold/view.ts';
import { startChooser } from './panel/chooser.ts';
import { startSlotPanel } from './panel/panel.ts';
import { startSnapshotRefresh } from './refresh.ts';
import { startSlotGrids } from './slots/grids.ts';
import { startSlotMap } from './slots/slotMap.ts';
import { createSlotModel } from './slots/slotModel.ts';
import { startBuildTemplates } from './templates/view.ts';

export const startBuild: StartScreen = (page) => {
  const { commands, status, navigation } = page;
  // Parts receive render while later constants are still unassigned. A part that called it during
  // its own start would hit those constants and throw a ReferenceError, so render does nothing
  // until this turns true.
  let isStarted = false;
  const frame: BuildFrame = {
    page,
    build: () => status.current()?.build ?? null,
    villageId: () => resolveBuildPageVillageId(frame.build(), page.village.id()),
    // Null both when there is no status and when the shown village has no entry in it.
    reconciledState: () => frame.build()?.reconciledStateByVillageId[frame.villageId() ?? ''] ?? null,
    redraw: render,
    // Wrapped in an arrow because slotMap is assigned further down; reading slotMap.open right
    // here would throw.
    openSlotMap: () => slotMap.open(),
    forgetRefreshFailure: () => refresh.forgetFailure(),
  };
  const slotModel = createSlotModel(frame);
  const direct = createDirectBuild({
    commands,
    villageId: frame.villageId,
    redraw: render,
    refreshStatus: status.refresh,
  });
  const chooser = startChooser(frame, addToDraft);
  const panel = startSlotPanel(frame, { slotModel, addToDraft, openChooser: chooser.open });
  const slotMap = startSlotMap(frame);
  const refresh = startSnapshotRefresh(frame);
  const templates = startBuildTemplates(frame);
  const gold = startBuildGold(frame);
  const drawSwitch = createModuleSwitch(page, { id: 'buildPageToggle', name: 'nav.build', command: 'build.toggle' });
  const drawGameQueue = startGameQueueLines(frame);
  const drawGrids = startSlotGrids(frame, {
    slotModel,
    openSlot: panel.open,
    // The panel's slot wins when both hold one; the chooser's counts only while the panel has
    // none.
    selectedSlotId: () => panel.slotId() ?? chooser.slotId(),
  });
  const drawGroupRow = startGroupRow(frame, slotModel, addToDraft);
  const drawReview = startReviewCard(frame, direct, slotModel);
  const drawDiagnostics = startDiagnostics(frame);
  const isShown = () => navigation.current() === 'build';
  const startHint = byId('buildPageStartHint');
  /** Without a reading every tile would be empty. */
  const isWaitingForStart = () => {
    const bot = status.current()?.bot;
    // With no status at all the bot is undefined and the hint stays hidden; it needs a bot that
    // waits for its start and a village without a reading.
    return bot !== undefined && waitsForStart(bot) && frame.reconciledState() === null;
  };
  buttonById('buildPageOpenSlotMap').addEventListener('click', slotMap.open);
  isStarted = true;

  return {
    render,
    enter() {
      gold.enter();
      render();
    },
    tick() {
      panel.follow();
      // The panel follows on each tick even when another screen is shown, but the queue lines are
      // redrawn only in view.
      if (isShown()) drawGameQueue();
    },
  };

  /** What belongs to a village goes with it wherever the owner is; the rest is drawn only while it is looked at. */
  function render(): void {
    if (!isStarted) return;
    // Has to run before the drawing below: the grids ask panel and chooser for the selected slot,
    // and the group row takes the review state of direct. Followed later, they would be drawn from
    // the village before.
    for (const part of [panel, chooser, slotModel, direct]) part.follow();
    templates.render();
    gold.render();
    if (!isShown()) return;
    drawSwitch(frame.build()?.enabled ?? null);
    refresh.render(templates.isBusy());
    drawGameQueue();
    drawReview();
    setHidden(startHint, !isWaitingForStart());
    drawGrids();
    drawGroupRow(direct.state().review.state);
    slotMap.render();
    drawDiagnostics();
  }

  /** The draft may lie far above the tile that was pressed. */
  function addToDraft(request: DirectDraftItem): void {
    // Scrolls once the add has resolved, so the section is already up to date; a rejected add goes
    // to letGo without scrolling.
    letGo(direct.add(request).then(() => byId('buildDirectDraftSection').scrollIntoView({ block: 'nearest' })));
  }
};
