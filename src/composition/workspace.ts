/*
 * Composes what ties this device to a workspace: its identity, the world it is bound to and the
 * authority to play. The device identity is made first, because the world binding and the executor
 * are both built on it. The arrival of a host starts the executor, shutdown stops and releases it,
 * and the services themselves are returned for other modules to use.
 */
import { createAuthorityLossHandler, withWorldKnownAtStart } from '../application/executorControl.ts';
import { getLaunch } from '../application/launch.ts';
import { createExecutorAuthorityService } from '../application/workspace/executorAuthorityService.ts';
import type { CommandEvents } from '../control/commandObjectTypes.ts';
import { resolveControlPlaneDeployment } from '../modules/controlPlane/deployment.ts';
import { createControlPlaneHttpClient } from '../modules/controlPlane/httpClient.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import { readAppManifest } from '../modules/storage/appManifest.ts';
import { WORKSPACE_ROOT } from '../modules/storage/dataRoots.ts';
import { storagePersistencePolicy } from '../modules/storage/persistencePolicy.ts';
import { createDeviceAuthService } from '../modules/workspace/deviceAuthService.ts';
import { createWorldBinding } from '../modules/workspace/worldBinding.ts';
import { letGo } from '../utils/letGo.ts';
import { createListeners } from '../utils/listeners.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';

export type Workspace = ReturnType<typeof composeWorkspace>;

/**
 * Both callbacks serve one case, the loss of authority: stopBot ends the play and tellOwner lets
 * the owner know.
 */
export type WorkspaceSurroundings = {
  foundation: Foundation;
  stopBot: (reason: string | null) => Promise<unknown>;
  tellOwner: () => void;
};

/** The other devices that could play this account. Without a control plane or a credential, nobody is ever asked. */
export function composeWorkspace({ foundation, stopBot, tellOwner }: WorkspaceSurroundings) {
  const { runtimeState, host } = foundation;

  const deviceAuth = createDeviceAuthService({
    folder: WORKSPACE_ROOT.resolveActiveRoot,
    isPersistenceBlocked: storagePersistencePolicy.isPersistenceBlocked,
    cipher: host.safeStorage,
    // Resolved when the service asks and not while composing, so the environment and the manifest
    // are read only then.
    resolveDeployment: () =>
      resolveControlPlaneDeployment({
        env: process.env,
        packaged: getAppDataRootDecision().packaged,
        packageMetadata: readAppManifest(),
      }),
    createControlPlaneClient: ({ baseUrl }) => createControlPlaneHttpClient({ baseUrl, fetchImpl: fetch }),
  });
  const worldBinding = createWorldBinding(deviceAuth);
  // The wrapper joins the executor to the world binding, so the binding has to exist before this
  // line.
  const executor = withWorldKnownAtStart(
    createExecutorAuthorityService({
      deviceAuth,
      // A bot that is still starting counts as playing, so the answer is already true before the
      // first action in the game.
      isGameplayRunning: () => ['starting', 'running'].includes(runtimeState.getLifecycleState()),
      onAuthorityLost: createAuthorityLossHandler({ runtimeState, stop: stopBot, tellOwner }),
    }),
    worldBinding,
  );
  // Only the two ends are handed out: others subscribe through onWorkspaceStateChanged and trigger
  // it through announceChange. Nothing in this function notifies by itself.
  const changes = createListeners<[CommandEvents['onWorkspaceStateChanged']]>();

  return defineModule({
    operations: {
      // Put together anew on each call. The bound world wins and is put in lower case, so "TS1"
      // becomes "ts1"; without a binding the host of the selected world is given as it stands. The
      // name is null while the device has no workspace identity.
      getWorkspaceContext: () => ({
        isPractice: getLaunch().isPractice === true,
        workspaceName: deviceAuth.getWorkspaceIdentity()?.workspaceName ?? null,
        worldHost: worldBinding.get()?.worldHost?.toLowerCase() ?? foundation.getSelectedWorldHost(),
      }),
      onWorkspaceStateChanged: changes.add,
    },
    // The refresh is not awaited, so a slow answer does not hold up the arrival of the host.
    onHostArrived() {
      executor.start();
      letGo(worldBinding.refresh());
    },
    // Stopping comes before the release, so the executor is no longer running when it gives up its
    // authority. The release is awaited: shutdown lasts until it settles, and a failure reaches
    // the caller.
    async onShutDown() {
      executor.stop();
      // One that was held while the bot stood still.
      await executor.release();
    },

    deviceAuth,
    executor,
    worldBinding,
    announceChange: changes.notify,
    // Null means that no workspace was joined; web access then stays off.
    getWorkspaceId: () => deviceAuth.getWorkspaceIdentity()?.workspaceId ?? null,
    getWorkspaceBinding: worldBinding.get,
  });
}
