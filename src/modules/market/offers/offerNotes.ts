/*
 * Logs why offers are not made, and stays quiet while the reason is the same. `noteOffers` does
 * this through one map from a key to its last reason: `pass` for the whole run, `village:<id>` for
 * a village and `row:<id>:<rowKey>` for a row. The callers build the full text beforehand, but
 * only the reason is compared, so changed figures alone cause no new line. Pruning forgets keys
 * whose village or row no longer takes part, and a reason that shows up there later is logged
 * again.
 */
import { toIso } from '../../../utils/isoTime.ts';
import type { MarketContext, OffersHeldBack } from '../marketContext.ts';
import { log, villageLabel } from '../marketLog.ts';
import { formatWhyDetail } from '../why/format.ts';
import { describeOfferRowReason, describeOfferVillageReason } from '../why/reasonTexts.ts';
import { MARKET_OFFER_REASON, type MarketOfferReason } from './offerDecision.ts';
import type { RowPause } from './offerPauses.ts';
import { describeOfferRow, findOfferRow, isOfferGroupActive } from './offerRows.ts';
import type { LastOfferRead, OfferDecisionRow } from './offersTypes.ts';

/** Why no offer was made: a line whenever a reason changes, and none while it stays. */
export type OfferNotes = {
  noteOffersPass(reason: OffersIdleReason, detail?: string): void;
  noteActivePass(villages: number): void;
  noteOfferVillage(read: LastOfferRead, pausedRows: ReadonlyMap<string, RowPause>): void;
  pruneOfferNotes(): void;
};

type OffersIdleReason = OffersHeldBack | 'offers-off' | 'no-group-enabled' | 'no-marketplace';

const OFFERS_IDLE_TEXT: Record<OffersIdleReason, string> = {
  'offers-off': 'offers mode is off',
  'no-group-enabled': 'no current village has an offer group switched on with rows',
  'no-marketplace': 'every village with an offer group has no Marketplace (rechecked every 6 h)',
  'market-off': 'MARKET is off',
  'execution-not-allowed': 'execution is not allowed (inspection mode or another device is the executor)',
  'long-break': 'MARKET is on a long break',
  'dodge-reserved': 'the page is reserved for AutoDodge',
};

const ALL_ROWS_FULL = 'all-rows-full';

export function createOfferNotes({ getSettings }: Pick<MarketContext, 'getSettings'>): OfferNotes {
  const offerNotes = new Map<string, string | null>();

  return {
    noteOffersPass(reason, detail = '') {
      // With the mode off, other idle reasons are dropped. They share the `pass` key, so letting
      // them in would make the log alternate between them and `offers-off`.
      if (reason !== 'offers-off' && getSettings().offersMode === 'off') return;
      noteOffers('pass', reason, `Offers not running: ${OFFERS_IDLE_TEXT[reason]}${detail} [${reason}].`);
    },
    noteActivePass(villages) {
      const mode = getSettings().offersMode;
      const text = `Offers pass ${mode}: ${villages} village group(s) switched on with rows.`;
      // Mode and count are part of the reason, so going from `active:live:2` to `active:live:3`
      // gives a new line, and so does coming back from an idle reason.
      noteOffers('pass', `active:${mode}:${villages}`, text);
    },
    noteOfferVillage({ villageId: id, villageName: name, reason, rows }, pausedRows) {
      const head = offersHead({ id, name });
      if (reason) {
        noteOffers(`village:${id}`, reason, `${head}: nothing decided — ${describeOfferVillageReason(reason)}.`);
        // The rows' remembered reasons stay untouched here, so a row that has the same reason
        // after the village trouble is not logged twice.
        return;
      }
      // `every` is true for an empty list, so the length check keeps a village without rows from
      // being called full.
      const isFull = rows.length > 0 && rows.every(({ missing }) => missing === 0);
      const counts = rows.map(({ openCount, template }) => `open ${openCount}/${template.positions}`).join(', ');
      const fullText = `${head}: every row is full (${counts}) [${ALL_ROWS_FULL}].`;
      // A null reason logs nothing but overwrites the old one, so the village is reported again
      // when its rows next fill up.
      noteOffers(`village:${id}`, isFull ? ALL_ROWS_FULL : null, fullText);
      for (const row of rows) {
        const { reason: why, rowKey } = row;
        const text = why ? `${head}: ${describeUnplaced(row, why, pausedRows.get(rowKey))}` : '';
        noteOffers(`row:${id}:${rowKey}`, why, text);
      }
    },
    pruneOfferNotes() {
      const settings = getSettings();
      for (const key of offerNotes.keys()) {
        // `row:1:lumber:1000>iron:900` gives village `1` and row key `lumber:1000>iron:900`, whose
        // own colons are kept. `village:1` gives no row key, and `pass` does not match at all and
        // is therefore never pruned. A village id must not contain a colon.
        const [, villageId, rowKey] = /^\w+:([^:]+)(?::(.+))?$/.exec(key) ?? [];
        if (!villageId) continue;
        const takesPart =
          isOfferGroupActive(settings, villageId) && (!rowKey || findOfferRow(settings, villageId, rowKey));
        if (!takesPart) offerNotes.delete(key);
      }
    },
  };

  function noteOffers(key: string, reason: string | null, text: string): void {
    if (reason && reason !== offerNotes.get(key)) log(text);
    offerNotes.set(key, reason);
  }
}

export const offersHead = (village: { id: string; name: string | null }): string => `${villageLabel(village)} (offers)`;

function describeUnplaced(
  { rowKey, template, reasonDetail }: OfferDecisionRow,
  reason: MarketOfferReason,
  pause: RowPause | undefined,
): string {
  // A pause explains the row better than stock figures do, so its end time replaces them when
  // there is one.
  const { numbers, detail } = pause ? pauseFigures(pause) : stockFigures(reasonDetail);
  const why = describeOfferRowReason(reason, numbers && ` (${numbers})`);
  return `${describeOfferRow(template)} not placed — ${why}.${formatWhyDetail({ rowKey, ...detail })}`;
}

function stockFigures(detail: OfferDecisionRow['reasonDetail']) {
  const figures = Object.entries(detail ?? {}).map(([name, value]) => `${name} ${value}`);
  return { numbers: figures.join(', '), detail };
}

function pauseFigures({ reason, endsAtMs }: RowPause) {
  // A pause without a known end gets no figures, since null cannot be turned into a time.
  if (endsAtMs === null) return stockFigures(null);
  const end = toIso(endsAtMs);
  // An unverified pause does not end by the clock alone, so its time is worded as the earliest
  // moment and not as the end.
  return reason === MARKET_OFFER_REASON.UNVERIFIED_PAUSE
    ? { numbers: `not before ${end}, at the next Offer-tab read`, detail: { notBefore: end } }
    : { numbers: `until ${end}`, detail: { until: end } };
}
