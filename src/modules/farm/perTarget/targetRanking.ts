/*
 * Turns the candidates of all lists into one ranking and explains why the others got no place in
 * it. Losses are first spread to rows on the same tile, since scoring leaves out whatever is
 * marked unsafe; the ranking then numbers what scoring returns and names whose troops each target
 * takes. The explanations come from comparing the candidates with that ranking, so they need the
 * same rows that were ranked.
 */
import type { FarmingStrategy } from '../../../config/farm.ts';
import { type Coordinates, isSameTile } from '../../../utils/worldMap.ts';
import type { FarmListCandidate } from '../farmListRow.ts';
import { formatCoordinates, type RankedTarget, type TargetRejection, unitOf } from './rankedTarget.ts';
import { evaluateAndSortTargets, hasExplicitDangerIcon } from './targetScoring.ts';

/**
 * A place that stands in several lists is unsafe in all of them once it is in one, as far as the others mind. The game
 * gives it another id in each list.
 */
export function propagateUnsafeLastRaidAcrossDuplicates(
  candidates: readonly FarmListCandidate[],
  lostPlaces: readonly Coordinates[],
): FarmListCandidate[] {
  // Rows that were lost outright do not spread from here; those places come in through
  // `lostPlaces`.
  const costly = candidates.filter((row) => row.isUnsafeLastRaid && row.unsafeLastRaidReason === 'won_with_losses');
  return candidates.map((row) => {
    const isAt = (place: Coordinates | null) => isSameTile(place, row.place);
    // A row that allows yellow ignores losses seen in other lists, but not a place in
    // `lostPlaces`.
    const isCostly = !row.yellowAllowed && costly.some(({ place }) => isAt(place));
    const reason = lostPlaces.some(isAt) ? 'lost_last_attack' : isCostly ? 'won_with_losses' : null;
    if (!reason) return row;
    // A reason that the row already has wins over the one spread to it.
    return { ...row, isUnsafeLastRaid: true, unsafeLastRaidReason: row.unsafeLastRaidReason ?? reason };
  });
}

/** The targets of all lists in one order, the best first. */
export function rankTargets(
  candidates: readonly FarmListCandidate[],
  strategy: FarmingStrategy,
  debugCalculations: boolean,
): RankedTarget[] {
  const unsafe = candidates.filter(({ isUnsafeLastRaid }) => isUnsafeLastRaid);
  if (debugCalculations) for (const target of unsafe) logUnsafeTarget(target);

  console.log(`📋 Global strategy: ${strategy}`);
  // Counted by icons alone, so a row that is also unsafe by its last raid appears in both figures
  // of the log.
  const dangerous = candidates.filter(hasExplicitDangerIcon).length;
  const sorted = evaluateAndSortTargets(candidates, strategy);
  console.log(
    `⚔️ Global: filtered ${dangerous} dangerous targets; ${unsafe.length} unsafe last-raid targets; ` +
      `${sorted.length} valid targets remain using ${strategy} strategy.`,
  );
  // Once one home is known, lists without one get their own label as owner and so a budget of
  // their own. With no home known at all, the owner is null and all lists share one budget for
  // each kind of troops.
  const isAnyHomeKnown = sorted.some(({ homeVillageId }) => homeVillageId !== null);
  const ranked = sorted.map((target, index) => {
    const { homeVillageId, listLabel } = target;
    // A list of unknown home may take the troops of another: the last look before its start finds that out.
    const unknownOwner = isAnyHomeKnown ? listLabel : null;
    return { ...target, globalRank: index + 1, troopOwner: homeVillageId ? `village ${homeVillageId}` : unknownOwner };
  });
  if (debugCalculations) for (const target of ranked) logRankedTarget(target);
  return ranked;
}

/** Why candidates have no rank. */
export function explainUnranked(
  candidates: readonly FarmListCandidate[],
  ranked: readonly RankedTarget[],
): TargetRejection[] {
  // Rows are matched by where they stand, as both sides come from the same scan.
  const placeOf = ({ listIndex, rowIndex }: FarmListCandidate) => `${listIndex}:${rowIndex}`;
  const places = new Set(ranked.map(placeOf));
  return candidates
    .filter((target) => !places.has(placeOf(target)))
    .map((target) => ({ target, reason: whyUnranked(target) }));
}

/**
 * Goes from the firmest reason to the weakest: the last raid, then the icons, then the score. The
 * last two answers are reached by rows that scored 0, such as one with unknown distance under
 * `roi`, whose loot may have parsed well.
 */
function whyUnranked({ isUnsafeLastRaid, unsafeLastRaidReason, statusFlag, lootParseValid }: FarmListCandidate) {
  if (isUnsafeLastRaid) {
    return unsafeLastRaidReason === 'won_with_losses'
      ? 'Skipped: last raid won with losses (won_with_losses)'
      : 'Skipped: last raid was lost (lost_last_attack)';
  }
  if (hasExplicitDangerIcon({ statusFlag })) return `Skipped due to combat loss (${statusFlag})`;
  return lootParseValid
    ? 'Skipped: calculated score/ROI was 0 or invalid'
    : 'Skipped: last loot text could not be parsed';
}

function logUnsafeTarget(target: FarmListCandidate): void {
  const [sign, outcome] =
    target.unsafeLastRaidReason === 'won_with_losses' ? ['⚠️', 'won with losses'] : ['⚔️', 'was lost'];
  console.log(`${sign} FARM | Skipping target ${formatCoordinates(target)}: last raid ${outcome}.`);
}

function logRankedTarget(target: RankedTarget): void {
  const { globalRank, listLabel, targetId, distance, scoreLoot } = target;
  console.log(
    `📊 GLOBAL CANDIDATE | #${globalRank} | ${listLabel} | Target ${targetId} | Distance: ${distance} | ` +
      `Last loot: ${scoreLoot} | ${unitOf(target)}`,
  );
}
