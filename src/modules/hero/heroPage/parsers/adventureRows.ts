/*
 * Compares adventures with the rows drawn on the page. `joinAdventure` merges an entry of the
 * script with its row or names the first difference; the row checks then tell whether a freshly
 * read row still is a chosen target. Both sides read danger and shown duration in the same way, so
 * their values can be compared directly.
 */
import { parseDurationSeconds, shownText } from '../../../../game/texts.ts';
import { asFilledText } from '../../../../utils/readers.ts';
import { type AdventureRow, DANGER, type Danger, type ExploreTarget } from '../../state/adventureState.ts';
import type { AdventureListEvidence, AdventureRowEvidence } from './adventureList.page.ts';
import { ADVENTURE_LIST_DETAIL, type AdventureListDetail } from './adventureListDetail.ts';
import type { ListedAdventure } from './adventureViewData.ts';
import { onlyOne } from './heroText.ts';

/**
 * Applies in both directions: for 600 seconds in the script, 598 to 602 on the page pass and 603
 * does not.
 */
const DURATION_TOLERANCE_SECONDS = 2;

/**
 * A longer label is dropped to null; the adventure itself stays valid.
 */
const PLACE_LABEL_MAX = 80;

const DANGER_ICON_CLASSES = new Map<string, Danger>([
  ['difficulty_hard', DANGER.HARD],
  ['difficulty_normal', DANGER.NORMAL],
]);

/** The adventure, when the script and the drawn row tell the same; else where they differ. */
export function joinAdventure(
  { number, place, distance, travelingDuration, difficulty }: ListedAdventure,
  row: AdventureListEvidence['rows'][number],
): AdventureRow | AdventureListDetail {
  if (!row.placeClasses.includes(place)) return ADVENTURE_LIST_DETAIL.PLACE_MISMATCH;
  const danger = dangerOf(row);
  if (!danger) return ADVENTURE_LIST_DETAIL.DANGER_ICON_MISSING;
  // Null means that the row had no button or several.
  if (row.exploreDisabled === null) return ADVENTURE_LIST_DETAIL.EXPLORE_BUTTON_NOT_UNIQUE;
  const seconds = parseDurationSeconds(row.durationText);
  if (seconds === null) return ADVENTURE_LIST_DETAIL.DURATION_UNREADABLE;
  if (Math.abs(seconds - travelingDuration) > DURATION_TOLERANCE_SECONDS)
    return ADVENTURE_LIST_DETAIL.DURATION_MISMATCH;

  const label = asFilledText(row.placeAlt);
  return {
    number,
    place,
    placeLabel: label && label.length <= PLACE_LABEL_MAX ? label : null,
    distance,
    travelingDurationSeconds: travelingDuration,
    durationText: shownText(row.durationText),
    danger,
    difficultyRaw: difficulty,
    exploreEnabled: !row.exploreDisabled,
  };
}

/**
 * The shown text is compared exactly, without the tolerance used when joining.
 */
export function rowMatchesTarget(row: AdventureRowEvidence, { place, durationText, danger }: ExploreTarget): boolean {
  return row.placeClasses.includes(place) && shownText(row.durationText) === durationText && dangerOf(row) === danger;
}

/** The row still is the target, and its one button is on. */
export function rowOffersTarget(row: AdventureRowEvidence | null | undefined, target: ExploreTarget): boolean {
  // Strictly false: null, for no single button, and undefined, for no row, must not count as a
  // button that is on.
  return row?.exploreDisabled === false && rowMatchesTarget(row, target);
}

/**
 * The same rule as `isAdventureListSettledInPage`, applied to evidence already gathered.
 */
export function isAdventureEvidenceSettled(evidence: AdventureListEvidence, expectedRows: number): boolean {
  return evidence.started.length > 0 || (evidence.tableCount <= 1 && evidence.rows.length === expectedRows);
}

/**
 * Unknown class names drop out. Icons for both hard and normal leave two meanings, and so no
 * danger.
 */
function dangerOf({ dangerIcons }: AdventureRowEvidence): Danger | null {
  return onlyOne(dangerIcons.flat().flatMap((name) => DANGER_ICON_CLASSES.get(name) ?? []));
}
