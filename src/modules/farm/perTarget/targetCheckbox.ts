import type { GamePage } from '../../../utils/gamePage.ts';
import type { CheckboxSetResult } from '../farmListPage.ts';
import type { FarmListCandidate } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';

/** Ticks or unticks a target wherever its row stands by now; null when the page has no box for it any more. */
export async function setTargetCheckbox(
  farmPage: FarmPage,
  page: GamePage,
  target: FarmListCandidate,
  desiredState: boolean,
  logLabel: string,
): Promise<CheckboxSetResult | null> {
  const reacquireCheckbox = async () => (await farmPage.reacquireTarget(page, target)).checkbox;
  const checkbox = await reacquireCheckbox();
  return checkbox && farmPage.setCheckboxStateWithMouse(page, checkbox, desiredState, { logLabel, reacquireCheckbox });
}
