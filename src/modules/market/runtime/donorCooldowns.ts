/*
 * Keeps donors from being visited for a while, on two grounds: a page read that brought nothing,
 * which rests them across cycles, and data hub readings of zero free merchants, which are judged
 * afresh in each cycle. beginCycle merges both into one map of end times for the decision to use;
 * learnFrom then takes that decision, extends the lasting map and logs the rests that came from
 * the hub. The lasting map lives in the closure, so one instance has to serve all cycles.
 */
import type { DataHubReader } from '../../dataHub/dataHubReader.ts';
import { DATUM } from '../../dataHub/datums.ts';
import { type DonorSkipCode, isDonorSkip, MARKET_DONOR_SKIP, type MarketDecision } from '../decide/decisionTypes.ts';
import type { MarketVillageInput } from '../decide/villageInput.ts';
import { log, villageLabel } from '../marketLog.ts';
import type { PageReads } from '../page/marketplaceRead.ts';

/** Spares the visits to donors that had nothing to give, or whose merchants somebody has just seen away. */
export type DonorCooldowns = { beginCycle(villages: readonly MarketVillageInput[], nowMs: number): CycleCooldowns };

type CycleCooldowns = {
  /** By village, when its rest ends. */
  until: ReadonlyMap<string, number>;
  /**
   * Takes the decision of the same cycle. What it learns shows up in `until` only after the next
   * beginCycle.
   */
  learnFrom(decision: MarketDecision, pageReads: PageReads): void;
};

const DONOR_COOLDOWN_MS = 15 * 60_000;
const HUB_MERCHANTS_MAX_AGE_MS = 10 * 60_000;
const HUB_MERCHANT_DATUMS = [DATUM.MERCHANTS, DATUM.STATS_MERCHANTS];

const UNPRODUCTIVE_DONOR_SKIPS: readonly DonorSkipCode[] = [
  MARKET_DONOR_SKIP.READ_FAILED,
  MARKET_DONOR_SKIP.MERCHANTS_UNREADABLE,
  MARKET_DONOR_SKIP.NO_FREE_MERCHANTS,
  MARKET_DONOR_SKIP.STOCK_UNKNOWN,
  MARKET_DONOR_SKIP.CAPACITY_UNKNOWN,
  MARKET_DONOR_SKIP.RESERVE_UNKNOWN,
  MARKET_DONOR_SKIP.NOTHING_ABOVE_RESERVE,
];

export function createDonorCooldowns(readDataHub: DataHubReader['read']): DonorCooldowns {
  const donorCooldownUntil = new Map<string, number>();

  return {
    beginCycle(villages, nowMs) {
      // A rest that ends exactly now is over. Deleting the current entry while iterating a Map is
      // allowed.
      for (const [id, end] of donorCooldownUntil) if (end <= nowMs) donorCooldownUntil.delete(id);
      const until = new Map(donorCooldownUntil);
      const hubLines = new Map<string, string>();
      for (const village of villages) {
        const seen = readHubMerchants(village.id);
        const end = seen && seen.atMs + HUB_MERCHANTS_MAX_AGE_MS;
        // The hub can only prolong a rest. A reading three minutes old rests the donor for seven
        // more; if its own rest ends later, that stays and no hub line is prepared.
        if (!end || end <= (until.get(village.id) ?? 0)) continue;
        until.set(village.id, end);
        const evidence = `${seen.datum} from ${seen.source?.module ?? 'unknown'}, ${Math.round(seen.ageMs / 1_000)}s old`;
        hubLines.set(
          village.id,
          `Data hub: ${villageLabel(village)} has 0 free merchants (${evidence}); Marketplace not opened.`,
        );
      }

      return {
        until,
        learnFrom({ skips }, pageReads) {
          for (const { donorId, code } of skips.filter(isDonorSkip)) {
            const line = code === MARKET_DONOR_SKIP.DONOR_COOLDOWN && hubLines.get(donorId);
            // A donor may be skipped for several receivers; delete returns true just once, so the
            // line appears once a cycle.
            if (line && hubLines.delete(donorId)) log(line);
            // The same codes without a page read in this cycle start no rest, as no visit was
            // wasted.
            const wasInVain = UNPRODUCTIVE_DONOR_SKIPS.includes(code) && pageReads.has(donorId);
            if (wasInVain) donorCooldownUntil.set(donorId, nowMs + DONOR_COOLDOWN_MS);
          }
        },
      };
    },
  };

  /** The newest reading, if it and all of the same moment show no free merchant. */
  function readHubMerchants(villageId: string) {
    const readings = HUB_MERCHANT_DATUMS.flatMap((datum) => {
      const reading = readDataHub({ villageId, datum, maxAgeMs: HUB_MERCHANTS_MAX_AGE_MS });
      return reading.ok ? { ...reading, datum, atMs: Date.parse(reading.observedAt) } : [];
    });
    // Without readings this is -Infinity and with an unparseable time NaN. Either way `newest` is
    // empty, `every` is true and newest[0] is undefined.
    const newestAtMs = Math.max(...readings.map(({ atMs }) => atMs));
    const newest = readings.filter(({ atMs }) => atMs === newestAtMs);
    return newest.every(({ value }) => value.available === 0) ? newest[0] : undefined;
  }
}
