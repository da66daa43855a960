import { errorCode } from '../errors.ts';
import { HUMAN_MOUSE_POINT_NOT_ON_TARGET } from './aim.ts';
import { HUMAN_MOUSE_DEADLINE_EXCEEDED, HUMAN_MOUSE_DEADLINE_INVALID } from './deadline.ts';

export function isClickDeadlineError(error: unknown): boolean {
  const code = errorCode(error);
  return code === HUMAN_MOUSE_DEADLINE_EXCEEDED || code === HUMAN_MOUSE_DEADLINE_INVALID;
}

export function isClickPointNotOnTargetError(error: unknown): boolean {
  return errorCode(error) === HUMAN_MOUSE_POINT_NOT_ON_TARGET;
}

/** The hand gave up before the button went down; after any other failure the page may have received the press. */
export function isUnpressedClickError(error: unknown): boolean {
  return isClickDeadlineError(error) || isClickPointNotOnTargetError(error);
}
