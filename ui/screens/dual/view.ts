/*
 * Starts the screen and ties its parts together: one state object, the loads and actions that
 * change it, and the page view that shows it. Changes reach the page through `draw`, which builds
 * a fresh model each time. While the screen is hidden, polling is off and workspace changes,
 * renders and ticks are ignored.
 */
import { letGo } from '../../parts/letGo.ts';
import { getDashboardModuleFlags } from '../../parts/moduleFlags.ts';
import { createPoll } from '../../parts/poll.ts';
import type { StartScreen } from '../../shell/page.ts';
import { createDualActions } from './actions.ts';
import { wireDualControls } from './controls.ts';
import { createDualLoads } from './loads.ts';
import { buildDualViewModel } from './model/pageModel.ts';
import { createDualViewUiState } from './model/state.ts';
import { createPageView } from './pageView.ts';
import { startWebAccessCard } from './webAccess/card.ts';

const DUAL_VIEW_POLL_MS = 15_000;

export const startDual: StartScreen = (page) => {
  const { commands, workspace, status, confirm } = page;
  const ui = createDualViewUiState();
  const webAccess = startWebAccessCard(commands, () => ui.busyAction !== null);
  const drawPage = createPageView(ui);
  // `draw` can be passed before its place in the text because function declarations are hoisted.
  // It uses `drawPage` and `webAccess`, so both are set up before this.
  const loads = createDualLoads({ ui, commands, workspace, webAccess, draw });
  const poll = createPoll(DUAL_VIEW_POLL_MS, loads.poll);
  let isShown = false;

  wireDualControls(createDualActions({ ui, commands, loads, status, confirm, draw }));
  workspace.onChange(() => {
    if (isShown) letGo(loads.followWorkspaceChange());
  });

  return {
    render() {
      if (isShown) draw();
    },
    enter() {
      // Entering twice must not start a second full refresh.
      if (isShown) return;
      isShown = true;
      // Drawn before the refresh, so what is already known appears without waiting for the
      // answers.
      draw();
      poll.keepRunning(true);
      letGo(loads.refreshEverything());
    },
    leave() {
      isShown = false;
      poll.keepRunning(false);
      webAccess.close();
    },
    tick(nowMs) {
      if (!isShown) return;
      webAccess.tick(nowMs);
      draw();
    },
  };

  function draw(): void {
    const model = buildDualViewModel(ui);
    const now = status.current();
    // Without a current status `own` is null, and the switches of this device then read as off.
    drawPage(model, {
      operational: workspace.getState()?.operational ?? null,
      own: now && { modules: getDashboardModuleFlags(now), autoDodgeMode: now.autoDodge.mode },
    });
    // Without a ready workspace the card gets null instead of a viewer.
    webAccess.show(model.ready && { role: model.ready.isOwner ? 'OWNER' : 'DUAL', memberRows: model.ready.members });
  }
};
