/*
 * Runs one hover pass over the given oases, centred on the hero's home, and reports how far it
 * came. Moves are stored as they are spent, while observations and attempts gather in the shared
 * `state` until one write at the end. The attempts are stamped even when they brought no counts,
 * so that an oasis that did not answer can be put off as well.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { localDayKey } from '../../../utils/localDay.ts';
import type { MapTile } from '../map/tileObservation.ts';
import { SPEND_UNIT, TILE_SOURCE_STOP, type TileSource } from '../map/tileSource.ts';
import { FRESH_READ_CODE } from './discoveryCodes.ts';
import { followPass } from './followPass.ts';
import type { HomeLookOptions } from './freshRead.ts';
import { hoverRefreshBudget } from './mapBudget.ts';
import { openMapJournal } from './mapJournal.ts';

export type HoverRefreshOptions = HomeLookOptions & { hoverSource: TileSource; targets: readonly MapTile[] };

export type HoverRefreshResult = {
  code: string | null;
  reason: string | null;
  hovers: number;
  /**
   * Starts at the number of targets, and stays there when the pass gives no details.
   */
  unresolved: number;
  observed: number;
  moves: number;
};

/** Renews the counts of a few oases without pressing any. */
export async function refreshOasesByHover(options: HoverRefreshOptions): Promise<HoverRefreshResult> {
  const { hoverSource, home, targets, oasisSettings, state, store, shouldStop, now = Date.now } = options;
  const dayKey = localDayKey(now());
  const budget = hoverRefreshBudget(oasisSettings, state.discovery, dayKey);
  const tally = { reason: null, hovers: 0, unresolved: targets.length, observed: 0, moves: 0 };
  if (budget.moves < 1) return { ...tally, code: TILE_SOURCE_STOP.BUDGET };

  const journal = openMapJournal(state, { store, scanVillage: home, dayKey });
  const attempts: number[] = [];
  const onAttempt = (mapId: number) => attempts.push(mapId);
  const request = { center: { x: home.x, y: home.y }, tiles: targets, budget, shouldStop, onAttempt };
  const { code, details = {} } = await followPass(hoverSource, request, {
    failureCode: FRESH_READ_CODE.FAILED,
    onSpent(unit) {
      // The budget holds no clicks, so a spend of another unit means the source did something a
      // hover must not do, and the pass ends.
      if (unit !== SPEND_UNIT.MOVE) return FRESH_READ_CODE.FAILED;
      tally.moves += 1;
      return journal.spend(unit) ? null : FRESH_READ_CODE.STATE_WRITE_FAILED;
    },
    onTile(event) {
      // An event with a `target` is turned away before it is counted or entered, so it cannot
      // change the stored knowledge.
      if (event.target) return FRESH_READ_CODE.FAILED;
      tally.observed += 1;
      journal.observe(event);
      return null;
    },
  });

  const { reason = null, hovers = 0, unresolved = targets.length } = details;
  const result = { ...tally, code, reason, hovers, unresolved };
  // After a failed write nothing more is written. Without an observation or an attempt there is
  // nothing new to store, as the moves were already written when spent.
  if (code === FRESH_READ_CODE.STATE_WRITE_FAILED || tally.observed + attempts.length === 0) return result;
  journal.noteAttempts(attempts, toIso(now()));
  return journal.write() ? result : { ...result, code: FRESH_READ_CODE.STATE_WRITE_FAILED };
}
