export const simulatorStates = {
  opensOn: ['combat', 'travelTimes'],
  /** Left over: a result stands there before anybody simulated. */
  results: ['empty', 'leftOver'],
  simulate: ['quick', 'slow', 'ignored'],
} as const;
