export const rallyPointStates = {
  farmListTab: ['shown', 'missing'],
  /** What the send form's button leads to, and when. */
  sending: ['accepted', 'refused', 'slow'],
  confirming: ['quick', 'slow'],
} as const;
