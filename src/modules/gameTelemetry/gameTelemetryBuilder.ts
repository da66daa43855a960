/*
 * Gathers one picture of the account, its villages and the bot's usage from the given sources, and
 * fits it to a byte cap. The sources are read one by one through readOr with a fallback each, so
 * they do not depend on one another, and nothing is kept between builds. The village list alone
 * decides which villages appear; attack flags, resources and troop entries are looked up by its
 * ids. The outcome is either the fitted part or a code when fitting yields none.
 */
import { toIsoTime } from '../../utils/isoTime.ts';
import { knownMembers, unlessEmpty } from '../../utils/knownMembers.ts';
import { asInteger, recordOf, within } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { eachResource } from '../../utils/resources.ts';
import type { LiveStatusProjection, VillageResourceSnapshot } from '../liveStatus/liveStatusStore.ts';
import {
  fitGameToCap,
  GAME_MAX_BYTES,
  GAME_OVER_CAP_CODE,
  GAME_SCHEMA_VERSION,
  type GameAccount,
  type GameOutcome,
  type GamePart,
  type GameResources,
  type GameVillage,
} from './gamePart.ts';
import type { Usage } from './usageCounterStore.ts';
import { asUsageDay } from './usageDay.ts';
import { asCount, asVillageId, latest, MAX_COUNT } from './values.ts';
import type { VillageTroopEntry } from './villageTroops.ts';

/** A source that fails says nothing, and a value out of its range is left out. */
export type GameTelemetryBuilder = { build(): GameOutcome | null };

export type GameTelemetrySources = {
  getLiveStatusProjection: () => AccountProjection | null;
  getVillageList: () => readonly ListedVillage[];
  getUnderAttackByVillage: () => Readonly<Record<string, boolean>>;
  getVillageResources: (villageId: string) => ResourceSnapshot | null;
  getTroopEntries: () => Readonly<Record<string, VillageTroopEntry>>;
  getUsage: () => Usage | null;
  now?: () => number;
  maxBytes?: number;
};

type AccountProjection = Pick<LiveStatusProjection, 'account' | 'sidebarVillages' | 'sidebarObservedAt'>;
type ListedVillage = { villageId: string; x: number | null; y: number | null; capital?: boolean };
type ResourceSnapshot = Pick<
  VillageResourceSnapshot,
  'observedAt' | 'resources' | 'capacity' | 'production' | 'freeCrop'
>;

const MAX_VILLAGES = 100;
const MAX_USAGE_VILLAGES = 100;
const COORDINATE_LIMIT = 400;

const asTribeId = within(1, 9, asInteger);
/**
 * Net crop and free crop may fall below zero, which asCount would refuse.
 */
const asSignedAmount = within(-MAX_COUNT, MAX_COUNT, asInteger);
const asCoordinate = within(-COORDINATE_LIMIT, COORDINATE_LIMIT, asInteger);
const asPlace = recordOf<{ x: number; y: number }>({ x: asCoordinate, y: asCoordinate });

export function createGameTelemetryBuilder(sources: GameTelemetrySources): GameTelemetryBuilder {
  const { now = Date.now, maxBytes = GAME_MAX_BYTES } = sources;

  // A failure in the build itself ends as null, which is distinct from an outcome with
  // droppedCode, where a part was built but could not be fitted.
  return { build: () => readOr(build, null) };

  function build(): GameOutcome {
    const projection = readOr(sources.getLiveStatusProjection, null);
    const usage = readOr(sources.getUsage, null);
    const members = knownMembers({
      builtAt: toIsoTime(now()),
      account: projection && accountOf(projection),
      villages: unlessEmpty(listVillages()),
      usage: usage && usageOf(usage),
    });
    const game = fitGameToCap({ schema: GAME_SCHEMA_VERSION, ...members }, maxBytes);
    return game ? { game } : { droppedCode: GAME_OVER_CAP_CODE };
  }

  function listVillages(): GameVillage[] {
    const listed = readOr(sources.getVillageList, []);
    const underAttack = readOr(sources.getUnderAttackByVillage, null);
    const troops = readOr(sources.getTroopEntries, null);
    // An id that does not read adds nothing, and the set removes repeats: "7", "x1", "7" leave
    // just "7".
    const ids = new Set(listed.flatMap(({ villageId }) => asVillageId(villageId) ?? []));

    return lowestIds([...ids], MAX_VILLAGES).map((did) => {
      // Where an id is listed twice, the first listing gives the place and the capital flag.
      const village = listed.find(({ villageId }) => villageId === did);
      const snapshot = readOr(() => sources.getVillageResources(did), null);
      const resources = snapshot && resourcesOf(snapshot);
      const known = knownMembers({ capital: village?.capital, underAttack: underAttack?.[did], resources });
      // A null place or a missing troop entry spreads to nothing, so did is the one member a
      // village is sure to have.
      return { did, ...asPlace(village), ...known, ...troops?.[did] };
    });
  }
}

function accountOf({ account, sidebarVillages, sidebarObservedAt }: AccountProjection): GameAccount | null {
  const times: (string | null)[] = [];
  // Notes the time of a value only if the value was read, so that the time of an unreadable member
  // cannot make the account look newer than it is.
  const take = <T>(value: T | null, observedAt: string | null) => {
    if (value !== null) times.push(toIsoTime(observedAt));
    return value;
  };
  const { tribe, gold, silver, plusActive } = account;
  // Must be built before latest(times) runs, because take fills times on the way. An empty sidebar
  // gives null, not a village count of 0.
  const members = {
    tribeId: take(asTribeId(tribe.value?.id), tribe.observedAt),
    gold: take(asCount(gold.value), gold.observedAt),
    silver: take(asCount(silver.value), silver.observedAt),
    plus: take(plusActive.value, plusActive.observedAt),
    villageCount: take(sidebarObservedAt ? sidebarVillages.length || null : null, sidebarObservedAt),
  };
  return unlessEmpty(knownMembers({ ...members, observedAt: latest(times) }));
}

/**
 * Amounts without a readable time are dropped as a whole, and so is a time without amounts.
 */
function resourcesOf({
  resources,
  capacity,
  production,
  freeCrop,
  ...snapshot
}: ResourceSnapshot): GameResources | null {
  const some = <T extends object>(record: T) => unlessEmpty(knownMembers(record));
  const observedAt = toIsoTime(snapshot.observedAt);
  // Each group that ends up empty falls away, and then the whole if no group is left. In
  // production, crop stands after the spread, so the signed net figure replaces whatever the
  // spread gave for that key.
  const amounts = some({
    stock: some(eachResource((key) => asCount(resources[key]))),
    capacity: some({ warehouse: asCount(capacity.warehouse), granary: asCount(capacity.granary) }),
    production: some({ ...eachResource((key) => asCount(production[key])), crop: asSignedAmount(production.netCrop) }),
    freeCrop: asSignedAmount(freeCrop),
  });
  return observedAt && amounts ? { observedAt, ...amounts } : null;
}

/**
 * Takes final off before the day is read and puts it back after. Totals are not cut along with the
 * villages, so they can exceed the sum of the villages kept.
 */
function usageOf(usage: Usage): GamePart['usage'] {
  const days = usage.days.flatMap(({ final, ...counted }) => {
    const read = asUsageDay(counted);
    if (!read) return [];
    const kept = lowestIds(Object.keys(read.villages), MAX_USAGE_VILLAGES);
    const villages = Object.fromEntries(kept.map((id) => [id, read.villages[id] ?? {}]));
    return { day: read.day, final, totals: read.totals, villages };
  });
  return { days };
}

/**
 * Shorter ids come first and equal lengths compare as text, which is number order for ids without
 * leading zeros: "9", "10", "100". Ids may have 20 digits, more than a number holds exactly, so
 * they are not converted.
 */
function lowestIds(ids: readonly string[], most: number): string[] {
  return ids.toSorted((one, other) => one.length - other.length || (one < other ? -1 : 1)).slice(0, most);
}
