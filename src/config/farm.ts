export type FarmingStrategy = 'roi' | 'bounty' | 'hybrid';

export const farmDefaults = () => ({
  farmingStrategy: 'roi' as FarmingStrategy,
  accountFarmListCount: 7,
  recentlySentCooldownMinutes: 4,
  /** Lists in which a target whose last raid was won with losses may still be raided. */
  farmSafety: { oasisFarmListNames: ['оази тундра'] },
  farmTimeouts: { minSchedulerSleepMs: 8_000 },
  farmScout: { maxQueued: 10 },
});
