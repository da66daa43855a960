/*
 * Turns the stored map knowledge into what a screen can show: the nearest free oases, the progress
 * of the latest scan, the use of the budgets and the last stop. Values from the files are checked
 * or given a fallback on the way, so a damaged field shows as null. Rewards and model results are
 * looked up by map id and not worked out here. Animals, bonus and model are copied, so a change to
 * them in the view does not reach the state.
 */
import type { Range } from '../../../config/timing.ts';
import { localDayKey } from '../../../utils/localDay.ts';
import { asFiniteNumber, asText, isRecord } from '../../../utils/readers.ts';
import { wrappedDistance } from '../../../utils/worldMap.ts';
import type { RewardEstimator } from '../combat/reward.ts';
import { TILE_DIALOG_SOURCE_CODE, TILE_KIND } from '../map/tileObservation.ts';
import { SPEND_UNIT, type SpendUnit } from '../map/tileSource.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { DiscoveryState } from '../state/discoveryState.ts';
import { asCount } from '../state/heroSnapshot.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import { BUDGET_FIELDS, remainingBudget } from './mapBudget.ts';
import { entryOf } from './oasisRegistry.ts';
import { isAnimalsStale, isExcludedFarmListed } from './oasisStaleness.ts';
import { latestScan, type VillageScan, withCurrentRadius } from './scanProgress.ts';

/** `Skip` is what the owner's rules say of an oasis, `Model` what the combat model does. */
export type RegistryViewInputs<Skip, Model> = {
  oasesState: OasesState;
  discoveryState: DiscoveryState;
  oasisSettings: OasisSettings;
  nowMs: number;
  /**
   * With null, staleness cannot be judged and `animalsStale` is null for the free oases listed.
   */
  animalsStaleHours: Range | null;
  rewardByMapId: ByMapId<number | null> | null;
  modelByMapId: ByMapId<Model> | null;
  /** Gets an estimator only where rewards are given. */
  previewSkip(oasis: OasisRecord, rewardEstimator: RewardEstimator | undefined): Skip;
};

export type OasisRegistryView<Skip, Model> = {
  /**
   * Counts the free oases before the list is cut, so it can be larger than the number of rows.
   */
  unoccupiedCount: number;
  /** The nearest ones. */
  oases: (Skip & OasisRow & { model: Model | null })[];
  scan: VillageScan | null;
  moves: BudgetView;
  clicks: BudgetView;
  lastStop: { code: string | null; at: string | null } | null;
};

type OasisRow = Pick<OasisRecord, 'mapId' | 'x' | 'y' | 'animals' | 'animalsAt' | 'farmListed' | 'bonus'> & {
  /**
   * Null when the animals are unknown or one of their counts is not usable; 0 means the oasis is
   * known to be empty.
   */
  animalsTotal: number | null;
  /**
   * Filled only where `animals` is null.
   */
  animalsUnknownReason: AnimalsUnknownReason | null;
  animalsStale: boolean | null;
  distanceFields: number | null;
  lastRaidText: string | null;
  lastCheckedAt: string | null;
};

type AnimalsUnknownReason = (typeof ANIMALS_UNKNOWN_REASON)[keyof typeof ANIMALS_UNKNOWN_REASON];

type BudgetView = { today: number; perDay: number; perSession: number };

type ByMapId<Value> = Readonly<Record<number, Value>>;

const OVERVIEW_OASIS_LIMIT = 50;

const ANIMALS_UNKNOWN_REASON = {
  FARM_LIST: 'farm-list',
  OUTSIDE_SCAN: 'outside-scan',
  DIALOG_UNREAD: 'dialog-unread',
  NOT_READ_YET: 'not-read-yet',
} as const;

/** What the hero's screen shows of the map. */
export function projectOasisRegistry<Skip extends object, Model>(
  inputs: RegistryViewInputs<Skip, Model>,
): OasisRegistryView<Skip, Model> {
  const { oasesState, discoveryState, oasisSettings, nowMs, rewardByMapId, modelByMapId, previewSkip } = inputs;
  const { tiles, lastStop } = discoveryState;
  const latest = latestScan(discoveryState);
  // Measures the scan anew by the radius set now, so a scan finished under a smaller radius can
  // show as unfinished. Stays empty when there has been no scan.
  const scan = latest && withCurrentRadius(latest, oasisSettings.radiusFields, tiles);
  // The filter makes a new array, so sorting it in place does not disturb the state. It also drops
  // entries that are no record before the sort reads their fields.
  const unoccupied = Object.values(oasesState.oases)
    .filter((oasis) => isRecord(oasis) && oasis.kind === TILE_KIND.UNOCCUPIED_OASIS)
    .sort(nearestFirst);

  // The estimator ignores the animals it is handed and returns the reward given for this map id.
  // An id without one gives a null total, whereas without rewards there is no estimator at all.
  const estimatorOf = ({ mapId }: OasisRecord) =>
    rewardByMapId ? { estimate: () => ({ total: asFiniteNumber(rewardByMapId[mapId]) }) } : undefined;
  // The day comes from `nowMs`, so spending of an earlier day shows as 0 even though the counter
  // still holds it.
  const budgetOf = (unit: SpendUnit): BudgetView => ({
    today: remainingBudget(oasisSettings, discoveryState, localDayKey(nowMs), unit).today,
    perDay: oasisSettings[BUDGET_FIELDS[unit].perDay],
    perSession: oasisSettings[BUDGET_FIELDS[unit].perSession],
  });

  // The row is spread after the result of `previewSkip`, so its fields win where names meet.
  // Estimates and rows are made after the cut, for the listed oases alone.
  return {
    unoccupiedCount: unoccupied.length,
    oases: unoccupied.slice(0, OVERVIEW_OASIS_LIMIT).map((oasis) => ({
      ...previewSkip(oasis, estimatorOf(oasis)),
      ...rowOf(oasis),
      model: structuredClone(modelByMapId?.[oasis.mapId] ?? null),
    })),
    scan,
    moves: budgetOf(SPEND_UNIT.MOVE),
    clicks: budgetOf(SPEND_UNIT.CLICK),
    lastStop: lastStop && { code: asText(lastStop.code), at: asText(lastStop.at) },
  };

  function rowOf(oasis: OasisRecord): OasisRow {
    // Something other than a record counts as unknown, and then gets a reason below.
    const animals = isRecord(oasis.animals) ? { ...oasis.animals } : null;
    return {
      mapId: oasis.mapId,
      x: oasis.x,
      y: oasis.y,
      animals,
      animalsTotal: animals && sumOf(Object.values(animals)),
      animalsUnknownReason: animals ? null : whyUnknown(oasis),
      animalsAt: asText(oasis.animalsAt),
      animalsStale: isAnimalsStale(oasis, { nowMs, staleHours: inputs.animalsStaleHours }),
      distanceFields: fieldsTo(oasis),
      farmListed: oasis.farmListed ?? null,
      bonus: structuredClone(oasis.bonus ?? null),
      lastRaidText: asText(oasis.lastRaid?.text),
      lastCheckedAt: asText(oasis.lastCheckedAt),
    };
  }

  function whyUnknown(oasis: OasisRecord): AnimalsUnknownReason {
    // The order matters: an oasis left out for its farm list is named so even when its dialog was
    // read or it lies outside the scan.
    if (isExcludedFarmListed(oasis, oasisSettings)) return ANIMALS_UNKNOWN_REASON.FARM_LIST;
    // The dialog was the last to record this tile and still no animals are known, so distance is
    // not the reason.
    if (entryOf(tiles, oasis.mapId)?.source === TILE_DIALOG_SOURCE_CODE) return ANIMALS_UNKNOWN_REASON.DIALOG_UNREAD;
    // A tile exactly on the radius is inside. Without a scan there is no outside, and the reason
    // becomes `not-read-yet`.
    const isOutside = scan && wrappedDistance(scan, oasis) > scan.radiusFields;
    return isOutside ? ANIMALS_UNKNOWN_REASON.OUTSIDE_SCAN : ANIMALS_UNKNOWN_REASON.NOT_READ_YET;
  }
}

function fieldsTo({ distance }: OasisRecord): number | null {
  return asFiniteNumber(distance?.fields);
}

function nearestFirst(one: OasisRecord, other: OasisRecord): number {
  // An unknown distance sorts last. Equal distances give 0, which is falsy, so the map id decides
  // and the order stays the same from one view to the next.
  return (fieldsTo(one) ?? Number.MAX_VALUE) - (fieldsTo(other) ?? Number.MAX_VALUE) || one.mapId - other.mapId;
}

function sumOf(counts: readonly number[]): number | null {
  // One unusable count makes the whole sum null, since a partial sum would look like a smaller
  // herd. With no counts the sum is 0.
  return counts.every((count) => asCount(count) !== null) ? counts.reduce((sum, count) => sum + count, 0) : null;
}
