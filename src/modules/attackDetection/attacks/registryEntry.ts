import { estimateArrivalAt, type IncomingAttackRecord, type PageCoords } from '../../../game/attackRecord.ts';
import { asDecimal, asFiniteNumber, asInteger, asText, isRecord, oneOf } from '../../../utils/readers.ts';

/** What the registry keeps of an attack; times in milliseconds since the epoch. */
export type RegistryEntry = StoredAttack & {
  firstSeenAt: number | null;
  lastSeenAt: number | null;
  /** An entry without it is never checked again. */
  cancelWindowCheck?: 'pending' | 'done' | undefined;
  cancelWindowRecheckAttempts?: number | undefined;
};

/** By attack key, in the order in which they were first seen. */
export type Registry = Record<string, RegistryEntry>;

/** An attack that is on its way, or has landed a moment ago. */
export type ActiveAttack = StoredAttack & { isNew: boolean };

/** A sender can call an attack back only soon after sending it; so each is looked for once more when that is over. */
export type CancelWindowRecheck = {
  attackKey: string;
  movementId: string | null;
  targetVillageDid: string | null;
  dueAt: number;
};

type StoredAttack = {
  attackKey: string;
  movementId: string | null;
  targetVillageId: string | null;
  targetVillageDid: string | null;
  targetVillageName: string | null;
  targetVillageCoords: PageCoords | null;
  sourceVillageCoords: PageCoords | null;
  attackCount: number;
  exactArrivalTime: string | null;
  estimatedArrivalAt: number | null;
};

const ATTACK_CANCEL_WINDOW_MS = 3 * 60_000;
const RESOLVED_GRACE_MS = 5 * 60_000;

const asCheck = oneOf(['pending', 'done']);

export function storedAttackOf(attack: IncomingAttackRecord): StoredAttack {
  return {
    attackKey: attack.attackKey,
    movementId: attack.movementId,
    targetVillageId: attack.targetVillageId,
    targetVillageDid: attack.targetVillageDid,
    targetVillageName: attack.targetVillageName,
    targetVillageCoords: attack.targetVillageCoords ?? null,
    sourceVillageCoords: attack.sourceVillageCoords,
    attackCount: attack.attackCount,
    exactArrivalTime: attack.exactArrivalTime,
    estimatedArrivalAt: estimateArrivalAt(attack),
  };
}

export function observedEntry(
  attack: IncomingAttackRecord,
  known: RegistryEntry | undefined,
  now: number,
): RegistryEntry {
  return {
    ...storedAttackOf(attack),
    firstSeenAt: known ? known.firstSeenAt : now,
    lastSeenAt: now,
    cancelWindowCheck: known ? known.cancelWindowCheck : 'pending',
    cancelWindowRecheckAttempts: known?.cancelWindowRecheckAttempts,
  };
}

export function activeAttackOf(entry: RegistryEntry): ActiveAttack {
  const { firstSeenAt, lastSeenAt, cancelWindowCheck, cancelWindowRecheckAttempts, ...attack } = entry;
  return { ...attack, isNew: false };
}

/** An attack whose arrival is unknown is not resolved by time, but by a scan that finds its village left alone. */
export function isResolved({ estimatedArrivalAt }: Pick<StoredAttack, 'estimatedArrivalAt'>, now: number): boolean {
  return estimatedArrivalAt !== null && estimatedArrivalAt + RESOLVED_GRACE_MS <= now;
}

export function hasLanded({ estimatedArrivalAt }: Pick<StoredAttack, 'estimatedArrivalAt'>, now: number): boolean {
  return estimatedArrivalAt !== null && estimatedArrivalAt <= now;
}

/** How many attacks on a village have not landed, for all that is known. */
export function countPendingAttacks(registry: Registry, villageId: string, now: number): number {
  return Object.values(registry).filter((entry) => entry.targetVillageDid === villageId && !hasLanded(entry, now))
    .length;
}

/** Due or not. */
export function listPendingCancelWindowRechecks(registry: Registry, now: number): CancelWindowRecheck[] {
  return Object.values(registry).flatMap((entry) => {
    const { attackKey, movementId, targetVillageDid } = entry;
    const dueAt = resolveCancelWindowRecheckDueAt(entry, now);
    return dueAt === null ? [] : [{ attackKey, movementId, targetVillageDid, dueAt }];
  });
}

export function readRegistryEntry(attackKey: string, raw: unknown): RegistryEntry | null {
  if (!isRecord(raw)) return null;
  return {
    attackKey,
    movementId: asId(raw.movementId),
    targetVillageId: asId(raw.targetVillageId),
    targetVillageDid: asId(raw.targetVillageDid) ?? asId(raw.targetVillageId),
    targetVillageName: asText(raw.targetVillageName),
    targetVillageCoords: asCoords(raw.targetVillageCoords),
    sourceVillageCoords: asCoords(raw.sourceVillageCoords),
    attackCount: asFiniteNumber(raw.attackCount) ?? 1,
    exactArrivalTime: asText(raw.exactArrivalTime),
    estimatedArrivalAt: asDecimal(raw.estimatedArrivalAt),
    firstSeenAt: asDecimal(raw.firstSeenAt),
    lastSeenAt: asDecimal(raw.lastSeenAt),
    cancelWindowCheck: asCheck(raw.cancelWindowCheck) ?? undefined,
    cancelWindowRecheckAttempts: asInteger(raw.cancelWindowRecheckAttempts) ?? undefined,
  };
}

/** Null also when the attack lands before a look could prove anything. */
function resolveCancelWindowRecheckDueAt(entry: RegistryEntry, now: number): number | null {
  if (entry.cancelWindowCheck !== 'pending' || entry.firstSeenAt === null) return null;
  const dueAt = entry.firstSeenAt + ATTACK_CANCEL_WINDOW_MS;
  return (entry.estimatedArrivalAt ?? Infinity) > Math.max(dueAt, now) ? dueAt : null;
}

function asId(raw: unknown): string | null {
  return asText(raw) ?? asInteger(raw)?.toString() ?? null;
}

function asCoords(raw: unknown): PageCoords | null {
  return isRecord(raw) ? { x: asFiniteNumber(raw.x), y: asFiniteNumber(raw.y) } : null;
}
