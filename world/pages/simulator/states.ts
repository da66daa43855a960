export const simulatorStates = {
  opensOn: ['combat', 'travelTimes'],
  /** Left over: a result stands there before anybody simulated. */
  results: ['empty', 'leftOver'],
  simulate: ['quick', 'slow', 'ignored'],
  /** Differing: the form offers a stronger hero than the page's data know. */
  heroInputs: ['right', 'differing'],
  healthLine: ['english', 'otherLanguage'],
} as const;
