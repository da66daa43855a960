/*
 * Starts the control page as soon as the module is loaded. It takes the command object from the
 * global scope, builds the status feed and the shared helpers on it, and collects them in one page
 * object that the banners, header, sidebar and screens receive. Only after these have been started
 * does it start the activity view and the workspace, ask for the first status and begin to poll.
 */
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { createConfirmDialog } from './parts/confirmDialog.ts';
import { createHeroSwitch } from './parts/heroSwitch.ts';
import { letGo } from './parts/letGo.ts';
import { createMarketSwitch } from './parts/marketSwitch.ts';
import { createActivityView } from './shell/activityView.ts';
import { startInspectionBanner } from './shell/banners/inspection.ts';
import { startPageCoverBanner } from './shell/banners/pageCover.ts';
import { startStoppageBanner } from './shell/banners/stoppage.ts';
import { createControl } from './shell/control.ts';
import { startStatStrips } from './shell/header/statStrips.ts';
import { startVillageSelector } from './shell/header/villageSelector.ts';
import { startWorkspaceContext } from './shell/header/workspaceContext.ts';
import { createNavigation } from './shell/navigation.ts';
import type { Page } from './shell/page.ts';
import { startScreens } from './shell/screens.ts';
import { createSelectedVillage } from './shell/selectedVillage.ts';
import { startSessionSetup } from './shell/sessionSetup/overlay.ts';
import { createSettingsImport } from './shell/settingsImport.ts';
import { createSharedWorkspace } from './shell/sharedWorkspace.ts';
import { startDebugCursor } from './shell/sidebar/debugCursor.ts';
import { startLanguageSelect } from './shell/sidebar/languageSelect.ts';
import { startLifecycle } from './shell/sidebar/lifecycle.ts';
import { startReleaseLine } from './shell/sidebar/releaseIdentity.ts';
import { startUpdateRow } from './shell/sidebar/updateRow.ts';
import { createStatusFeed } from './shell/statusFeed.ts';
import { startTopBar } from './shell/topBar.ts';
import { startVoiceAlerts } from './shell/voice/voiceAlerts.ts';

/**
 * The type includes undefined because nothing in this module sets the value; the check below has
 * to rule that out before the page can start.
 */
declare global {
  /** Put into the page by whoever opens it, before any of its scripts runs. */
  var vurizozEzi: CommandObject | undefined;
}

const POLL_EVERY_MS = 1000;

// Without commands no part of the page could be built, so loading stops here with a clear message.
// The check also narrows the type for the call that follows.
if (!globalThis.vurizozEzi) throw new Error('The control page was opened without its command object.');
startPage(globalThis.vurizozEzi);

function startPage(commands: CommandObject): void {
  // Has to come first: the control, the selected village, both switches and the workspace are all
  // built on this same feed.
  const status = createStatusFeed(commands);
  // Kept in a variable as well as spread into the page, because the two switches need its
  // runCommand and showError while the page object is still being built.
  const control = createControl(commands, status);
  const confirm = createConfirmDialog();
  // Every part gets this same object, so a value put into `loaded` by one is seen by the others;
  // null there means that nothing has been loaded yet. The position of the control spread matters:
  // its members would replace fields of the same name above it and give way to those below it.
  const page: Page = {
    commands,
    status,
    activity: createActivityView(commands),
    navigation: createNavigation(),
    village: createSelectedVillage(commands, status),
    ...control,
    confirm,
    heroSwitch: createHeroSwitch({ commands, status, runCommand: control.runCommand }),
    marketSwitch: createMarketSwitch({ commands, status, confirm, showError: control.showError }),
    workspace: createSharedWorkspace(commands, status),
    settingsImport: createSettingsImport(),
    loaded: {
      farmSettings: null,
      longBreakSettings: null,
      accountOverview: null,
      attackProtectionSettings: null,
      isPractice: null,
    },
  };

  startInspectionBanner(page);
  startPageCoverBanner(page);
  startStoppageBanner(page);
  startLifecycle(page);
  startTopBar(page);
  startVillageSelector(page);
  startStatStrips(page);
  startWorkspaceContext(page);
  startReleaseLine(page);
  startDebugCursor(page);
  startUpdateRow(page);
  startVoiceAlerts(page);
  startSessionSetup(page);
  startScreens(page);

  page.activity.start();
  page.workspace.start();
  startLanguageSelect(page);
  // Asked for before the first refresh has been answered, so this drawing can't rely on a fetched
  // status.
  status.redraw();
  // The interval fires for the first time only after a full second, so without this call the first
  // status would be requested that much later.
  letGo(status.refresh());
  // The timer doesn't wait for the previous refresh: one that takes 2.5 seconds sees two more
  // calls made meanwhile. The timer's id is not kept, so polling lasts as long as the page.
  window.setInterval(() => letGo(status.refresh()), POLL_EVERY_MS);
}
