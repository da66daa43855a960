import { createListeners } from '../utils/listeners.ts';

/** A scan that found attacks on the account which no scan had seen before. */
export type NewAttackEvent = {
  newAttackCount: number;
  /** When the scan was made, in milliseconds since the epoch. */
  at: number;
  /** The village that is attacked first. */
  villageName: string | null;
  /** When, by the game's own clock. */
  arrival: string | null;
};

export const NEW_ATTACK_EVENT = 'attackProtection:newAttack';

const newAttacks = createListeners<[NewAttackEvent]>();

/** Tells everybody at once, in the order in which they subscribed. */
export const emitNewAttackEvent: (event: NewAttackEvent) => void = newAttacks.notify;

/** Answers the function that ends the subscription. */
export const onNewAttackEvent: (listener: (event: NewAttackEvent) => void) => () => void = newAttacks.add;
