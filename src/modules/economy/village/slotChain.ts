import type { GameBuildQueueEntry } from './gameBuildQueue.ts';
import type { MatchedQueueEntry, ReconciledSlot } from './reconciledBuildState.ts';

/** A slot as it was read, a field and a slot of the centre alike. */
export type CanonicalSlot = Pick<
  ReconciledSlot,
  'slotId' | 'gid' | 'buildingKey' | 'empty' | 'special' | 'observedLevel' | 'isMaxLevel' | 'underConstruction'
>;

/** The levels that the game has queued on one slot, one on top of the other. */
export type SlotChain = {
  readonly slot: CanonicalSlot;
  bound: (MatchedQueueEntry & { targetLevel: number })[];
  /** Two entries claimed the same place, so none of the slot's can be believed. */
  isVoided: boolean;
};

export type BoundEntry = { entry: GameBuildQueueEntry; buildingKey: string; targetLevel: number };

/** One of several equal entries: the set of their slots is proven, but not which entry is on which. */
export const MARKER_SET_MATCHED_BY = 'under-construction-marker-set';

const UNPAIRED = { eventId: null, position: null, remainingSeconds: null, displayTime: null };

/** With `repeat`, a slot also takes the level it holds already, so that the clash comes to light. */
export function accepts(
  chain: SlotChain,
  targetLevel: number,
  { chaining, repeat = false }: { chaining: boolean; repeat?: boolean },
): boolean {
  const { observedLevel } = chain.slot;
  if (observedLevel === null) return false;
  const isNextLevel = targetLevel === observedLevel + 1;
  if (!isOccupied(chain)) return isNextLevel;
  return (chaining && extendsChain(chain, targetLevel)) || (repeat && isNextLevel);
}

/** Answers false, and voids the slot, when the entry does not go on top of what the slot holds. */
export function bindToChain(chain: SlotChain, { entry, targetLevel }: BoundEntry, matchedBy: string): boolean {
  if (isOccupied(chain) && !extendsChain(chain, targetLevel)) {
    chain.bound = [];
    chain.isVoided = true;
    return false;
  }
  const { eventId, position, remainingSeconds, displayTime } = matchedBy === MARKER_SET_MATCHED_BY ? UNPAIRED : entry;
  chain.bound.push({ eventId, position, remainingSeconds, displayTime, matchedBy, targetLevel });
  return true;
}

function isOccupied({ bound, isVoided }: SlotChain): boolean {
  return isVoided || bound.length > 0;
}

function extendsChain({ slot, bound }: SlotChain, targetLevel: number): boolean {
  return !slot.empty && bound.at(-1)?.targetLevel === targetLevel - 1;
}
