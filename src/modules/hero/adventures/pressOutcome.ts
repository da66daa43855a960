/*
 * Judges from the page after a click whether the adventure began, and falls back to unknown unless
 * one side is proven.
 */
import type { ExplorePressResult } from '../heroPage/explorePress.ts';
import { parseAdventureListEvidence } from '../heroPage/parsers/adventureList.ts';
import { rowOffersTarget } from '../heroPage/parsers/adventureRows.ts';
import {
  type ExploreTarget,
  PRESS_OUTCOME,
  type PressOutcome,
  type StartedAdventure,
} from '../state/adventureState.ts';

export type ClassifiedPress = { outcome: PressOutcome; started: StartedAdventure | null };

/** A press that is proven neither way may have taken. */
export function classifyPress({ startedSeen, evidence }: ExplorePressResult, target: ExploreTarget): ClassifiedPress {
  const parsed = parseAdventureListEvidence(evidence);
  // The place must match too, so that another adventure under way isn't taken for this one.
  if (startedSeen && parsed.ok && parsed.started?.place === target.place) {
    return { outcome: PRESS_OUTCOME.STARTED, started: parsed.started };
  }
  // Needs evidence without any started block and the same row still offering the target. Null
  // evidence gives undefined here, not 0, and so ends as unknown.
  const isUnchanged =
    !startedSeen && evidence?.started.length === 0 && rowOffersTarget(evidence.rows[target.rowIndex], target);
  return { outcome: isUnchanged ? PRESS_OUTCOME.NOT_STARTED : PRESS_OUTCOME.UNKNOWN, started: null };
}
