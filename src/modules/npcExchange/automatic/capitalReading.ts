/*
 * Chooses between two sources for the capital's stock and returns one reading for the forecast.
 * The hub's figures are used only when both stock and capacity are there, are plausible and are
 * newer than the live status.
 */
import { asInteger, within } from '../../../utils/readers.ts';
import type { DataHubReader } from '../../dataHub/dataHubReader.ts';
import type { CapitalReading } from './visitForecast.ts';
import { log } from './workerState.ts';

export type CapitalReadingSources = {
  getCapitalSnapshot: (villageId: string) => CapitalReading | null;
  readDataHub: DataHubReader['read'];
};

const HUB_CAPITAL_STOCK_MAX_AGE_MS = 150_000;

const NO_PRODUCTION = { netCrop: null, netCropObservedAt: null };

/** The live status's reading of the capital, with the hub's stock in its place where that is newer. */
export function createCapitalReader({ getCapitalSnapshot, readDataHub }: CapitalReadingSources) {
  // The time of the hub reading last logged, so that repeated calls don't repeat the line.
  let loggedAt: string | null = null;

  return function readCapital(villageId: string): CapitalReading | null {
    const live = getCapitalSnapshot(villageId);
    const stock = readDataHub({ villageId, datum: 'stock', maxAgeMs: HUB_CAPITAL_STOCK_MAX_AGE_MS });
    const capacity = readDataHub({ villageId, datum: 'capacity', maxAgeMs: HUB_CAPITAL_STOCK_MAX_AGE_MS });
    if (!stock.ok || !capacity.ok || !areAtLeast(0, stock.value) || !areAtLeast(1, capacity.value)) return live;

    // The older of the two times stands for both, so the reading never passes for fresher than its
    // older half.
    const { observedAt, ageMs } = Date.parse(capacity.observedAt) < Date.parse(stock.observedAt) ? capacity : stock;
    // On a tie the live reading stays.
    if (live && Date.parse(live.observedAt) >= Date.parse(observedAt)) return live;
    if (loggedAt !== observedAt) {
      const origin = `${stock.source?.module ?? 'unknown'}, ${Math.round(ageMs / 1_000)}s old`;
      log.info(`Data hub: capital stock from ${origin}, newer than live status; used for the Smart forecast`);
    }
    loggedAt = observedAt;
    // The hub's part has no production, so the live one is carried over; it keeps its own time of
    // observation.
    const production = live?.production ?? NO_PRODUCTION;
    return { observedAt, resources: stock.value, capacity: capacity.value, production };
  };
}

/**
 * An amount that can't be read as an integer fails as well.
 */
function areAtLeast(least: number, amounts: Readonly<Record<string, number>>): boolean {
  return Object.values(amounts).every((amount) => within(least, Infinity, asInteger)(amount) !== null);
}
