import { readOr } from '../../utils/readOr.ts';

/** When and why a module wakes next, with as much as is known of what it will do then. */
export type NextWake = {
  at: number;
  reason: string | null;
  villageId: string | null;
  buildingType: string | null;
  taskId?: string;
  visitReason?: string;
  visitAt?: number;
};

/** A wake whose time has come is no news any more. */
export function projectNextWake(
  readNextWake: () => (Pick<NextWake, 'at'> & Partial<NextWake>) | null,
  now: number,
): NextWake | null {
  const wake = readOr(readNextWake, null);
  if (!wake || wake.at <= now) return null;
  const { at, reason = null, villageId = null, buildingType = null, taskId, visitReason, visitAt } = wake;
  return {
    at,
    reason,
    villageId,
    buildingType,
    ...(taskId && { taskId }),
    ...(visitReason && { visitReason }),
    ...(visitAt !== undefined && { visitAt }),
  };
}
