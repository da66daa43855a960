/**
 * Holds the shape of an amount per resource and the starting values for the exchange, which
 * createConfig puts under `npcExchange`.
 */
export type ResourceAmounts = { lumber: number; clay: number; iron: number; crop: number };

/**
 * The exchange itself starts enabled and live, but its automatic part is off. The ratio weights of
 * 1, 1, 1 and 0 leave crop without a share.
 */
export const npcExchangeDefaults = () => ({
  enabled: true,
  mode: 'live' as 'confirm-dry-run' | 'live',
  auto: {
    enabled: false,
    checkIntervalMinutesRange: { min: 20, max: 40 },
    minimumCropToExchange: 5_000,
    cropFillPercentToExchange: 80,
    scheduleMode: 'smart' as 'smart' | 'timer',
    smart: { maxIntervalMinutes: 180 },
  },
  targetDistribution: {
    mode: 'ratio' as 'ratio' | 'exact',
    ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 0 },
    exactTargets: { lumber: 1, clay: 1, iron: 1, crop: 0 },
  },
});
