/*
 * Builds the browser, the page guards, the session, the navigation and the worker loop, and ties
 * them to each other. The order matters: the browser comes first, the page-cover guard is
 * installed next, and navigation needs a finished session and lost-page recovery. Session and
 * recovery need each other, which is solved by functions that look up `session` only when called.
 * A runtime supplied by the platform takes the place of the desktop browser.
 */
import type { BrowserRuntime } from '../application/browser/browserRuntime.ts';
import { createBrowserRuntime, type DesktopBrowserRuntime } from '../application/browser/createBrowserRuntime.ts';
import { adoptPlatformBrowserRuntime } from '../application/browser/platformBrowserRuntime.ts';
import { createExecutorStart } from '../application/executorControl.ts';
import { createGameView } from '../application/gameView.ts';
import { getLaunch, getProfilesFolder } from '../application/launch.ts';
import { createPlatformGameplay } from '../application/platformGameplay.ts';
import { createWorkerLoop } from '../core/workerLoop.ts';
import { createNavigation } from '../modules/navigation/navigation.ts';
import { getNavigationTracker } from '../modules/navigation/navigationTracker.ts';
import { clickWithProvenEffect } from '../modules/navigation/provenClick.ts';
import { recoverFromBlockingDialogOverlay } from '../modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../modules/pageSafety/gameDialogs.ts';
import {
  installPageCoverGuard,
  isPageCoverBlocking,
  refusePageCovered,
  reportPageCoverSuspect,
  shouldWorkerPauseForPageCover,
} from '../modules/pageSafety/installedGuard.ts';
import { createLostPageRecovery } from '../modules/pageSafety/lostPage.ts';
import type { OwnerMessenger } from '../modules/pageSafety/ownerAlert.ts';
import { createPageCoverGuard } from '../modules/pageSafety/pageCoverGuard.ts';
import { createBrowserProxyService } from '../modules/proxy/browserProxyService.ts';
import { createExitCheck } from '../modules/proxy/exitCheck.ts';
import { createProxySettingsStore } from '../modules/proxy/proxySettingsStore.ts';
import { createGameSession } from '../modules/session/gameSession.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import type { VillageSwitchObserver } from '../modules/villages/villageSwitchObserver.ts';
import { isDeaf } from '../utils/hand/deafPage.ts';
import type { Foundation } from './foundation.ts';
import type { Hub } from './hub.ts';
import type { Workspace } from './workspace.ts';

export type Game = ReturnType<typeof composeGame>;

export type GameSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  hub: Hub;
  /**
   * These three are taken as plain functions because the modules behind them may need a finished
   * `Game` themselves. The defence, for one, takes a `Game` and returns `requestAttackScan` and
   * `sendOwnerMessage`.
   */
  requestAttackScan: () => boolean;
  sendOwnerMessage: OwnerMessenger;
  observeAfterSwitch: VillageSwitchObserver['observeAfterSwitch'];
};

/** The game as the bot reaches it: the browser, what keeps hands off its page, the session, the ways through its pages. */
export function composeGame(surroundings: GameSurroundings) {
  const { foundation, workspace, hub, observeAfterSwitch, requestAttackScan, sendOwnerMessage } = surroundings;
  const { config, longBreaks, selectedWorldStore, switches, host, runtimeState, appSettings } = foundation;
  const { browserPath, headless, prepareContext, findWindowPlace, wordFrontPage } = getLaunch();

  // The proxy comes before the browser, since `decideLaunch` is consulted for launching it. The
  // lookup address is read from `config` at each check.
  const browserProxy = createBrowserProxyService({
    settings: createProxySettingsStore(SETTINGS_ROOT.resolveActiveRoot, host.safeStorage),
    checkExit: createExitCheck({ lookupUrl: () => config.ipLookupUrl }),
  });
  const gameView = createGameView({
    runtimeState,
    // `session` is declared further down. This works because the function runs later; calling it
    // before that line has been reached would throw a ReferenceError, so the view must not ask
    // while it is being built.
    isWorldAskedFor: () => session.getSessionSetupState().state === 'world-selection-required',
  });
  const platformRuntime = adoptPlatformBrowserRuntime();
  // The platform's runtime wins if there is one, and the desktop browser is then not created at
  // all. The type marks the desktop extras as optional, so code using them has to allow for their
  // absence.
  const browser: BrowserRuntime & Partial<DesktopBrowserRuntime> =
    platformRuntime ??
    createBrowserRuntime({
      executablePath: browserPath,
      headless,
      prepareContext,
      findWindowPlace,
      profilesFolder: getProfilesFolder,
      decideProxy: browserProxy.decideLaunch,
      trackNavigation: getNavigationTracker,
      // Lets the browser tell a start in progress from a run, with the state read at each call.
      isStarting: () => runtimeState.getLifecycleState() === 'starting',
      frontTab: wordFrontPage && {
        // Reads the language anew each time, so the front page can change its wording while the
        // program runs.
        getContent: () => wordFrontPage(appSettings.effective().language),
        getView: gameView.get,
        // The page depends on two sources, the game view and the language in the app settings. The
        // listener is registered with both; with the first alone, a saved language would show only
        // at the next change of view.
        onChange(listener) {
          gameView.onChange(listener);
          appSettings.onSaved(listener);
        },
      },
    });
  // Is told whether a platform runtime was adopted, and asks the workspace's executor for leave to
  // start.
  const platformGameplay = createPlatformGameplay({
    isPlatformRuntime: platformRuntime !== null,
    authorizeStart: createExecutorStart(workspace.executor),
  });

  const pageCoverGuard = createPageCoverGuard({
    getPage: browser.getTravianPage,
    requestAttackScan,
    sendMessage: sendOwnerMessage,
  });
  // The cover functions imported along with this one are handed on below without a guard as
  // argument. The guard is therefore installed before the session, the navigation and the worker
  // loop that use them.
  installPageCoverGuard(pageCoverGuard);
  const lostPage = createLostPageRecovery({
    sendMessage: sendOwnerMessage,
    // Closes the circle between the two: recovery re-enters the game through the session, and the
    // session below takes `leaveErrorPage` and `noteSession` from the recovery. Passing
    // `session.reenterGame` directly would fail here, as `session` has no value yet.
    reenterGame: (page) => session.reenterGame(page),
    isDeaf,
    isDetectingAttacks: switches.MODULE_EXECUTION_GATES.attackDetection,
  });

  // Must follow the recovery, whose methods are read right here and not through a function.
  // `enterLoginField` is present only with a platform runtime and is undefined otherwise.
  const session = createGameSession({
    config,
    selectedWorldStore,
    getWorkspaceBinding: workspace.getWorkspaceBinding,
    pageCover: { refusePageCovered },
    leaveErrorPage: lostPage.leaveErrorPage,
    noteSession: lostPage.noteSession,
    navigation: { clickWithProvenEffect },
    enterLoginField: platformRuntime?.enterLoginField,
  });
  // Takes the finished session and recovery, so it stays below both.
  const navigation = createNavigation({
    config,
    session,
    lostPage,
    dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
    pageCover: { isPageCoverBlocking, reportPageCoverSuspect },
    observeAfterSwitch,
  });
  // One loop function for autonomous workers. Breaks, page-cover pauses and health records are
  // settled here once, so a module such as the farm adds only its own cycle, interval and gate.
  const runAutonomousWorker = createWorkerLoop({
    config,
    longBreaks,
    shouldWorkerPauseForPageCover,
    healthRecorder: hub.healthRecorder,
  });

  return {
    browser,
    // Gives false both when the runtime has no `coverGame` and when the call yields nothing, so
    // callers get a plain answer on any runtime. A rejection is not caught and reaches the caller.
    coverGame: async () => (await browser.coverGame?.()) ?? false,
    browserProxy,
    platformGameplay,
    pageCoverGuard,
    lostPage,
    session,
    navigation,
    runAutonomousWorker,
  };
}
