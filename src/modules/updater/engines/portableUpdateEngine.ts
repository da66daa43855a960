/*
 * Downloads a portable release into a stage of its own and later starts that executable so that it
 * replaces the launched one. A download ends by writing a record to the stage and noting its id
 * and digest in memory, and an install compares the two. An install therefore needs an earlier
 * download in the same process; a stage left by a previous run is not picked up. The checks on the
 * target run before the download and again before the install, as its state may change in between.
 */
import { accessSync, constants, writeFileSync } from 'node:fs';
import { dirname, isAbsolute, join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import { buildPortableApplyArguments } from '../plan/applyArguments.ts';
import { isPortableTargetExecutablePath } from '../plan/executablePaths.ts';
import type { VerifiedRelease } from '../plan/manifestPayload.ts';
import { PORTABLE_UPDATE_CODE as CODE, type PortableUpdateCode } from '../plan/portableCodes.ts';
import {
  PORTABLE_UPDATE_RECORD_FILE_NAME,
  PORTABLE_UPDATE_RECORD_SCHEMA_VERSION,
  portableStageIdForVersion,
  validatePortableStagingRecord,
} from '../plan/stagingRecord.ts';
import { acceptsNewFile, downloadArtifact, hasDigest, remove, sizeOfFile } from './artifactFile.ts';
import { createNonce, createStageDirectory, pruneStagingRoot, readStage, type Stage } from './stage.ts';
import { type EngineHost, engineFailure, quitOrFail, type UpdateEngine } from './updateEngine.ts';

export type PortableEngineDeps = EngineHost & {
  stagingRoot: string;
  /** The executable that the owner launched, and that an update replaces. */
  targetExecutablePath: string;
};

const log = createLogger('UPDATE', '🔄');

/** Stages the new executable and has it take the old one's place once this process is gone. */
export function createPortableUpdateEngine(deps: PortableEngineDeps): UpdateEngine {
  const { stagingRoot, targetExecutablePath } = deps;
  // The digest is kept in here: on the disk, record and executable could be exchanged together.
  let staged: { stageId: string; sha512: string } | null = null;

  return {
    installsOn: (platform) => platform === 'win32',

    async download(release, { onProgress }) {
      // Asked before anything is fetched, so a target that can't be replaced costs no download.
      const refusal = release.distribution === 'portable' ? whyNotReplaceable() : CODE.DISTRIBUTION_REFUSED;
      if (refusal) throw engineFailure(refusal);
      const stageId = portableStageIdForVersion(release.version, createNonce());
      if (!stageId) throw engineFailure(CODE.RECORD_INVALID);
      const folder = createStageDirectory(stagingRoot, stageId);
      if (!folder) throw engineFailure(CODE.STAGING_ROOT_INVALID);

      const downloadedFile = join(folder, release.artifact.fileName);
      try {
        const fault = await downloadArtifact(deps, release, downloadedFile, onProgress);
        // The fault is the name of a code and not the code itself, hence the lookup.
        if (fault) throw engineFailure(CODE[fault]);
        // The record is written last: a stage cut off during the download has none, and readStage
        // refuses it.
        writeRecord(folder, stageId, release);
      } catch (error) {
        // Whether the download or the record failed, the whole folder goes, so no half-filled
        // stage stays behind.
        remove(folder);
        throw error;
      }
      // Set only when the stage is complete, and before older ones are pruned. A second download
      // that fails thus leaves the first one installable, with its folder still on the disk.
      staged = { stageId, sha512: release.artifact.sha512 };
      pruneStagingRoot(stagingRoot, (other) => other === stageId);
      log.info(`portable staged ${release.version}`);
      return { downloadedFile };
    },

    whyNotInstallable() {
      // Makes the same checks as install except for the digest of the executable, which takes an
      // asynchronous read of the whole file.
      const stage = prepareInstall();
      return stage.ok ? null : stage.code;
    },

    async install() {
      const stage = prepareInstall();
      if (!stage.ok) throw engineFailure(stage.code);
      const { artifactPath, folder, record } = stage;
      // Hours may have passed, with the file in reach of other programs.
      if (!(await hasDigest(artifactPath, record.sha512))) throw engineFailure(CODE.ARTIFACT_INTEGRITY_FAILED);
      // The apply run gets this process's id so that it can wait for the exit before it touches
      // the target.
      const args = buildPortableApplyArguments(record.stageId, process.pid);
      if (!(await deps.spawnDetached({ command: artifactPath, args, cwd: folder })))
        throw engineFailure(CODE.SPAWN_FAILED);
      log.info(`portable apply started for ${record.version}`);
      return quitOrFail(deps, CODE.REPLACEMENT_FAILED);
    },
  };

  // Believes the record on the disk only where it agrees with what this process knows: the stage
  // id, the target path and the digest. If record and executable were exchanged for another
  // matching pair, readStage would accept them, but the digest would differ from the one in
  // `staged` and the answer would be ARTIFACT_INTEGRITY_FAILED.
  function prepareInstall(): Stage | { ok: false; code: PortableUpdateCode } {
    if (!staged) return { ok: false, code: CODE.RECORD_MISSING };
    const stage = readStage(stagingRoot, staged.stageId);
    if (!stage.ok) return stage;
    if (stage.record.targetExecutablePath !== targetExecutablePath) return { ok: false, code: CODE.RECORD_INVALID };
    const code = stage.record.sha512 === staged.sha512 ? whyNotReplaceable() : CODE.ARTIFACT_INTEGRITY_FAILED;
    return code ? { ok: false, code } : stage;
  }

  // Null when the target can be replaced. The forms of both paths are checked first, as the probes
  // after them touch the disk.
  function whyNotReplaceable(): PortableUpdateCode | null {
    if (!isPortableTargetExecutablePath(targetExecutablePath)) return CODE.EXECUTABLE_UNRESOLVED;
    if (!isAbsolute(stagingRoot)) return CODE.STAGING_ROOT_INVALID;
    // accessSync throws instead of answering false, so the probes run inside readOr with false as
    // the fallback. The folder is probed as well as the file, because the apply run creates its
    // copy beside the target.
    const isWritable = () => {
      accessSync(targetExecutablePath, constants.W_OK);
      return sizeOfFile(targetExecutablePath) !== null && acceptsNewFile(dirname(targetExecutablePath), 'write-probe');
    };
    return readOr(isWritable, false) ? null : CODE.REPLACEMENT_NOT_WRITABLE;
  }

  function writeRecord(folder: string, stageId: string, release: VerifiedRelease): void {
    const { version, channel, platform, arch, distribution, artifact } = release;
    // Goes through the same validator that readStage uses, so a record that would be refused at
    // install time already fails the download.
    const record = validatePortableStagingRecord(
      {
        schemaVersion: PORTABLE_UPDATE_RECORD_SCHEMA_VERSION,
        stageId,
        version,
        channel,
        platform,
        arch,
        distribution,
        ...artifact,
        targetExecutablePath,
        stagedAt: nowIso(),
      },
      stageId,
    );
    if (!record) throw engineFailure(CODE.RECORD_INVALID);
    writeFileSync(join(folder, PORTABLE_UPDATE_RECORD_FILE_NAME), `${JSON.stringify(record, null, 2)}\n`);
  }
}
