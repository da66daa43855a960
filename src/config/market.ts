/*
 * Describes the market settings of a village and supplies the starting values, which createConfig
 * puts under `market`. Each call builds a new object, so two configurations never share the
 * village table or the interval.
 */
import type { Range } from './timing.ts';

export type MarketResource = 'lumber' | 'clay' | 'iron' | 'crop';

export type MarketOfferTemplate = {
  giveResource: MarketResource;
  giveAmount: number;
  wantResource: MarketResource;
  wantAmount: number;
  positions: number;
};

/**
 * Records may lack both offer fields, so a reader has to cope with undefined there.
 */
export type MarketVillageSwitches = {
  give: boolean;
  receive: boolean;
  offers?: boolean;
  offerTemplates?: MarketOfferTemplate[];
};

/**
 * Trading starts switched off, in dry-run and with offers off, so each has to be turned on
 * separately.
 */
export const marketDefaults = () => ({
  enabled: false,
  mode: 'dry-run' as 'dry-run' | 'live',
  starvationAlertHours: 6,
  starvationTargetHours: 12,
  donorReservePercent: 30,
  marginMinPercent: 10,
  marginMaxPercent: 30,
  needDelayMinMinutes: 2,
  needDelayMaxMinutes: 8,
  starvationMinDelaySeconds: 30,
  donorGapMinMinutes: 1,
  donorGapMaxMinutes: 3,
  checkIntervalMinutes: [5, 10] as Range,
  villages: {} as Record<string, MarketVillageSwitches>,
  offersMode: 'off' as 'off' | 'dry-run' | 'live',
  useStorageThreshold: false,
  storageThresholdPercent: 60,
  offersCheckMinMinutes: 45,
  offersCheckMaxMinutes: 75,
});
