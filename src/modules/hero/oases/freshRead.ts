/*
 * Looks at one oasis on the map just before a send and boils the way the pass ended down to one
 * result. The day's budget is checked first; then a pass over that one tile stores what it spends
 * through the journal and enters the observation into the caller's `state`. The code the pass
 * ended on, together with the recorded observation, decides between a reading, a yield, a spent
 * budget and a failure. A result that carries `dialogHeld` leaves an open dialog with the caller,
 * who can pass the same result on to have it closed.
 */
import { localDayKey } from '../../../utils/localDay.ts';
import { isSameTile } from '../../../utils/worldMap.ts';
import { heroLog } from '../heroLog.ts';
import type { MapTile, TileObservation } from '../map/tileObservation.ts';
import {
  type ClickTileSource,
  TILE_SOURCE_STOP,
  type TileRequest,
  type TileSource,
  YIELD_CODES,
} from '../map/tileSource.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import { FRESH_READ_CODE, HALTING_CODES } from './discoveryCodes.ts';
import { followPass } from './followPass.ts';
import { freshnessBudget, isFreshnessBudgetSpent } from './mapBudget.ts';
import { type MapKnowledge, type MapStore, openMapJournal } from './mapJournal.ts';
import type { CentreVillage } from './oasisRegistry.ts';

/** What a look at the map from the hero's home needs. */
export type HomeLookOptions = Pick<TileRequest, 'shouldStop'> & {
  home: CentreVillage;
  oasisSettings: OasisSettings;
  state: MapKnowledge;
  store: MapStore;
  now?: () => number;
};

export type FreshReadOptions = HomeLookOptions &
  Pick<TileRequest, 'keepDialogOpen'> & { tileSource: TileSource; target: MapTile };

type FreshOutcome =
  | { ok: true; observation: TileObservation }
  | { ok: false; code: typeof FRESH_READ_CODE.BUDGET | typeof FRESH_READ_CODE.FAILED };

/** Either `fresh` or `yielded` is there. */
export type FreshReadResult = {
  fresh?: FreshOutcome;
  /** The page was given up before anything was read. */
  yielded?: string;
  /**
   * The code the pass ended on. It can stand beside a successful reading, since a recorded
   * observation outranks it.
   */
  sourceCode?: string | null;
  /** The code on which all map work must halt. */
  halted?: string | null;
  stopCode?: typeof FRESH_READ_CODE.STATE_WRITE_FAILED;
  /** The dialog is still open: the caller sends from it, or closes it. */
  dialogHeld?: true;
};

const FAILED = { ok: false, code: FRESH_READ_CODE.FAILED } as const;
const OVER_BUDGET = { ok: false, code: FRESH_READ_CODE.BUDGET } as const;

/** Reads the dialog of one oasis, right before a send. */
export async function readFreshOasis(options: FreshReadOptions): Promise<FreshReadResult> {
  const { tileSource, home, oasisSettings, state, store, shouldStop, keepDialogOpen, now = Date.now } = options;
  const { x, y, mapId } = options.target;
  const dayKey = localDayKey(now());
  // Leaves before a journal is opened or the tile source is touched, so a spent day causes neither
  // a write nor a move.
  if (isFreshnessBudgetSpent(oasisSettings, state.discovery, dayKey)) return { fresh: OVER_BUDGET };

  const journal = openMapJournal(state, { store, scanVillage: home, dayKey });
  const budget = freshnessBudget(oasisSettings, state.discovery, dayKey);
  const request = { center: { x, y }, tiles: [{ x, y, mapId }], budget, shouldStop, keepDialogOpen };
  // Kept apart from the outcome, because the dialog can stay open after a mismatch or a failed
  // write too, and the caller must learn of it then as well.
  const held: Pick<FreshReadResult, 'dialogHeld'> = {};
  let recorded: TileObservation | undefined;

  const { code } = await followPass(tileSource, request, {
    failureCode: FRESH_READ_CODE.FAILED,
    // A spend that could not be stored ends the pass, or later spends would go on against a
    // counter that the file does not hold.
    onSpent: (unit) => (journal.spend(unit) ? null : FRESH_READ_CODE.STATE_WRITE_FAILED),
    onTile(event) {
      const { observation, dialogHeld } = event;
      if (dialogHeld) held.dialogHeld = true;
      // Id and coordinates must both match. A reading of another tile is not entered in the
      // journal or recorded, but its open dialog has been noted above.
      if (observation.mapId !== mapId || !isSameTile(observation, { x, y })) return TILE_SOURCE_STOP.GEOMETRY_MISMATCH;
      journal.observe(event);
      recorded = observation;
      return journal.write() ? null : FRESH_READ_CODE.STATE_WRITE_FAILED;
    },
  });
  return { ...resultOf(code, recorded), ...held };
}

/** Never fails: a dialog that stays is logged. */
export async function closeHeldDialog(
  tileSource: Pick<ClickTileSource, 'closeHeldDialog'>,
  { dialogHeld }: FreshReadResult,
): Promise<void> {
  if (!dialogHeld) return;
  // A rejected close becomes null here and is logged as `unknown`, so the caller's own work goes
  // on.
  const closing = await tileSource.closeHeldDialog().catch(() => null);
  if (!closing?.ok) heroLog.info(`held tile dialog not closed: ${closing?.reason ?? 'unknown'}`);
}

function resultOf(sourceCode: string | null, observation: TileObservation | undefined): FreshReadResult {
  // Comes before the check for an observation: `recorded` is set before the write, so a reading
  // whose write failed would otherwise pass as a success.
  if (sourceCode === FRESH_READ_CODE.STATE_WRITE_FAILED) return { fresh: FAILED, stopCode: sourceCode };
  if (observation) return { fresh: { ok: true, observation }, sourceCode };
  if (sourceCode && YIELD_CODES.includes(sourceCode)) return { yielded: sourceCode };
  if (sourceCode === TILE_SOURCE_STOP.BUDGET) return { fresh: OVER_BUDGET, sourceCode };
  // `halted` is filled only when the code is one of the halting ones; another failure gives null
  // and leaves further map work open.
  return { fresh: FAILED, sourceCode, halted: HALTING_CODES.find((code) => code === sourceCode) ?? null };
}
