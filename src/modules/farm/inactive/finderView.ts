/*
 * Turns a stored response and the user's filters into the view of inactive players. The work runs
 * in stages: filters are normalised, a response of another host is dropped, the own villages are
 * checked against the index, and the starting points are resolved. Each stage can end early with
 * the view built so far, so a caller gets the same fields in every state and reads from state and
 * measureFrom why there are no rows. Nothing is kept between calls; even the time is passed in.
 */
import { asText } from '../../../utils/readers.ts';
import { type InactiveFinderFilters, type MeasureFrom, normalizeInactiveFinderFilters } from './finderFilters.ts';
import { findRows, noneHidden, type Origins } from './finderRows.ts';
import type { InactiveFinderView, MeasureFromError, MeasureOrigin } from './finderTypes.ts';
import { snapshotAges } from './growth.ts';
import type { InactivePlayersResponse, ListedPlayer } from './inactiveResponse.ts';
import { type OwnPlayer, type OwnVillage, verifyOwnWorld, vidsOf } from './ownWorld.ts';

export type FinderQuestion = {
  response: InactivePlayersResponse | null;
  worldHost: string | null;
  ownVillages: readonly OwnVillage[];
  /**
   * Raw input of any shape; it is normalised before anything reads it.
   */
  filters: unknown;
  nowMs: number;
};

const STALE_AFTER_MS = 36 * 3_600_000;
const DAYS_FILTER_MIN_SNAPSHOTS = 2;

/** The players near the own villages who have stopped growing, and how many each filter hides. */
export function computeInactiveFinderView(question: FinderQuestion): InactiveFinderView {
  const filters = normalizeInactiveFinderFilters(question.filters);
  // A village without an id can't be looked up in the index, so it is left out here, for the world
  // check and the origins alike.
  const ownVillages = question.ownVillages.flatMap(({ id, name, x, y }) => (id ? { id, name, x, y } : []));
  // A null worldHost matches no response either, because a missing response yields undefined and
  // not null.
  const response = question.response?.worldHost === question.worldHost ? question.response : null;
  const view = { ...withoutRows(response, filters, question.nowMs), ownVillages };
  if (response?.status !== 'ready') return { ...view, state: response ? 'pending' : 'no-data' };

  const world = verifyOwnWorld(response.villageIndex, ownVillages);
  if (world.state !== 'ready') return { ...view, state: world.state };
  // Taking state out leaves own with just uid and aid.
  const { state, ...own } = world;
  const ready = { ...view, state, own, ownAllianceTag: findAllianceTag(response.players, own) };
  const origins = resolveOrigins(filters.measureFrom, ownVillages, response.mapRadius);
  if (typeof origins === 'string') return { ...ready, measureFrom: { ...view.measureFrom, error: origins } };

  // With scope "all" or fewer than two snapshots, the days filter hides nobody.
  const isByDays = view.daysFilterApplied && filters.playerScope !== 'all';
  const { rows, hidden } = findRows(response, { filters, isByDays, origins, own, ownVids: vidsOf(ownVillages) });
  return {
    ...ready,
    rows,
    measureFrom: { ...view.measureFrom, valid: true },
    counts: { ...view.counts, matching: rows.length, hidden },
  };
}

function withoutRows(
  response: InactivePlayersResponse | null,
  filters: InactiveFinderFilters,
  nowMs: number,
): Omit<InactiveFinderView, 'state' | 'ownVillages'> {
  const snapshots = response?.snapshots.map(({ day, fetchedAt }) => ({ day, fetchedAt })) ?? [];
  const newestFetchedAt = snapshots[0]?.fetchedAt ?? null;
  const daysFilterApplied = snapshots.length >= DAYS_FILTER_MIN_SNAPSHOTS;
  // The age of the oldest snapshot: days 10, 9 and 7 of a month give 3, although there are only
  // three snapshots.
  const historyDays = snapshotAges(snapshots).at(-1) ?? null;
  const isAskingTooMuch = historyDays !== null && filters.minDaysWithoutGrowth > historyDays;

  return {
    snapshots,
    newestFetchedAt,
    daysFilterApplied,
    historyDays,
    filters,
    worldHost: response?.worldHost ?? null,
    status: response?.status ?? null,
    generatedAt: asText(response?.generatedAt),
    mapRadius: response?.mapRadius ?? null,
    deltaColumns: snapshots.flatMap(({ day }, index) => {
      // The oldest snapshot has nothing to be compared with, so there is one column fewer than
      // snapshots, in the same order as the population deltas.
      const older = snapshots[index + 1];
      return older ? { newerDay: day, olderDay: older.day } : [];
    }),
    stale: newestFetchedAt !== null && nowMs - Date.parse(newestFetchedAt) > STALE_AFTER_MS,
    daysFilterTooHigh: filters.playerScope !== 'all' && daysFilterApplied && isAskingTooMuch,
    measureFrom: { mode: filters.measureFrom.mode, valid: false, error: null },
    own: null,
    ownAllianceTag: null,
    rows: [],
    counts: { listedPlayers: response?.players.length ?? 0, matching: 0, hidden: noneHidden() },
  };
}

function findAllianceTag(players: readonly ListedPlayer[], { uid, aid }: OwnPlayer): string | null {
  // 0 means no alliance; without this check all players without one would count as allies of each
  // other.
  const allies = aid === 0 ? [] : players.filter(({ allianceId, allianceTag }) => allianceId === aid && allianceTag);
  // The own player's entry comes first; an ally's tag stands in when that player isn't listed or
  // has no tag.
  return (allies.find((player) => player.uid === uid) ?? allies[0])?.allianceTag ?? null;
}

function resolveOrigins(
  { mode, villageId, x, y }: MeasureFrom,
  ownVillages: readonly OwnVillage[],
  mapRadius: number,
): Origins | MeasureFromError {
  if (mode === 'custom') {
    // The map is a square around (0, 0), so the larger of the two absolute values decides: with
    // radius 200, (200, -200) is on it and (201, 0) is not.
    const isOnMap = x !== null && y !== null && Math.max(Math.abs(x), Math.abs(y)) <= mapRadius;
    return isOnMap
      ? [{ kind: 'custom', villageId: null, villageName: null, x, y }]
      : 'measure-from-coordinates-invalid';
  }
  // "nearest" keeps every own village as an origin, any other mode the one with the chosen id. A
  // village without coordinates yields no origin, so it too ends as unknown.
  const [first, ...others] = ownVillages.filter(({ id }) => mode === 'nearest' || id === villageId).flatMap(originOf);
  return first ? [first, ...others] : 'measure-from-village-unknown';
}

function originOf({ id, name, x, y }: OwnVillage): MeasureOrigin[] {
  return x === null || y === null ? [] : [{ kind: 'village', villageId: id, villageName: name, x, y }];
}
