/*
 * Runs the offers pass of the market: it picks the villages that take part, reads the offers of
 * those whose check is due, and in live mode goes on to create what the read has planned. The maps
 * in the factory outlive a pass, so the status and the next pass build on the last reads. Each
 * pass begins with the pruning in beginPass, because the question of which checks are due relies
 * on it. A visit then goes from the read through the journal, log and status to the creation, and
 * ends by planning the next check.
 */
import type { VillageRecord } from '../../../config/village.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { CycleInputs, MarketContext, MarketOffers } from '../marketContext.ts';
import { log, villageLabel } from '../marketLog.ts';
import type { OffersMode } from '../settings/marketFields.ts';
import { createOfferChecks, mayOffersRun } from './offerChecks.ts';
import { offerJournalEntries } from './offerJournalEntries.ts';
import { createOfferNotes } from './offerNotes.ts';
import { pausedOfferRows } from './offerPauses.ts';
import { countPositions, describeOfferRow, dropIdleVillages, isOfferGroupActive } from './offerRows.ts';
import type { LastOfferRead, OffersPassResult } from './offersTypes.ts';
import type { OfferTab } from './tab/offerTab.ts';
import { createVillageOffers, type OfferCounts, type VisitEnd } from './villageOffers.ts';
import { type DecidedVillage, type OfferVisit, readVillageOffers, type UndecidedVillage } from './villageRead.ts';

/**
 * The running tally of one pass. Nothing here adds to `counts`; the one object goes to
 * createVillageOffers with each village of a live pass.
 */
type Pass = { mode: OffersMode; inputs: CycleInputs; villages: number; planned: number; counts: OfferCounts };

/** Holds each village's open offers at the owner's number. One too many locks real goods, so every doubt is a no. */
export function createMarketOffers(context: MarketContext, offerTabOn: (page: GamePage) => OfferTab): MarketOffers {
  const notes = createOfferNotes(context);
  const checks = createOfferChecks(context);
  // Keyed by village id and read by projectOffers. A live visit writes its village twice: after
  // the read, and again with the figures after creating.
  const lastOffers = new Map<string, LastOfferRead>();
  const offerReasons = new Map<string, string | null>();
  // Null until the first pass, so a first pass in live mode counts as newly live.
  let lastMode: OffersMode | null = null;

  return {
    noteOffersPass: notes.noteOffersPass,
    noteOutgoingForOffers: checks.noteOutgoingForOffers,
    async runOffersPass(page, inputs, journal, { pageUsed, forceOffersCheck }) {
      const mode = context.getSettings().offersMode;
      const takingPart = beginPass(mode, inputs);
      // Null means that no village takes part. If some do but none is due, the answer is a result
      // with zero villages instead.
      if (takingPart.length === 0) return null;
      const pass = { mode, inputs, villages: 0, planned: 0, counts: { offered: 0, unverified: 0, refused: 0 } };

      // Which villages are due is settled here once, before the first visit; a forced check takes
      // them all.
      for (const village of takingPart.filter(({ id }) => forceOffersCheck || checks.isOfferCheckDue(id))) {
        // Asked again before each village, since the owner can switch something off while a visit
        // is awaited. Stopping here doesn't count as yielding.
        if (!mayOffersRun(context)) break;
        // With an unused page the first village is visited even if someone more urgent waits, so a
        // pass can't give way for ever without reading anything.
        if ((pageUsed || pass.villages > 0) && context.hasHigherPriorityWaiter()) return resultOf(pass, true);
        const end = await visitVillage({ context, page, tab: offerTabOn(page), village, journal }, pass);
        if (end === 'yielded') return resultOf(pass, true);
      }
      return resultOf(pass, false);
    },
    // The status gets a clone, so a caller can't alter the stored reads. Reads and checks of
    // villages that are no longer owned or have no active group are left out, and with the mode
    // off both lists are empty.
    projectOffers() {
      const mode = context.getSettings().offersMode;
      const listed = new Set(withActiveGroup(context.getOwnVillages()).map(({ id }) => id));
      const isListed = ({ villageId }: { villageId: string }) => listed.has(villageId);
      const villages = structuredClone([...lastOffers.values()].filter(isListed));
      return { mode, effectiveMode: mode, villages, checks: checks.project().filter(isListed) };
    },
  };

  function withActiveGroup(villages: readonly VillageRecord[]): VillageRecord[] {
    const settings = context.getSettings();
    return settings.offersMode === 'off' ? [] : villages.filter(({ id }) => isOfferGroupActive(settings, id));
  }

  /** Answers the villages that take part; where there is none, the log says why. */
  function beginPass(mode: OffersMode, { rawVillages }: CycleInputs) {
    // Compared before lastMode is overwritten on the next line: off to live is true, live to live
    // is false.
    const isNewlyLive = mode === 'live' && lastMode !== mode;
    lastMode = mode;
    // The cleaning up comes before the early outcomes below, so it also happens when the mode is
    // off or nobody takes part.
    dropIdleVillages(lastOffers, context.getSettings());
    notes.pruneOfferNotes();
    checks.pruneOfferChecks();

    const active = withActiveGroup(rawVillages);
    const absent = context.absentMarketplaces();
    const takingPart = active.filter(({ id }) => !absent.has(id));
    // The first reason that fits is told. `active` is needed beside `takingPart` to tell a missing
    // group from a missing marketplace.
    if (mode === 'off') notes.noteOffersPass('offers-off');
    else if (takingPart.length === 0) notes.noteOffersPass(active.length === 0 ? 'no-group-enabled' : 'no-marketplace');
    else {
      notes.noteActivePass(takingPart.length);
      if (isNewlyLive) log('Offers mode LIVE: planned offers are created on the Offer tab.');
    }
    return takingPart;
  }

  async function visitVillage(visit: OfferVisit, pass: Pass): Promise<VisitEnd> {
    const { village, journal } = visit;
    const outcome = await readVillageOffers(visit, pass.inputs);
    // Leaves before anything is counted, stored or scheduled, so the village keeps the check it
    // had.
    if (outcome === 'interrupted') return 'yielded';
    const record = tellRead(visit, outcome, pass.mode);
    pass.villages += 1;
    pass.planned += record.plannedOffers;

    // A null reason marks a village that was decided; only then are there rows to create from.
    if (outcome.reason === null && pass.mode === 'live') {
      const { end, read } = await createVillageOffers(visit, outcome, pass.counts);
      const rows = record.rows.map((row) => {
        const { openCount, missing } = countPositions(row.template, read.offers);
        // What is still to be created, measured against the read after the visit. With 1 open and
        // 2 planned, a later read that shows 2 open leaves 1 + 2 - 2 = 1. The floor of 0 covers
        // more open offers than expected.
        return { ...row, openCount, missing, planned: Math.max(0, row.openCount + row.planned - openCount) };
      });
      const plannedOffers = rows.reduce((total, { planned }) => total + planned, 0);
      const { merchants, offers: openOffers } = read;
      lastOffers.set(village.id, { ...record, rows, plannedOffers, merchants, openOffers });
      // Any other end skips the scheduling below, so the earlier check stands as it was.
      if (end !== 'done') return end;
    }
    checks.scheduleNextOfferCheck(village, journal.entries, outcome.settled ?? 0);
    return 'done';
  }

  /** To the journal, the log and the status. */
  function tellRead({ village, journal }: OfferVisit, outcome: DecidedVillage | UndecidedVillage, mode: OffersMode) {
    const decided = outcome.reason === null ? outcome : null;
    // Null merchants and offers mean that there was no read, whereas an undecided village simply
    // gets no rows and zero planned offers.
    const record: LastOfferRead = {
      villageId: village.id,
      villageName: village.name || null,
      readAt: context.now(),
      reason: outcome.reason,
      merchants: outcome.read?.merchants ?? null,
      openOffers: outcome.read?.offers ?? null,
      rows: decided?.decision.rows ?? [],
      plannedOffers: decided?.decision.plannedOffers ?? 0,
    };
    const entries = offerJournalEntries(record, {
      journal: journal.entries,
      lastReasons: offerReasons,
      requestedMode: mode,
    });
    if (entries.length > 0) journal.record(entries);
    // A pause that this very read has settled has no end left to tell.
    notes.noteOfferVillage(record, pausedOfferRows(journal.entries, village.id, record.readAt));
    lastOffers.set(village.id, record);

    const plans = mode === 'live' ? 'LIVE plans' : 'DRY-RUN would create';
    // Rows without a plan stay out of the log; their reasons are in the record.
    for (const { planned, template, openCount } of record.rows.filter((row) => row.planned > 0)) {
      const offers = `${planned} × ${describeOfferRow(template)}`;
      log(`${plans} ${offers} in ${villageLabel(village)} (open ${openCount}/${template.positions}).`);
    }
    return record;
  }
}

function resultOf({ mode, villages, planned, counts }: Pass, yielded: boolean): OffersPassResult {
  // Spreading `false` adds nothing, so the counts appear in the result of a live pass only.
  return { requestedMode: mode, effectiveMode: mode, villages, planned, yielded, ...(mode === 'live' && counts) };
}
