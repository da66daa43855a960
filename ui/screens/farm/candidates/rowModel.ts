/*
 * Turns one player of the finder's answer into the texts and tones that the table shows, with his
 * villages only while he is open. Players and villages carry the same measured figures, so both go
 * through one shared formatter and differ only in what is added around it. Nothing here touches
 * the page or keeps state, but the texts are translated at the moment of building, so a change of
 * language needs the rows built again.
 */
import type {
  FinderVillageEntry,
  History,
  InactiveFinderRow,
  Measured,
} from '../../../../src/modules/farm/inactive/finderTypes.ts';
import { translate } from '../../../i18n/translate.ts';

/**
 * The tone tells "not known" (na) apart from "known and unchanged" (flat), which the text alone
 * leaves to the reader.
 */
type DeltaCell = { text: string; tone: 'growth' | 'decline' | 'flat' | 'na' };

/** The cells that a player and a village have in common. */
export type Figures = { distanceText: string; measuredFrom: string; populationText: string; deltas: DeltaCell[] };

export type VillageRow = Figures &
  Pick<FinderVillageEntry, 'vid' | 'name' | 'isCapital' | 'x' | 'y'> & {
    coordinatesText: string;
    /** The own village that it was measured from; a typed point sends no scouts. */
    scoutSourceVillageId: string | null;
  };

export type PlayerRow = Figures &
  Pick<InactiveFinderRow, 'uid' | 'name' | 'allianceTag' | 'villageCount'> & {
    daysText: string;
    status: { tone: 'success' | 'neutral'; text: string; hint: string };
    expanded: boolean;
    /** Of an open row only. */
    villages: VillageRow[];
  };

export function buildFarmCandidatesRow(row: InactiveFinderRow, expanded: boolean): PlayerRow {
  const { uid, name, villageCount } = row;
  return {
    uid,
    name,
    villageCount,
    expanded,
    ...figuresOf(row),
    allianceTag: row.allianceTag.trim(),
    daysText: textOf(row.daysWithoutGrowth),
    status: describeStatus(row),
    villages: expanded ? row.villages.map(buildVillageRow) : [],
  };
}

function buildVillageRow(village: FinderVillageEntry): VillageRow {
  const { vid, name, isCapital, x, y } = village;
  return {
    vid,
    name,
    isCapital,
    x,
    y,
    ...figuresOf(village),
    coordinatesText: `${x}|${y}`,
    scoutSourceVillageId: village.measuredFrom.villageId,
  };
}

function figuresOf({ distance, measuredFrom, population, deltas }: Measured & History): Figures {
  const { kind, villageName, villageId, x, y } = measuredFrom;
  // Rounding comes before toFixed, which then only guarantees the one decimal: 12.34 becomes
  // 123.4, then 123, then "12.3", while 7 becomes "7.0". A village without a name is shown by its
  // id.
  return {
    distanceText: (Math.round(distance * 10) / 10).toFixed(1),
    measuredFrom:
      kind === 'custom'
        ? translate('farm.candidates.measuredFromCustom', { x, y })
        : translate('farm.candidates.measuredFrom', { village: villageName || String(villageId) }),
    populationText: textOf(population),
    deltas: deltas.map(formatDelta),
  };
}

function describeStatus({ growing, latestGrowth, confirmed }: InactiveFinderRow): PlayerRow['status'] {
  // Growth wins over confirmation: a growing player is shown as growing even if confirmed is set,
  // and gets no hint.
  if (growing) {
    return { tone: 'neutral', text: translate('farm.candidates.growing', { growth: textOf(latestGrowth) }), hint: '' };
  }
  return {
    tone: confirmed ? 'success' : 'neutral',
    text: translate(confirmed ? 'farm.candidates.confirmed' : 'farm.candidates.unconfirmed'),
    hint: translate('farm.candidates.confirmedHint'),
  };
}

function formatDelta(delta: number | null): DeltaCell {
  // Catches null and 0 together, as both are falsy: null gives the "not available" text with tone
  // na, 0 gives "0" with tone flat.
  if (!delta) return { text: textOf(delta), tone: delta === null ? 'na' : 'flat' };
  // The sign is written by hand, so that a loss has a real minus sign and not a hyphen: 12 gives
  // "+12", and -5 is negated to 5 and gives "−5".
  return delta > 0 ? { text: `+${delta}`, tone: 'growth' } : { text: `−${-delta}`, tone: 'decline' };
}

function textOf(value: number | null): string {
  return value === null ? translate('farm.candidates.na') : String(value);
}
