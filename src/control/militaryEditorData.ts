/*
 * Collects what the training editor shows beside the villages' settings: building states, default
 * times, unit names and the account's tribe. It returns a function that gathers everything anew at
 * each call. Building states and the stored tribe each have a fallback, so a failed read there
 * does not cost the editor the rest.
 */
import type { Config } from '../config/config.ts';
import { UNIT_NAMES_BY_TRIBE } from '../config/units.ts';
import { BUILDING_STATE_ERROR, type BuildingStates } from '../modules/military/state/buildingState.ts';
import { readOr } from '../utils/readOr.ts';

/** What the editor of the villages' training needs beside their settings. */
export type MilitaryEditorData = BuildingStates & {
  defaults: { targetQueueSeconds: number; minTrainingBatchSeconds: number };
  /** By the tribe's number, then by the unit's. */
  unitNames: Record<string, Record<string, string>>;
  /**
   * The tribe that was seen goes before the stored one; null when neither is known.
   */
  accountTribe: number | null;
};

export type MilitaryEditorDataDeps = {
  config: Pick<Config, 'maxTrainingQueueTime' | 'minTrainingBatchSeconds'>;
  readAllBuildingStates(): BuildingStates;
  getSeenTribeId(): number | null;
  getStoredTribeId(): number | null;
};

/**
 * Has the same shape as a failed answer of the reader itself, so the editor needs to handle one
 * kind of failure.
 */
const UNREADABLE: BuildingStates = { ok: false, error: BUILDING_STATE_ERROR.UNREADABLE, buildings: null };

export function createMilitaryEditorDataCommand(deps: MilitaryEditorDataDeps): () => MilitaryEditorData {
  const { config } = deps;
  return () => ({
    ...readOr(deps.readAllBuildingStates, UNREADABLE),
    defaults: {
      targetQueueSeconds: config.maxTrainingQueueTime,
      minTrainingBatchSeconds: config.minTrainingBatchSeconds,
    },
    unitNames: byNumber(UNIT_NAMES_BY_TRIBE, (units) => byNumber(units, String)),
    accountTribe: deps.getSeenTribeId() ?? readOr(deps.getStoredTribeId, null),
  });
}

/** "tribe3" and "t3" become "3". */
function byNumber<From, To>(table: Readonly<Record<string, From>>, convert: (value: From) => To): Record<string, To> {
  // Every character that is not a digit is dropped, wherever it stands. Two keys with the same
  // digits would fall together, and the later one would win.
  return Object.fromEntries(Object.entries(table).map(([key, value]) => [key.replace(/\D/g, ''), convert(value)]));
}
