export const statisticsStates = {
  /** What the bare address shows. */
  opensOn: ['overview', 'resources'],
  table: ['shown', 'late', 'missing'],
  rows: ['readable', 'noVillage', 'cellMissing'],
  overviewTab: ['shown', 'hidden'],
} as const;
