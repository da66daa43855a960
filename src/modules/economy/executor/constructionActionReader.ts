/*
 * Turns the build controls of an open page into one observation, either for the upgrade block of a
 * building or for a contract given by its root. The reading functions run inside the page and hand
 * back plain facts, which are judged and classified out here. A second, smaller read looks again
 * at one button that has already been located, under a time limit, so that a press can be checked
 * at the last moment.
 */
import { BUILD_PAGE } from '../../../game/buildPage.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { inTime } from '../../../utils/inTime.ts';
import {
  CONSTRUCTION_ACTION_CANDIDATE_SELECTOR,
  readConstructionControlsInPage,
  readUpgradeBlockInPage,
  UPGRADE_BLOCK_SELECTOR,
  type UpgradeButtonFacts,
} from './constructionAction.page.ts';
import {
  CONSTRUCTION_ACTION_REASON,
  type ConstructionActionObservation,
  classifyConstructionAction,
  classifyUpgradeAction,
  judgeUpgradeBlock,
  type UpgradeBlockExpectation,
  unavailable,
} from './constructionAction.ts';

/** Where the button is looked for: in the upgrade block of a building, or in one contract of an empty slot. */
export type ActionScope = { upgradeBlock: UpgradeBlockExpectation } | { root: Locator };

const UPGRADE_BUTTON_READ_TIMEOUT_MS = 5_000;

/** Never fails and never presses. */
export async function observeConstructionActionCapability(
  page: GamePage,
  { attemptedTargetLevel, ...scope }: { attemptedTargetLevel: number } & ActionScope,
): Promise<ConstructionActionObservation> {
  // A rejected read becomes an observation with the reason `OBSERVATION_FAILED`, so callers handle
  // it like a button that is not available.
  const observeIn = (root: Locator, classify: typeof classifyConstructionAction) =>
    root
      .locator(CONSTRUCTION_ACTION_CANDIDATE_SELECTOR)
      .evaluateAll(readConstructionControlsInPage, UPGRADE_BLOCK_SELECTOR)
      .then((controls) => classify({ controls, attemptedTargetLevel }), observationFailed);

  if ('root' in scope) return observeIn(scope.root, classifyConstructionAction);
  // The block's identity and its buttons are read side by side, and each read turns its own
  // failure into an observation, so neither rejection discards the other's answer.
  const [wrongBlock, action] = await Promise.all([
    page.evaluate(readUpgradeBlockInPage, { build: BUILD_PAGE.build, block: UPGRADE_BLOCK_SELECTOR }).then(
      (facts) => judgeUpgradeBlock(facts, scope.upgradeBlock),
      (error) => observationFailed(error, { phase: 'upgrade-block' }),
    ),
    observeIn(page.locator(UPGRADE_BLOCK_SELECTOR), classifyUpgradeAction),
  ]);
  // The verdict on the block comes first: a button that classifies well still counts for nothing
  // when its block is not the expected building at the expected level.
  return wrongBlock ?? action;
}

/** Null when the button is gone or the page does not answer in time. */
export async function readResolvedUpgradeButton(button: Locator): Promise<UpgradeButtonFacts | null> {
  const read = button.evaluateAll(readConstructionControlsInPage, UPGRADE_BLOCK_SELECTOR);
  const late = () => new Error('The page did not answer in time.');
  // An empty list, a rejected read and a late one all end as null: the first through the default
  // in the destructuring, the others through the empty list from the catch.
  const [facts = null] = await inTime(read, UPGRADE_BUTTON_READ_TIMEOUT_MS, late).catch(() => []);
  return facts;
}

function observationFailed(error: unknown, details: { phase?: string } = {}): ConstructionActionObservation {
  return unavailable(CONSTRUCTION_ACTION_REASON.OBSERVATION_FAILED, { ...details, message: safeErrorMessage(error) });
}
