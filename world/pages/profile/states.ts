/**
 * Lists the switch positions for the profile's data and speed.
 */
export const profileStates = {
  data: ['right', 'otherCapital', 'noCapital', 'twoCapitals', 'unknownVillage', 'otherPlayer'],
  answer: ['quick', 'slow'],
} as const;
