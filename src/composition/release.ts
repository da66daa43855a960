/*
 * Works out from the launch data whether the program is packaged, and builds the update service,
 * its scheduler and the release identity on that answer. The configuration decides whether updates
 * are available and which engine installs them. The status of the one update service then feeds
 * the operations, the diagnostics and the release service. Scheduled checks begin when the host
 * arrives and end at shutdown.
 */
import { getLaunch } from '../application/launch.ts';
import { readAppVersion } from '../application/release/appIdentity.ts';
import { createPersistenceProbe, createReleaseService } from '../application/release/releaseService.ts';
import { readAppManifest } from '../modules/storage/appManifest.ts';
import { SETTINGS_ROOT, VILLAGES_ROOT } from '../modules/storage/dataRoots.ts';
import { getStorageFacts } from '../modules/storage/runtimeStorage.ts';
import { createInstallerUpdateEngine } from '../modules/updater/engines/installerUpdateEngine.ts';
import { createPortableUpdateEngine } from '../modules/updater/engines/portableUpdateEngine.ts';
import { spawnDetached } from '../modules/updater/engines/spawnDetached.ts';
import { createUpdateManifestFetcher } from '../modules/updater/manifestFetcher.ts';
import { resolveUpdateConfiguration } from '../modules/updater/plan/updateConfiguration.ts';
import { createUpdateScheduler } from '../modules/updater/updateScheduler.ts';
import { createUpdateService } from '../modules/updater/updateService.ts';
import { toUpdateDiagnostics, toUpdaterBoundaryDecision } from '../modules/updater/updateState.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';

export type Release = ReturnType<typeof composeRelease>;

export type ReleaseSurroundings = { foundation: Foundation; isAnyWorkerAlive: () => boolean };

/** Which release this is, and its updates. A checkout has none, and asks nobody. */
export function composeRelease({ foundation, isAnyWorkerAlive }: ReleaseSurroundings) {
  const { runtimeState } = foundation;
  const { packaging } = getLaunch();
  // The mere presence of packaging data decides this; its contents aren't examined.
  const packaged = packaging !== undefined;
  const packageMetadata = readAppManifest();
  // A packaged program uses the platform and architecture it was given; otherwise those of the
  // running process count.
  const { platform, arch } = packaging ?? process;
  // Defaults replace only undefined fields, and without packaging all three apply: null for the
  // launcher, empty strings for the two paths.
  const { launcherPath = null, targetPath = '', stagingRoot = '' } = packaging ?? {};

  const configuration = resolveUpdateConfiguration({
    packaged,
    packageMetadata,
    platform,
    arch,
    portableExecutablePath: launcherPath,
  });
  // Both engines and the manifest fetcher share this host. Without packaging, quit does nothing.
  const engineHost = { fetchImpl: fetch, spawnDetached, stagingRoot, quit: () => packaging?.quit() };
  // The portable engine is chosen only when updates are enabled and the distribution is portable.
  // All other cases get the installer engine, so its presence doesn't mean that updates are
  // available: a portable distribution with updates disabled gets it too.
  const updates = createUpdateService({
    configuration,
    currentVersion: readAppVersion(packageMetadata),
    fetchManifest: createUpdateManifestFetcher(engineHost).fetchManifest,
    engine:
      configuration.availability === 'enabled' && configuration.distribution === 'portable'
        ? createPortableUpdateEngine({ ...engineHost, targetExecutablePath: targetPath })
        : createInstallerUpdateEngine(engineHost),
    // Starting and stopping count as active, not just running. Living workers count separately, so
    // a stopped lifecycle with one worker still alive is still active.
    isAutomationActive: () =>
      ['starting', 'running', 'stopping'].includes(runtimeState.getLifecycleState()) || isAnyWorkerAlive(),
  });
  const scheduler = createUpdateScheduler(updates);
  const release = createReleaseService({
    packageMetadata,
    isPackaged: packaged,
    env: process.env,
    persistenceProbe: createPersistenceProbe({ roots: [SETTINGS_ROOT, VILLAGES_ROOT], getStorageFacts }),
    // Passed as a function, so the release service sees the update status of the moment it asks.
    updateProvider: () => toUpdaterBoundaryDecision(updates.getStatus()),
  });

  return defineModule({
    operations: {
      getReleaseIdentity: release.getPublicProjection,
      getUpdateStatus: updates.getStatus,
      checkForUpdates: updates.checkForUpdates,
      downloadUpdate: updates.downloadUpdate,
      installUpdate: updates.installUpdate,
      onUpdateStatus: updates.subscribe,
    },
    onHostArrived: scheduler.start,
    onShutDown: scheduler.stop,

    getIdentity: release.getIdentity,
    // Derived from the current status at each call, so diagnostics and getUpdateStatus rest on the
    // same source.
    getUpdateDiagnostics: () => toUpdateDiagnostics(updates.getStatus()),
  });
}
