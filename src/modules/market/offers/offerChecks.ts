/*
 * Decides when a village's offers are worth reading again, and keeps that plan in memory for each
 * village. A pass first calls pruneOfferChecks, which also fixes the settings that the plans of
 * this pass are tied to, then asks which checks are due, and plans the next one after a visit.
 * Apart from that, a look at the outgoing merchants can bring a planned check forward. Both maps
 * are keyed by village id and lose their idle villages with the pruning.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { type Coordinates, isSameTile } from '../../../utils/worldMap.ts';
import { coordinatesOf } from '../decide/villageInput.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import type { MarketContext } from '../marketContext.ts';
import { log } from '../marketLog.ts';
import type { SendPageGroup } from '../page/deliveryLists.ts';
import { MARKET_SETTINGS_DEFAULTS } from '../settings/marketFields.ts';
import { formatClock, formatWhyDetail } from '../why/format.ts';
import { offersHead } from './offerNotes.ts';
import { settleableAt, unsettledOffers } from './offerPauses.ts';
import { dropIdleVillages, isOfferGroupActive } from './offerRows.ts';
import type { OffersProjection } from './offersTypes.ts';

/** When each village's offer tab is worth a visit. One that has no check yet is due. */
export type OfferChecks = {
  isOfferCheckDue(villageId: string): boolean;
  /** `settled` counts the unverified offers that the visit has settled. */
  scheduleNextOfferCheck(village: VillageRecord, journal: readonly MarketJournalEntry[], settled: number): void;
  /** Merchants on their way to a stranger are the only sign on the send tab that an offer was taken. */
  noteOutgoingForOffers(village: VillageRecord, page: { outgoing: SendPageGroup | null }): void;
  /** Forgets the checks of villages that offer nothing, and those planned by settings that have changed since. */
  pruneOfferChecks(): void;
  project(): OffersProjection['checks'];
};

/**
 * `nextAt` is a time in milliseconds. A non-null `early` makes the check due whatever `nextAt`
 * says.
 */
type OfferCheck = {
  nextAt: number;
  early: typeof OFFER_ACCEPTED | null;
  /** The owner's settings, as text. */
  plannedBy: string;
};

/**
 * The arrival is kept as a point in time, not as seconds left, so that sightings from different
 * page loads can be compared.
 */
type Sighting = Coordinates & { resourcesKey: string; arrivalAtMs: number };

const OFFER_ACCEPTED = 'offer-accepted-seen';
/**
 * Three minutes. It serves both as the greatest gap between two sightings of one transport and as
 * the time a sighting is kept after its arrival.
 */
const FOREIGN_TRANSPORT_ARRIVAL_TOLERANCE_MS = 180_000;

export function createOfferChecks(context: MarketContext): OfferChecks {
  const { now, getSettings } = context;
  const offerChecks = new Map<string, OfferCheck>();
  const seenForeignTransports = new Map<string, Sighting[]>();
  /** As the pass began with them: its checks know nothing of a later change. */
  let passSettings = getSettings();

  return {
    isOfferCheckDue(villageId) {
      const check = offerChecks.get(villageId);
      return !check || check.early !== null || now() >= check.nextAt;
    },
    scheduleNextOfferCheck(village, journal, settled) {
      // If offers were switched off during the visit, the existing plan stays untouched.
      if (!mayOffersRun(context)) return;
      const { nextAt, when } = settled > 0 ? atOnce() : later(unsettledOffers(journal, village.id));
      // Replacing the entry also clears `early`. The settings are those from the start of the
      // pass, so a change made during the visit shows as a difference at the next pruning and the
      // village becomes due.
      offerChecks.set(village.id, { nextAt, early: null, plannedBy: settingsFor(village.id) });
      log(`${offersHead(village)}: next check at ${when}.`);
    },
    noteOutgoingForOffers(village, { outgoing }) {
      const settings = getSettings();
      if (settings.offersMode === 'off' || !isOfferGroupActive(settings, village.id) || !outgoing) return;
      // Sightings are stored before the conditions below are tested. Otherwise a transport seen
      // while no check was planned would pass for new later and trigger a needless early check.
      const to = noteSightings(village.id, outgoing).map(({ x, y }) => ({ x, y }));
      const check = offerChecks.get(village.id);
      // There is nothing to bring forward if the village has no plan, is already marked early or
      // is due anyway.
      if (to.length === 0 || !check || check.early || check.nextAt <= now()) return;
      check.early = OFFER_ACCEPTED;
      const why = `merchants went to another player's village [${OFFER_ACCEPTED}]`;
      log(`${offersHead(village)}: checking early, ${why}.${formatWhyDetail({ to })}`);
    },
    pruneOfferChecks() {
      // A clone, so that later changes to the settings object can't slip into plans made during
      // this pass. It must be taken before the loop, because settingsFor reads it.
      passSettings = structuredClone(getSettings());
      dropIdleVillages(offerChecks, passSettings);
      dropIdleVillages(seenForeignTransports, passSettings);
      for (const [villageId, { plannedBy }] of offerChecks) {
        if (plannedBy !== settingsFor(villageId)) offerChecks.delete(villageId);
      }
    },
    project() {
      // A village without a marketplace is passed over until it is asked again, whatever was planned for it.
      const absent = context.absentMarketplaces();
      // Villages known only as lacking a marketplace are listed too, with the time held for them.
      // Where both times exist the later one counts: 500 and 900 give 900.
      return [...new Set([...offerChecks.keys(), ...absent.keys()])].map((villageId) => {
        const { nextAt = 0, early = null } = offerChecks.get(villageId) ?? {};
        return { villageId, nextCheckAtMs: Math.max(nextAt, absent.get(villageId) ?? 0), early };
      });
    },
  };

  function settingsFor(villageId: string): string {
    // Only the village's own part is kept beside the common settings, so a change to one village
    // doesn't discard the plans of the others.
    const { villages, ...common } = passSettings;
    return JSON.stringify([common, villages[villageId]]);
  }

  function atOnce() {
    // The check is due as soon as it is planned, since isOfferCheckDue accepts a time equal to
    // now.
    return { nextAt: now(), when: 'the next MARKET cycle, an unverified offer was settled [unverified-settled]' };
  }

  function later(unsettled: readonly MarketJournalEntry[]) {
    const settings = getSettings();
    // If the minimum exceeds the maximum, both bounds come from the defaults, never one of each.
    const isWindow = settings.offersCheckMinMinutes <= settings.offersCheckMaxMinutes;
    const { offersCheckMinMinutes: min, offersCheckMaxMinutes: max } = isWindow ? settings : MARKET_SETTINGS_DEFAULTS;
    // A random point in the window: with bounds of 10 and 20 and a draw of 0.5 it is 15 minutes,
    // or 900,000 ms, from now.
    const regularAt = now() + Math.round((min + context.random() * (max - min)) * 60_000);
    // Times already past are dropped, or they would make the village due over and over. With none
    // left the minimum is Infinity, and the regular time wins below.
    const settleAt = Math.min(...unsettled.flatMap((entry) => settleableAt(entry) ?? []).filter((at) => at > now()));
    if (regularAt <= settleAt) return { nextAt: regularAt, when: `${formatClock(regularAt)} [scheduled]` };
    const when = `${formatClock(settleAt)}, when the unverified offer can be settled [unverified-settle]`;
    return { nextAt: settleAt, when };
  }

  /** Answers those that are new. */
  function noteSightings(villageId: string, { transports }: SendPageGroup): Sighting[] {
    const ownPlaces = context.getOwnVillages().map(coordinatesOf);
    // Old sightings are forgotten here, and the shortened list is stored again further down.
    const known = (seenForeignTransports.get(villageId) ?? []).filter(
      ({ arrivalAtMs }) => arrivalAtMs + FOREIGN_TRANSPORT_ARRIVAL_TOLERANCE_MS >= now(),
    );
    const fresh = transports
      .flatMap(({ coordinates, arrivalInSeconds, resources, resourcesMissingAsZero }) => {
        // Without a target or an arrival time a transport can't be recognised again, and one to an
        // own village says nothing about offers.
        if (!coordinates || arrivalInSeconds === null || ownPlaces.some((own) => isSameTile(own, coordinates)))
          return [];
        // The goods as text, so that they can be compared with a plain equality.
        const resourcesKey = JSON.stringify(resources ?? resourcesMissingAsZero);
        return { ...coordinates, resourcesKey, arrivalAtMs: now() + arrivalInSeconds * 1_000 };
      })
      .filter((sighting) => !known.some((earlier) => isSameTransport(earlier, sighting)));
    seenForeignTransports.set(villageId, [...known, ...fresh]);
    return fresh;
  }
}

/**
 * Asks the current state on each call, so callers can use it again after an await.
 */
export function mayOffersRun({ isBotRunning, isMarketEnabled, getSettings }: MarketContext): boolean {
  return isBotRunning() && isMarketEnabled() && getSettings().offersMode !== 'off';
}

function isSameTransport(one: Sighting, other: Sighting): boolean {
  // Arrivals worked out from different page loads may differ a little. A gap of 180,000 ms still
  // counts as the same transport, one millisecond more doesn't.
  const isSameTime = Math.abs(one.arrivalAtMs - other.arrivalAtMs) <= FOREIGN_TRANSPORT_ARRIVAL_TOLERANCE_MS;
  return isSameTime && isSameTile(one, other) && one.resourcesKey === other.resourcesKey;
}
