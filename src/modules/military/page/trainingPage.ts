/*
 * Reads a training building's page into an observation the planning code can use. The in-page
 * reader and the stock bar deliver raw evidence, and the normalizing functions turn it into
 * numbers without touching the page again. A value that can't be read becomes null rather than a
 * guess, and one unreadable queue timer makes the whole queue unknown. Nothing is kept between
 * calls.
 */
import { readStockBar, type StockBar } from '../../../game/frame.ts';
import { onlyAmountIn, parseAmount, parseDurationSeconds, parseTimeOfDay, shownText } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { asFiniteNumber, asInteger, within } from '../../../utils/readers.ts';
import { type Amounts, eachSlot, type ReadAmounts, type Slot, wholeAmounts } from '../amounts.ts';
import { parseScriptObject, parseTimerSeconds, parseUnitClass } from './pageTexts.ts';
import { TRAINING_PAGE_SELECTORS } from './selectors.ts';
import { type RawUnit, readTrainingPageEvidenceInPage, type TrainingPageEvidence } from './trainingPage.page.ts';

/** What a training building's page shows; null for whatever could not be read. */
export type TrainingPageObservation = {
  formPresent: boolean;
  queue: TrainingQueue;
  units: TrainingUnit[];
  stock: ReadAmounts & { freeCrop: number | null };
  /** Per hour. Never of crop: the page's figure is neither the net nor the free one. */
  production: ReadAmounts;
  maxStorage: ReadAmounts;
};

/**
 * An empty queue is known, with 0 seconds and no rows. An unread one is a case of its own, so
 * callers have to check `known` before they use the seconds.
 */
export type TrainingQueue =
  { known: true; endSeconds: number; rows: TrainingQueueRow[] } | { known: false; endSeconds: null; rows: null };

export type TrainingQueueRow = {
  unitClass: string | null;
  count: number | null;
  /** Until this order is done, those before it included. */
  seconds: number;
  finishClock: string | null;
  cancellable: boolean;
};

export type TrainingUnit = {
  /** The name of its field, "t1" to "t10". */
  troopId: string;
  unitClass: string | null;
  name: string | null;
  present: number | null;
  cost: Amounts | null;
  upkeep: number | null;
  secondsPerUnit: number | null;
  /** As many as the game offers right now. */
  max: number | null;
};

const UNKNOWN_QUEUE: TrainingQueue = { known: false, endSeconds: null, rows: null };

const asCapacity = within(0, Number.MAX_SAFE_INTEGER, asInteger);

export async function readTrainingPage(page: GamePage): Promise<TrainingPageObservation> {
  // Both reads start together, so that queue and stock describe nearly the same moment. If either
  // rejects, the whole reading rejects.
  const [evidence, stockBar] = await Promise.all([
    page.evaluate(readTrainingPageEvidenceInPage, TRAINING_PAGE_SELECTORS),
    readStockBar(page),
  ]);
  return normalizeTrainingPageEvidence(evidence, stockBar);
}

function normalizeTrainingPageEvidence(
  evidence: TrainingPageEvidence,
  { amounts, freeCrop }: StockBar,
): TrainingPageObservation {
  const { formPresent, units, resourcesScript } = evidence;
  const production = parseScriptObject(resourcesScript, 'production');
  const maxStorage = parseScriptObject(resourcesScript, 'maxStorage');
  // The page's script names its resources l1 to l4, so r3 is looked up as l3.
  const keyOf = (slot: Slot) => slot.replace('r', 'l');
  // The null for r4 has to follow the spread, or the crop figure would come back. Without the form
  // any units found are dropped.
  return {
    formPresent,
    queue: normalizeTrainingQueue(evidence),
    units: formPresent ? normalizeTrainingUnits(units) : [],
    stock: { r1: held(amounts.wood), r2: held(amounts.clay), r3: held(amounts.iron), r4: held(amounts.crop), freeCrop },
    production: { ...eachSlot((slot) => asFiniteNumber(production[keyOf(slot)])), r4: null },
    maxStorage: eachSlot((slot) => asCapacity(maxStorage[keyOf(slot)])),
  };
}

/** What is owed can't be spent. */
function held(amount: number | null): number | null {
  // An amount of -50 becomes null while 0 stays 0, so a negative stock counts as unreadable and
  // not as empty.
  return amount !== null && amount >= 0 ? amount : null;
}

function normalizeTrainingQueue({ formPresent, tablePresent, rows: rawRows }: TrainingPageEvidence): TrainingQueue {
  // This has to come before the table check: without the form, a missing table doesn't prove an
  // empty queue.
  if (!formPresent) return UNKNOWN_QUEUE;
  if (!tablePresent) return { known: true, endSeconds: 0, rows: [] };
  // A table without rows contradicts itself. Going on would also take the maximum of nothing,
  // which is -Infinity.
  if (rawRows.length === 0) return UNKNOWN_QUEUE;

  const rows: TrainingQueueRow[] = [];
  for (const row of rawRows) {
    const seconds = parseTimerSeconds(row);
    // Leaving out just this row could make the queue look shorter than it is.
    if (seconds === null) return UNKNOWN_QUEUE;
    rows.push({
      unitClass: parseUnitClass(row.unitClassName),
      count: onlyAmountIn(row.descText) || null,
      seconds,
      finishClock: parseTimeOfDay(row.finishText),
      cancellable: row.cancellable,
    });
  }
  // Each row's time includes the orders before it, so rows of 600 and 1,500 seconds end at 1,500,
  // not at 2,100.
  return { known: true, endSeconds: Math.max(...rows.map(({ seconds }) => seconds)), rows };
}

/** A unit in both lists counts once, as its favourite. */
function normalizeTrainingUnits(rawUnits: readonly RawUnit[]): TrainingUnit[] {
  const units = new Map<string, TrainingUnit>();
  for (const unit of rawUnits) {
    const troopId = unit.troopId?.trim() ?? '';
    // The first entry of an id wins, so favourites have to come first in the raw list.
    if (!/^t\d+$/.test(troopId) || units.has(troopId)) continue;
    // A duration of 0 becomes null, which the fill plan refuses as unreadable instead of dividing
    // by it.
    units.set(troopId, {
      troopId,
      unitClass: parseUnitClass(unit.unitClassName),
      name: unit.nameTexts.map(shownText).find(Boolean) ?? null,
      present: onlyAmountIn(unit.presentText),
      cost: wholeAmounts(eachSlot((slot) => parseAmount(unit.cost[slot]))),
      upkeep: parseAmount(unit.upkeep),
      secondsPerUnit: parseDurationSeconds(unit.duration) || null,
      max: normalizeUnitMax(unit),
    });
  }
  return [...units.values()];
}

/** Proven only by a single link that fills in what it says. */
function normalizeUnitMax({ maxLinks: [link, ...others] }: RawUnit): number | null {
  if (!link || others.length > 0) return null;
  const filledIn = parseAmount(/\.val\(\s*(\d+)\s*\)/.exec(link.onclick ?? '')?.[1]);
  // A link that fills in 16 and reads 16 gives 16; one that reads 12 gives null. If neither can be
  // parsed, the two nulls match and null is returned.
  return filledIn === parseAmount(link.text) ? filledIn : null;
}
