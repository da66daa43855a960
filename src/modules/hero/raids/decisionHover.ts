/*
 * Picks the stale oases that could change a decision and renews their animal counts by hovering
 * over the map. `staleTargets` needs a ranking in which stale oases still take part.
 * `refreshTargets` then goes to the home village and hovers there, and `outcomeOf` sorts the
 * result into a stop of the whole task or a record that the decision carries on with.
 */
import { EVALUATED_LIMIT, isRanked } from '../decision/ranking.ts';
import { heroLog } from '../heroLog.ts';
import type { HomeVillage } from '../heroPage/heroHome.ts';
import { TILE_SOURCE_STOP, YIELD_CODES } from '../map/tileSource.ts';
import { FRESH_READ_CODE } from '../oases/discoveryCodes.ts';
import type { FreshReadState } from '../oases/freshReadState.ts';
import { switchToHomeVillage } from '../oases/homeVillage.ts';
import { type HoverRefreshResult, refreshOasesByHover } from '../oases/hoverRefresh.ts';
import { isAnimalsStale, isRefreshDue, type Staleness } from '../oases/oasisStaleness.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import type { HoverRefreshRecord, OasisDecision, OasisPlace, RankingRow } from '../state/oasisDecision.ts';
import { hoverLogLine } from './decisionLog.ts';
import { DECISION_TASK_CODE, type DecisionTaskInputs } from './decisionTaskTypes.ts';

/** `isUnsafe`: the page may not be what it should, and nothing is planned on it. */
export type HoverOutcome =
  { stop: { code: string; phase: string } } | { stop: null; isUnsafe: boolean; record: HoverRefreshRecord | null };

/**
 * Applied after the check for a due refresh, so an oasis that isn't due uses up no place.
 */
const HOVER_REFRESH_TARGETS = 4;

const HOVER_UNSAFE_CODES: readonly (string | null)[] = [
  TILE_SOURCE_STOP.DIALOG_NOT_CLOSED,
  TILE_SOURCE_STOP.DIALOG_STATE_UNPROVEN,
  TILE_SOURCE_STOP.HOVER_DIALOG_OPENED,
  FRESH_READ_CODE.FAILED,
];

/** The candidates of a decision, best first, each with its stored entry. */
export function rankedOases(
  { ranking }: OasisDecision,
  oases: OasesState['oases'],
): { row: RankingRow; entry: OasisRecord }[] {
  // A row whose oasis is missing from the store, or lacks whole coordinates, is dropped, so the
  // result can be shorter than the ranking.
  return ranking.evaluated.filter(isRanked).flatMap((row) => {
    const entry = oases[row.mapId];
    return entry && [entry.x, entry.y].every(Number.isInteger) ? [{ row, entry }] : [];
  });
}

/** Only a stale oasis that ranks above the best fresh one could come out ahead of it. */
export function staleTargets(full: OasisDecision, oases: OasesState['oases'], staleness: Staleness): OasisPlace[] {
  const entries = rankedOases(full, oases)
    .slice(0, EVALUATED_LIMIT)
    .map(({ entry }) => entry);
  // The strict comparison takes an oasis as fresh only on a plain false, not on a null or
  // undefined answer.
  const bestFresh = entries.findIndex((entry) => isAnimalsStale(entry, staleness) === false);
  // Ranked stale, stale, fresh, stale: the index is 2 and only the first two remain. With a fresh
  // one in front nothing is left to renew; with no fresh one all of them are considered.
  return (bestFresh < 0 ? entries : entries.slice(0, bestFresh))
    .filter((entry) => isRefreshDue(entry, staleness))
    .slice(0, HOVER_REFRESH_TARGETS)
    .map(({ mapId, x, y }) => ({ mapId, x, y }));
}

/** Renews the oases of the state. */
export async function refreshTargets(
  inputs: DecisionTaskInputs,
  { state, home, targets }: { state: FreshReadState; home: HomeVillage; targets: OasisPlace[] },
): Promise<HoverOutcome> {
  const { hoverSource, shouldStop } = inputs;
  // Still yields a record, with every target counted as unresolved, and doesn't switch villages.
  if (!hoverSource.canHover) {
    const nothing = { reason: null, hovers: 0, unresolved: targets.length, observed: 0, moves: 0 };
    return outcomeOf(targets, { code: TILE_SOURCE_STOP.STALE_NO_HOVER, ...nothing });
  }
  // Asked before the village switch, because the switch already acts on the page.
  const code = shouldStop();
  if (code) return { stop: { code, phase: 'village-switch' } };
  const isAtHome = await switchToHomeVillage({ ...inputs, homeVillageId: home.id });
  // No hover took place, so there is no record, but the page can no longer be relied on for
  // planning.
  if (!isAtHome) return { stop: null, isUnsafe: true, record: null };
  return outcomeOf(targets, await refreshOasesByHover({ ...inputs, state, home, targets }));
}

function outcomeOf(targets: OasisPlace[], result: HoverRefreshResult): HoverOutcome {
  const { code, hovers, observed, unresolved: stillStale } = result;
  heroLog.info(hoverLogLine(targets, result));
  // A yield or a failed write ends the task. Any other code is only recorded, and the decision
  // goes on with what was renewed.
  if (code && (YIELD_CODES.includes(code) || code === DECISION_TASK_CODE.STATE_WRITE_FAILED)) {
    return { stop: { code, phase: 'hover-refresh' } };
  }
  const record = { targets, hovers, observed, stillStale, code };
  return { stop: null, isUnsafe: HOVER_UNSAFE_CODES.includes(code), record };
}
