/*
 * Writes and reads the command line that asks a program to apply a staged portable update. The
 * running program writes it and the downloaded one reads it, possibly in another version, so
 * changing a name or a form here can break the step from one to the other.
 */
import { PORTABLE_UPDATE_CODE } from './portableCodes.ts';
import { isPortableStageId } from './stagingRecord.ts';

export type ApplyRequest =
  | { requested: false }
  | { requested: true; ok: false; code: typeof PORTABLE_UPDATE_CODE.ARGUMENTS_INVALID }
  | { requested: true; ok: true; stageId: string; waitPid: number | null };

const PORTABLE_UPDATE_APPLY_ARGUMENT = '--taloven-apply-portable-update';
const PORTABLE_UPDATE_WAIT_PID_ARGUMENT = '--taloven-update-wait-pid';
const HIGHEST_PROCESS_ID = 2 ** 32 - 1;

/** They carry no path, digest or version: an apply run can only install what was verified and staged. */
export function buildPortableApplyArguments(stageId: string, waitPid: number): string[] {
  return [`${PORTABLE_UPDATE_APPLY_ARGUMENT}=${stageId}`, `${PORTABLE_UPDATE_WAIT_PID_ARGUMENT}=${waitPid}`];
}

export function parsePortableApplyArguments(argv: readonly string[]): ApplyRequest {
  // The bare word without a value counts as a request too, and is then refused, instead of passing
  // for an ordinary launch.
  if (!argv.some((word) => word.split('=')[0] === PORTABLE_UPDATE_APPLY_ARGUMENT)) return { requested: false };
  const stageId = onlyValue(argv, PORTABLE_UPDATE_APPLY_ARGUMENT);
  const pid = onlyValue(argv, PORTABLE_UPDATE_WAIT_PID_ARGUMENT);
  // Ten digits reach 9999999999, which is above the highest id, hence the second comparison. `0`
  // and `007` fail on their first digit.
  const isPidRight = pid === null || (/^[1-9]\d{0,9}$/.test(pid) && Number(pid) <= HIGHEST_PROCESS_ID);
  if (!isPortableStageId(stageId) || !isPidRight) {
    return { requested: true, ok: false, code: PORTABLE_UPDATE_CODE.ARGUMENTS_INVALID };
  }
  return { requested: true, ok: true, stageId, waitPid: pid === null ? null : Number(pid) };
}

/**
 * A name given twice yields null, so neither value wins silently. Of `name=a=b` the value is
 * `a=b`.
 */
function onlyValue(argv: readonly string[], name: string): string | null {
  const [word, ...more] = argv.filter((word) => word.startsWith(`${name}=`));
  return word === undefined || more.length > 0 ? null : word.slice(name.length + 1);
}
