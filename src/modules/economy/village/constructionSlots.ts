/*
 * Chooses the slot of the village centre on which a new building is to be constructed. The
 * preference is validated first, then the projected state, and only then are the free slots
 * gathered and one of them picked. Each failure comes back as a blocker with a code instead of an
 * exception.
 */
import { SLOT_PREFERENCE_MODE } from '../../../game/catalog/buildAction.ts';
import { isOrdinaryCitySlotId } from '../../../game/catalog/slotDomain.ts';
import { isRecord } from '../../../utils/readers.ts';
import { isUsableState, type ProjectedVillageState } from './projectedVillageState.ts';

export const CONSTRUCTION_SLOT_BLOCKER_CODE = {
  CONSTRUCTION_SLOT_UNAVAILABLE: 'construction-slot-unavailable',
  FIXED_CONSTRUCTION_SLOT_UNAVAILABLE: 'fixed-construction-slot-unavailable',
  CONSTRUCTION_SLOT_STATE_UNKNOWN: 'construction-slot-state-unknown',
  CONSTRUCTION_SLOT_PREFERENCE_INVALID: 'construction-slot-preference-invalid',
} as const;

export type ConstructionSlotBlocker = {
  code: (typeof CONSTRUCTION_SLOT_BLOCKER_CODE)[keyof typeof CONSTRUCTION_SLOT_BLOCKER_CODE];
  /** The fixed slot that cannot be used. */
  slotId?: number;
};

export type ConstructionSlotResult = { ok: true; slotId: number } | { ok: false; blocker: ConstructionSlotBlocker };

const CODE = CONSTRUCTION_SLOT_BLOCKER_CODE;

/** Where a new building goes: its fixed slot and no other, or the lowest free one. Whether it may stand is not asked. */
export function resolveConstructionSlot(subject: {
  projectedState: ProjectedVillageState | null | undefined;
  slotPreference: unknown;
  keptSlotIds?: readonly number[];
}): ConstructionSlotResult {
  // Read before the state, so a malformed preference is reported as such even when the village is
  // unknown.
  const wanted = readWantedSlot(subject.slotPreference);
  if (wanted === null) return refuse({ code: CODE.CONSTRUCTION_SLOT_PREFERENCE_INVALID });
  const state = subject.projectedState;
  if (!isUsableState(state)) return refuse({ code: CODE.CONSTRUCTION_SLOT_STATE_UNKNOWN });

  // Emptiness is judged by the projection, so a slot that a planned building will occupy is no
  // longer free.
  const free = state.slots
    .filter((slot) => isOrdinaryCitySlotId(slot.slotId) && slot.projectedEmpty && !slot.special)
    .map((slot) => slot.slotId);
  if (wanted !== 'any') {
    // Kept slots are not consulted for a fixed preference, which may itself be the reason why the
    // slot is kept.
    if (free.includes(wanted)) return { ok: true, slotId: wanted };
    return refuse({ code: CODE.FIXED_CONSTRUCTION_SLOT_UNAVAILABLE, slotId: wanted });
  }
  if (free.length === 0) return refuse({ code: CODE.CONSTRUCTION_SLOT_UNAVAILABLE });
  const unclaimed = free.filter((slotId) => !subject.keptSlotIds?.includes(slotId));
  // Keeping a slot is a wish, not a lock. With 22 and 30 free, keeping 22 gives 30, and keeping
  // both gives 22. The list is never empty here, so the minimum is a real slot id.
  return { ok: true, slotId: Math.min(...(unclaimed.length > 0 ? unclaimed : free)) };
}

/** Null for anything that is neither preference exactly: nothing is converted or defaulted. */
function readWantedSlot(preference: unknown): number | 'any' | null {
  if (!isRecord(preference)) return null;
  const { mode, slotId, ...surplus } = preference;
  if (Object.keys(surplus).length > 0) return null;
  // The `in` test also rejects an automatic preference whose `slotId` is present but undefined.
  if (mode === SLOT_PREFERENCE_MODE.AUTO) return 'slotId' in preference ? null : 'any';
  // The string '22' and the number 22.5 are both refused. Whether an integer names a usable slot
  // is left to the caller's list of free ones.
  const isFixed = mode === SLOT_PREFERENCE_MODE.FIXED && typeof slotId === 'number' && Number.isInteger(slotId);
  return isFixed ? slotId : null;
}

function refuse(blocker: ConstructionSlotBlocker): ConstructionSlotResult {
  return { ok: false, blocker };
}
