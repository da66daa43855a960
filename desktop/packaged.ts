import { join } from 'node:path';
import type { Packaging } from '../src/application/launch.ts';
import { APP_DATA_DIR_ENV_VAR, resolveDefaultAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import { applyPortableUpdate } from '../src/modules/updater/engines/portableUpdateApplier.ts';
import { spawnDetached } from '../src/modules/updater/engines/spawnDetached.ts';
import { listStages, pruneStagingRoot } from '../src/modules/updater/engines/stage.ts';
import { parsePortableApplyArguments } from '../src/modules/updater/plan/applyArguments.ts';
import { PORTABLE_UPDATE_CODE } from '../src/modules/updater/plan/portableCodes.ts';
import { PORTABLE_UPDATE_STAGING_DIRECTORY_NAME } from '../src/modules/updater/plan/stagingRecord.ts';
import { say } from './alone.ts';
import { main } from './main.ts';

/** Until then the apply run that started this one may still need its copy of the old release. */
const PRUNE_AFTER_MS = 5_000;

/** What a released file runs: the program, or the step that puts a new release in its place. Answers the exit code. */
export async function runPackaged(
  args: readonly string[],
  launched: Omit<Packaging, 'stagingRoot' | 'quit'>,
): Promise<number> {
  const stagingRoot = join(resolveDefaultAppDataRoot(), PORTABLE_UPDATE_STAGING_DIRECTORY_NAME);
  const apply = parsePortableApplyArguments(args);
  if (!apply.requested) {
    // A release has its one data folder; this may be left over from the practice of the release before.
    delete process.env[APP_DATA_DIR_ENV_VAR];
    const leftOver = listStages(stagingRoot);
    setTimeout(() => pruneStagingRoot(stagingRoot, (stageId) => !leftOver.includes(stageId)), PRUNE_AFTER_MS).unref();
    return main(args, { packaging: { ...launched, stagingRoot } });
  }
  const code = apply.ok ? await applyPortableUpdate({ ...apply, stagingRoot, spawnDetached }) : apply.code;
  say(code);
  return code === PORTABLE_UPDATE_CODE.APPLIED ? 0 : 1;
}
