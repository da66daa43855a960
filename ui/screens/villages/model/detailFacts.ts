/*
 * Turns the detail model of a village into labelled lines of text, some with a countdown or a
 * remark. describeVillageFacts sets the order and leaves the wording to small helpers, one for
 * each sort of fact. Throughout, what was not read shows as not available, while a reading that
 * found nothing says so and gives its time. Countdowns are passed on as end times in milliseconds,
 * so whoever draws the lines keeps them running.
 */
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import type {
  TroopMovementRow,
  TroopsAtHomeRead,
  UnitAtHome,
} from '../../../../src/modules/economy/village/troopReads.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { createConstructionTiming } from '../../../parts/constructionTiming.ts';
import { formatDateTime, formatLiveAmount, NOT_AVAILABLE, NOTHING } from '../../../parts/format.ts';
import type { VillageDetailModel } from './detailModel.ts';

export type DetailFact = { labelKey: TextKey; lines: FactLine[] };

export type FactLine = {
  text: string;
  /** Counts down behind the text. */
  finishAtMs?: number | null;
  /** Why the countdown may be wrong. */
  about?: string;
  /**
   * A remark after the text and countdown, such as when the value was read or that a direction is
   * assumed.
   */
  hint?: string;
};

/**
 * Has no hint on purpose, as there is no reading whose time could be given.
 */
const UNKNOWN: FactLine = { text: NOT_AVAILABLE };

/** What is known of a village beside its stock. */
export function describeVillageFacts({ live, analysis, troopsAtHome, movements }: VillageDetailModel): DetailFact[] {
  const { capacity, warehouseFullInSeconds, granaryFullInSeconds, observedAtMs } = analysis;
  return [
    amountFact('villages.column.warehouse', capacity.warehouse),
    amountFact('villages.column.granary', capacity.granary),
    amountFact('villages.detail.freeCrop', live?.freeCrop),
    { labelKey: 'villages.detail.netCrop', lines: [netCropLine(live?.production)] },
    { labelKey: 'villages.detail.troopsAtHome', lines: [troopsAtHomeLine(troopsAtHome)] },
    ...unitsFact('villages.detail.animals', unitsOf(troopsAtHome, 'animal').map(troopUnitText)),
    ...unitsFact('villages.detail.hero', unitsOf(troopsAtHome, 'hero').map(troopUnitText)),
    ...unitsFact('villages.detail.troopsUnclassified', unitsOf(troopsAtHome, 'unknown').map(rawTroopUnitText)),
    { labelKey: 'villages.detail.movements', lines: movementLines(movements) },
    { labelKey: 'villages.column.warehouseFullIn', lines: [fullInLine(warehouseFullInSeconds, observedAtMs)] },
    { labelKey: 'villages.column.granaryFullIn', lines: [fullInLine(granaryFullInSeconds, observedAtMs)] },
  ];
}

/**
 * Lists only units of kind troop; animals, the hero and unclassified units get facts of their own.
 * If just a hero is at home, the list part falls back to NOTHING and the total still follows.
 */
function troopsAtHomeLine(troops: StoredBuildingSnapshot['troopsAtHome']): FactLine {
  if (!troops || troops.state === 'absent') return UNKNOWN;
  const hint = readAtText(troops.observedAt);
  if (troops.state === 'none') return { text: translate('villages.troopsAtHome.none'), hint };
  const units = unitsOf(troops, 'troop').map(troopUnitText).join(', ') || NOTHING;
  // Taken from the reading and not added up here, so a unit with an unknown count does not distort
  // it.
  const total = translate('villages.troopsAtHome.total', { count: formatLiveAmount(troops.troopTotal) });
  return { text: `${units} · ${total}`, hint };
}

function movementLines(movements: StoredBuildingSnapshot['movements']): FactLine[] {
  if (!movements || movements.state === 'absent') return [UNKNOWN];
  const hint = readAtText(movements.observedAt);
  // Goes by the rows and not by the state, so a reading without rows says "none" whichever state
  // it carries.
  if (movements.rows.length === 0) return [{ text: translate('villages.movements.none'), hint }];
  const rows = movements.rows.map((row) => ({
    text: `${translate(`villages.movements.section.${row.section}`)} — ${movementText(row)}`,
    finishAtMs:
      createConstructionTiming({ remainingSeconds: row.seconds, observedAt: movements.observedAt })?.finishAtMs ?? null,
    hint: row.assumed ? translate('villages.movements.assumed') : '',
  }));
  // The hint of a row is taken up by the remark on an assumed direction, so the time of reading
  // gets an extra line without text.
  return [...rows, { text: '', hint }];
}

/**
 * Without a known kind the raw wording is used, which shows the type as it was read: def1 with a
 * count of 2 gives "def1: 2". A missing type appears as a question mark.
 */
function movementText({ kind, type, count }: TroopMovementRow): string {
  const values = { count: formatLiveAmount(count), type: type ?? '?' };
  return translate(`villages.movements.kind.${kind ?? 'raw'}`, values);
}

/**
 * Net crop carries its own time of reading, which is why this line has a hint and the other
 * amounts have none. A value of 0 is shown as a number; only null counts as not available.
 */
function netCropLine(production: Partial<{ netCrop: number | null; netCropObservedAt: string | null }> = {}): FactLine {
  const { netCrop = null, netCropObservedAt } = production;
  return {
    text: netCrop === null ? NOT_AVAILABLE : `${formatLiveAmount(netCrop)} ${translate('common.perHourUnit')}`,
    hint: netCropObservedAt ? readAtText(netCropObservedAt) : '',
  };
}

function readAtText(time: string): string {
  return translate('shell.stat.observedAt', { time: formatDateTime(new Date(time)) });
}

/**
 * The end is counted from the observation, not from now: stock read at 10:00 with 3600 seconds to
 * go is full at 11:00, however late it is drawn. Zero seconds means full already and gets a word
 * instead of a countdown that is over.
 */
function fullInLine(seconds: number | null, observedAtMs: number | null): FactLine {
  if (seconds === null || observedAtMs === null) return UNKNOWN;
  if (seconds === 0) return { text: translate('villages.full') };
  return { text: '', finishAtMs: observedAtMs + seconds * 1000, about: translate('villages.fullInProjection') };
}

function amountFact(labelKey: TextKey, amount: number | null | undefined): DetailFact {
  return { labelKey, lines: [{ text: formatLiveAmount(amount) }] };
}

/**
 * Answers a list to be spread into the facts, so a group without units leaves no empty label
 * behind.
 */
function unitsFact(labelKey: TextKey, units: readonly string[]): DetailFact[] {
  return units.length > 0 ? [{ labelKey, lines: [{ text: units.join(', ') }] }] : [];
}

function unitsOf(troops: TroopsAtHomeRead | null, kind: UnitAtHome['kind']): UnitAtHome[] {
  return troops?.units.filter((unit) => unit.kind === kind) ?? [];
}

function troopUnitText({ name, unitId, count }: UnitAtHome): string {
  return `${name ?? unitId ?? '?'} ${formatLiveAmount(count)}`;
}

/** Nothing is left out of what nobody can name. */
function rawTroopUnitText({ unitId, name, count }: UnitAtHome): string {
  // The count becomes text before the filter, so the number 0 is not dropped along with a missing
  // id or name.
  return [unitId, name, formatLiveAmount(count)].filter(Boolean).join(' ');
}
