import { dirname, join } from 'node:path';
import { downloadArtifact, hasDigest, remove } from './artifactFile.ts';
import { createNonce, createStageDirectory, pruneStagingRoot } from './stage.ts';
import {
  UPDATE_ENGINE_CODE as CODE,
  type EngineHost,
  engineFailure,
  quitOrFail,
  type UpdateEngine,
} from './updateEngine.ts';

export type InstallerEngineDeps = EngineHost & { stagingRoot: string };

/** Fetches a release's installer, and leaves the rest to it: it shows itself, and starts the program afterwards. */
export function createInstallerUpdateEngine(deps: InstallerEngineDeps): UpdateEngine {
  const { stagingRoot } = deps;
  let installer: { path: string; sha512: string } | null = null;
  // A release for macOS is an archive, which installs nothing by itself.
  const installsOn = (platform: string) => platform === 'win32';

  return {
    installsOn,

    async download(release, { onProgress }) {
      if (release.distribution !== 'installer') throw engineFailure(CODE.REFUSED);
      if (!installsOn(release.platform)) throw engineFailure(CODE.UNAVAILABLE);
      const stageId = `installer-${createNonce()}`;
      const folder = createStageDirectory(stagingRoot, stageId);
      if (!folder) throw engineFailure(CODE.DOWNLOAD_FAILED);

      const path = join(folder, release.artifact.fileName);
      const fault = await downloadArtifact(deps, release, path, onProgress);
      if (fault) {
        remove(folder);
        throw engineFailure(fault === 'ARTIFACT_INTEGRITY_FAILED' ? CODE.INTEGRITY_FAILED : CODE.DOWNLOAD_FAILED);
      }
      installer = { path, sha512: release.artifact.sha512 };
      pruneStagingRoot(stagingRoot, (other) => other === stageId);
      return { downloadedFile: path };
    },

    whyNotInstallable: () => null,

    async install() {
      if (!installer) throw engineFailure(CODE.INSTALL_FAILED);
      const { path, sha512 } = installer;
      // Hours may have passed, with the file in reach of other programs.
      if (!(await hasDigest(path, sha512))) throw engineFailure(CODE.INTEGRITY_FAILED);
      if (!(await deps.spawnDetached({ command: path, args: [], cwd: dirname(path) })))
        throw engineFailure(CODE.INSTALL_FAILED);
      return quitOrFail(deps, CODE.INSTALL_FAILED);
    },
  };
}
