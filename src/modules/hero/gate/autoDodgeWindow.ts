/*
 * Tells whether a planned or running dodge should keep the hero at home, and treats a dodge state
 * that cannot be read as an objection too.
 */
import { asFiniteNumber } from '../../../utils/readers.ts';

export type AutoDodgeWindowInput = {
  /** Null when the dodge could not be asked. */
  snapshot: { scheduledCount: number; executingCount: number; nearestJob: { dispatchAt: number | null } | null } | null;
  windowMinutes: number;
};

export type AutoDodgeCode = (typeof AUTO_DODGE_CODE)[keyof typeof AUTO_DODGE_CODE];

export const AUTO_DODGE_CODE = { WINDOW: 'HERO_AUTODODGE_WINDOW', UNKNOWN: 'HERO_AUTODODGE_UNKNOWN' } as const;

/** Why a dodge keeps the hero at home; null when none does. */
export function autoDodgeReason(
  autoDodge: AutoDodgeWindowInput | null,
  { avoidAutoDodgeWindows }: { avoidAutoDodgeWindows: boolean },
  nowMs: number,
): AutoDodgeCode | null {
  if (!avoidAutoDodgeWindows) return null;
  if (!autoDodge?.snapshot) return AUTO_DODGE_CODE.UNKNOWN;
  const { executingCount, scheduledCount, nearestJob } = autoDodge.snapshot;
  // Tested before the scheduled count, because a dodge under way counts even when no other is
  // planned.
  if (executingCount > 0) return AUTO_DODGE_CODE.WINDOW;
  if (scheduledCount === 0) return null;
  const dispatchAt = asFiniteNumber(nearestJob?.dispatchAt);
  if (dispatchAt === null) return AUTO_DODGE_CODE.UNKNOWN;
  // With a window of 10 minutes, a dispatch in 8 keeps him home and one in 12 does not. An overdue
  // dispatch gives a negative difference and still counts.
  return dispatchAt - nowMs <= autoDodge.windowMinutes * 60_000 ? AUTO_DODGE_CODE.WINDOW : null;
}
