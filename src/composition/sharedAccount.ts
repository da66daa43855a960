/*
 * Joins the services that keep a workspace's devices in step: one for the operational switches,
 * one for the settings, and the operations on members and control that build on both. What is
 * observed of the collaboration goes to the world binding and then to the switches, and changes in
 * either service are relayed through the workspace's announcement. The two services run between
 * followWorkspace and onShutDown, and local writes of both are held back by the same refusal.
 * Neighbours that are passed as getters are asked only at use.
 */
import type { BotApplication } from '../application/botApplication.ts';
import { CONTROL_SOURCE } from '../application/moduleSwitches.ts';
import { createWorkspaceCatchUp } from '../application/workspace/catchUp.ts';
import { createDualOperations } from '../application/workspace/dualOperations.ts';
import { relayWorkspaceChanges } from '../application/workspace/relayChanges.ts';
import { createSharedOperationalStateService } from '../application/workspace/sharedOperationalStateService.ts';
import { createSharedSettingsSyncService } from '../application/workspace/sharedSettingsSyncService.ts';
import type { SharedSettingsDocumentService } from '../modules/settingsTransfer/shared/documentService.ts';
import { PUBLISHABLE_SECTION_KEYS } from '../modules/settingsTransfer/shared/format.ts';
import { WORKSPACE_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { createQueuedDisarmStore } from '../modules/workspace/queuedDisarmStore.ts';
import { createSharedModeClassificationStore } from '../modules/workspace/sharedModeClassificationStore.ts';
import { createSharedSettingsStateStore } from '../modules/workspace/sharedSettingsStateStore.ts';
import { letGo } from '../utils/letGo.ts';
import { type BotModule, defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';
import type { Workspace } from './workspace.ts';

export type SharedAccount = ReturnType<typeof composeSharedAccount>;

export type SharedAccountSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  getDocumentService: () => SharedSettingsDocumentService;
  /**
   * Only these two abilities of the application are needed, to stop the bot and to see whether it
   * has stopped.
   */
  getApplication: () => Pick<BotApplication<unknown>, 'stop' | 'isBotFullyStopped'>;
  /**
   * Called at each workspace switch, so the list need not be complete while this is composed.
   */
  getModules: () => readonly BotModule[];
};

/** What the devices of a workspace have in common: switches, settings, and the members themselves. */
export function composeSharedAccount(surroundings: SharedAccountSurroundings) {
  const { foundation, workspace, getDocumentService, getApplication, getModules } = surroundings;
  const { switches, inspectionMode } = foundation;
  const { deviceAuth, executor, worldBinding } = workspace;
  const { isPersistenceBlocked } = storagePersistencePolicy;
  // One set of options for the three stores below, so they resolve the same folder and obey the
  // same block on writing.
  const files = { folder: WORKSPACE_ROOT.resolveActiveRoot, isPersistenceBlocked };
  const stateStore = createSharedSettingsStateStore(files);

  const sharedOperationalState = createSharedOperationalStateService({
    deviceAuth,
    getExecutorState: executor.getPublicState,
    readLocalState: switches.readLocalOperationalState,
    // The service decides whether a state is persisted; the source marks the change as coming from
    // the workspace and not from this device.
    applyLocalState: (state, { persist }) =>
      switches.applyLocalOperationalState(state, { persist, source: CONTROL_SOURCE.SHARED_WORKSPACE }),
    // refuseLocalWrite is a function declaration further down; hoisting makes it usable here, and
    // what it reads is already set above.
    isLocalApplyRefused: () => refuseLocalWrite() !== null,
    classificationStore: createSharedModeClassificationStore(files),
    disarmStore: createQueuedDisarmStore(files),
    // Tests for a number, not for truthiness: revision 0 counts as history, while a missing state
    // or revision does not.
    hasSharedHistory: (id) => typeof stateStore.loadSharedSettingsState(id)?.lastSyncedRevision === 'number',
  });
  const sharedSettings = createSharedSettingsSyncService({
    deviceAuth,
    getDocumentService,
    stateStore,
    refuseLocalWrite,
    // Refreshes only when no world is known, then reads the binding again, since the refresh may
    // still have found none.
    async learnWorld() {
      if (!worldBinding.get()) await worldBinding.refresh();
      return worldBinding.get() !== null;
    },
    // A mode that is still pending counts as active here, so settings do not treat the device as
    // unshared while the answer is open.
    isSharedModeActive: () => sharedOperationalState.isSharedModeActive() || sharedOperationalState.isPending(),
    isSharingOpen: sharedOperationalState.isPending,
    getRole: () => executor.getPublicState().role,
    // Holding control is enough. Without it, only the owner counts, and only where no coordination
    // is required: with holding false and coordinationRequired true, even the owner gets false.
    isThisDeviceTheExecutor() {
      const { holding, coordinationRequired, role } = executor.getPublicState();
      return holding || (!coordinationRequired && role === 'OWNER');
    },
  });
  const dualOperations = createDualOperations({
    deviceAuth,
    sharedSettings,
    executorAuthority: executor,
    confirm: foundation.host.confirm,
    // The binding hears of it first, so the world is up to date when the switches react.
    observeCollaboration(collaboration) {
      worldBinding.observe(collaboration);
      sharedOperationalState.observeCollaboration(collaboration);
    },
    isBotStopped: () => getApplication().isBotFullyStopped(),
    stopBot: () => getApplication().stop(),
    // The modules let go of the old workspace before the shared state is reset. Settings sync only
    // once the refresh has settled, so they see the new workspace's mode; finally makes them sync
    // even when the refresh fails.
    onWorkspaceSwitched() {
      for (const module of getModules()) module.onWorkspaceSwitched?.();
      sharedOperationalState.reset();
      letGo(sharedOperationalState.refreshSoon().finally(sharedSettings.syncNow));
    },
  });

  relayWorkspaceChanges(sharedOperationalState, sharedSettings, workspace.announceChange);
  // During inspection refuseLocalWrite held back shared switches, so they are fetched again as
  // soon as it ends.
  inspectionMode.onEnded(() => letGo(sharedOperationalState.refreshSoon()));

  return defineModule({
    operations: {
      getWorkspaceSharedState: () => ({
        operational: sharedOperationalState.getPublicState(),
        settings: sharedSettings.getPublicState(),
      }),
      getDualOverview: dualOperations.getOverview,
      getDualAuditPage: dualOperations.getAuditPage,
      revokeDualMember: dualOperations.revokeMember,
      setDualSettingsPermission: dualOperations.setSettingsPermission,
      setDualExecutorEligibility: dualOperations.setExecutorEligibility,
      setDualSettingsPolicy: dualOperations.setSettingsPolicy,
      setDualControlMode: dualOperations.setControlMode,
      takeDualControl: dualOperations.takeControl,
      releaseDualControl: dualOperations.releaseControl,
      forceReleaseDualControl: dualOperations.forceRelease,
      forceTransferDualControl: dualOperations.forceTransfer,
      leaveDualWorkspace: dualOperations.leaveWorkspace,
      disableDualSharedAccess: dualOperations.disableSharedAccess,
      getDualSharedSettings: dualOperations.getSharedSettings,
      publishDualSharedSettings: dualOperations.publishSharedSettings,
      applyDualSharedSettings: dualOperations.applySharedSettings,
    },
    // Another world concerns every publishable section, so all their keys are synced anew.
    onWorldSelected: () => letGo(sharedSettings.syncAnew(PUBLISHABLE_SECTION_KEYS)),
    // Only new villages matter here: with two added the military section is synced once, with none
    // added and one removed nothing happens.
    onVillageListChanged({ added }) {
      if (added.length > 0) letGo(sharedSettings.syncAnew(['military']));
    },
    onHostArrived: followWorkspace,
    // Ends what followWorkspace started.
    onShutDown() {
      sharedOperationalState.stop();
      sharedSettings.stop();
    },

    sharedOperationalState,
    sharedSettings,
    catchUp: createWorkspaceCatchUp({ switches: sharedOperationalState, settings: sharedSettings, followWorkspace }),
  });

  /** Answers false on a device that has joined none, where not even a timer runs. */
  function followWorkspace(): boolean {
    if (!workspace.getWorkspaceId()) return false;
    sharedOperationalState.start();
    sharedSettings.start();
    return true;
  }

  // Answers the reason for a refusal, or null when writing is allowed. Inspection is tested first,
  // so it is the reason given when storage is blocked as well.
  function refuseLocalWrite() {
    if (inspectionMode.isActive()) return 'inspection-mode';
    return isPersistenceBlocked() ? 'storage-persistence-blocked' : null;
  }
}
