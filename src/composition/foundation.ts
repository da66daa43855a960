/*
 * Creates the long-lived objects that the other modules share, above all one `config` and one
 * `runtimeState`. Launch values go into `config` first, then stored settings are applied to it,
 * and only then are the parts built that read them. Permission to act is made of two questions,
 * inspection mode and the gameplay gate, and is worked out anew at each call. The journal follows
 * the selected world: it opens at composition and again after each saved selection.
 */
import { createGameplayGate, type ExecutorStanding } from '../application/gameplayGate.ts';
import { createInspectionMode } from '../application/inspectionMode.ts';
import { createInspectionPolicy } from '../application/inspectionPolicy.ts';
import { getLaunch } from '../application/launch.ts';
import { createModuleSwitches } from '../application/moduleSwitches.ts';
import { readAppVersion } from '../application/release/appIdentity.ts';
import { createRuntimeState } from '../application/runtimeState.ts';
import { createConfig } from '../config/config.ts';
import { activityFeed } from '../core/activityFeed.ts';
import { createLongBreaks } from '../core/longBreaks.ts';
import { createVillageVisitCoordinator } from '../core/villageVisits.ts';
import { resolveServerKey } from '../game/serverKey.ts';
import { createActivityJournalStore } from '../modules/activityJournal/activityJournalStore.ts';
import { createAppSettings } from '../modules/appSettings/appSettings.ts';
import { createLongBreakSettings } from '../modules/longBreaks/longBreakSettings.ts';
import { createSelectedWorldStore } from '../modules/session/selectedWorld.ts';
import { readAppManifest } from '../modules/storage/appManifest.ts';
import { ACTIVITY_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { getStorageFacts } from '../modules/storage/runtimeStorage.ts';
import type { HostServices } from './host.ts';

export type Foundation = ReturnType<typeof composeFoundation>;

export type FoundationSurroundings = { host: HostServices; getExecutorAuthority: () => ExecutorStanding };

/** What every module stands on: configuration, lifecycle, permission to play, breaks, the selected world, the journal. */
export function composeFoundation({ host, getExecutorAuthority }: FoundationSurroundings) {
  const { lobbyUrl, username, password } = getLaunch();
  const config = createConfig();
  // An absent launch value leaves the default of `createConfig` in place.
  if (lobbyUrl) config.lobbyUrl = lobbyUrl;
  // Name and password are replaced as a pair. If the launch gives a name without a password, the
  // configured password is blanked, so it is not tried with a different account. A password
  // without a name is ignored.
  if (username) {
    config.username = username;
    config.password = password ?? '';
  }

  // Yields null when the version cannot be told. The gameplay gate below learns of this through
  // `isVersionKnown`.
  const getAppVersion = () => readAppVersion(readAppManifest());
  const runtimeState = createRuntimeState();
  const inspectionMode = createInspectionMode();
  const inspectionPolicy = createInspectionPolicy({ isInspectionModeActive: inspectionMode.isActive });
  const authorizeGameplay = createGameplayGate({
    getStorageFacts,
    isVersionKnown: () => getAppVersion() !== null,
    getExecutorAuthority,
  });
  // True for `running` alone: `starting` does not count, so work that depends on this waits until
  // the start is complete.
  const isBotRunning = () => runtimeState.getLifecycleState() === 'running';
  // Inspection mode is asked first, and while it is active the gate is not consulted at all. Keep
  // this a function: a stored result would miss a later change of either.
  const isExecutionAllowed = () => !inspectionMode.isActive() && authorizeGameplay().allowed;

  const longBreaks = createLongBreaks({ config });
  const longBreakSettings = createLongBreakSettings({ folder: SETTINGS_ROOT.resolveActiveRoot, longBreaks });
  // Puts the stored break settings into the same `config` that `longBreaks` already holds.
  longBreakSettings.applyTo(config);
  const appSettings = createAppSettings(SETTINGS_ROOT.resolveActiveRoot);
  // Loads the stored choice before the visit coordinator is built on it.
  appSettings.reloadCombineVillageVisits();
  const { isCombineVillageVisitsOn } = appSettings;
  const villageVisits = createVillageVisitCoordinator({ isCombineVillageVisitsOn, config });

  const selectedWorldStore = createSelectedWorldStore({
    folder: SETTINGS_ROOT.resolveActiveRoot,
    persistence: storagePersistencePolicy,
  });
  const { getSelectedGameWorldUrl, getSelectedWorldHost } = selectedWorldStore;
  const journal = createActivityJournalStore({ feed: activityFeed, folder: ACTIVITY_ROOT.resolveActiveRoot });
  // Opens the journal of the world selected at the time of the call. With no world selected, the
  // empty value itself goes to `openWorld` and no server key is resolved, so this is also valid
  // before the first selection.
  const openJournal = () => {
    const url = getSelectedGameWorldUrl();
    journal.openWorld(url && resolveServerKey(url));
  };
  openJournal();
  // After a new selection is saved, the journal moves on to that world, so its entries do not end
  // up with those of the previous one.
  selectedWorldStore.onSaved(openJournal);

  return {
    host,
    config,
    switches: createModuleSwitches({ config, isExecutionAllowed }),
    runtimeState,
    inspectionMode,
    inspectionPolicy,
    authorizeGameplay,
    getAppVersion,
    isBotRunning,
    isExecutionAllowed,
    longBreaks,
    longBreakSettings,
    appSettings,
    villageVisits,
    selectedWorldStore,
    getSelectedGameWorldUrl,
    getSelectedWorldHost,
    openJournal,
    flushJournal: journal.flush,
  };
}
