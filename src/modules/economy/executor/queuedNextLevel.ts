/*
 * Guards an upgrade ordered on top of levels that are already queued on the same slot. It compares
 * the level offered by the page with the attempted one and turns a doubt into a refusal that
 * carries both. Null means only that no such doubt was found; an action without a signature can
 * still pass and is left to the caller to refuse.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import { asInteger, listOf } from '../../../utils/readers.ts';
import { CONSTRUCTION_ACTION_REASON, type ConstructionActionObservation } from './constructionAction.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import { type ExecutorRefusal, refusal, type TargetDescriptor } from './executorResult.ts';

type Doubt =
  | { reason: 'offered-level-mismatch' | 'offered-level-unreadable'; offeredLevel: number | null }
  | { reason: 'page-level-mismatch'; pageLevel: number };

/**
 * A level on top of queued ones is pressed only when the button itself names it: its handler carries no level, and a
 * page that does not count the queue would order another one.
 */
export function refuseUnverifiedQueuedNextLevel(
  action: ConstructionActionObservation,
  { slotId, currentLevel, queuedTargetLevel, attemptedTargetLevel }: TargetDescriptor,
  expectedGid: number,
): ExecutorRefusal | null {
  // Without queued levels there is nothing to confuse, so the check does not apply.
  if (queuedTargetLevel === undefined) return null;
  const doubt = findDoubt(action, attemptedTargetLevel, expectedGid);
  if (!doubt) return null;
  const queuedNextLevelRefused = { slotId, currentLevel, queuedTargetLevel, attemptedTargetLevel, ...doubt };
  return refusal(CODE.PENDING_CONSTRUCTION_AT_SLOT, { slotId, queuedNextLevelRefused });
}

/**
 * For a building at level 3 with 4 and 5 queued, the attempted level is 6. A button text that
 * names 4 gives `offered-level-mismatch`, and one without a single readable amount gives
 * `offered-level-unreadable`.
 */
function findDoubt(action: ConstructionActionObservation, level: number, expectedGid: number): Doubt | null {
  if (action.signature) {
    const offeredLevel = onlyAmountIn(action.actionText);
    if (offeredLevel === null) return { reason: 'offered-level-unreadable', offeredLevel };
    return offeredLevel === level ? null : { reason: 'offered-level-mismatch', offeredLevel };
  }
  const { reason, details } = action;
  if (reason === CONSTRUCTION_ACTION_REASON.TARGET_LEVEL_MISMATCH) {
    return { reason: 'offered-level-mismatch', offeredLevel: asInteger(details.actionLevel) };
  }
  // A mismatched block is a doubt about the level only when the page names one building, the
  // expected one, and one level. Otherwise null leaves the mismatch to the caller, which has its
  // own refusal code for it.
  if (reason !== CONSTRUCTION_ACTION_REASON.UPGRADE_BLOCK_IDENTITY_MISMATCH) return null;
  const pageLevel = onlyOf(details.buildLevels);
  if (onlyOf(details.buildGids) !== expectedGid || pageLevel === null) return null;
  return { reason: 'page-level-mismatch', pageLevel };
}

/**
 * One number or nothing: [7] gives 7, while an empty list, an unreadable one and [7, 8] give null.
 */
function onlyOf(numbers: unknown): number | null {
  const [only = null, ...others] = listOf(asInteger)(numbers) ?? [];
  return others.length === 0 ? only : null;
}
