import { isOnPage } from '../../../game/elements.ts';
import { FORM_CHANGED, formSentBy, type GameForm, isFormChanged } from '../../../game/forms.ts';
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { HUMAN_MOUSE_TARGET_CHANGED } from '../../../utils/hand/click.ts';
import { isClickPointNotOnTargetError } from '../../../utils/hand/clickErrors.ts';
import { isPageCoveredError } from '../../../utils/pageInputGate.ts';
import { type Departure, readDeparture, readPostConfirm } from '../../rallyPoint/departure.ts';
import { readConfirmPage } from '../../rallyPoint/sendPages.ts';
import { type ConfirmationPageCheck, type ExpectedRaid, verifyConfirmationPage } from './confirmationCheck.ts';
import { FORM_CONTROLS } from './formControls.ts';

export type SendConfirmation = ConfirmationPageCheck & { success: boolean; clickedConfirm: boolean };

export type RaidToConfirm = {
  expected: ExpectedRaid;
  /** Stops before Confirm. */
  isDryRun: boolean;
  /** Asked when the pointer rests on Confirm, right before the press. */
  canPressConfirm(travelDuration: string | null): boolean;
  /** Leads to the village's overview when the game does not show it by itself. */
  openOverview(): Promise<unknown>;
};

export const DEPARTURE_FAILURE = {
  left: null,
  stayed: 'Confirm was pressed, but the troops are still at home',
  unknown: 'Confirm was pressed, but the Rally Point does not show whether the troops left',
} as const;

const AFTER_CONFIRM_TIMEOUT_MS = 10_000;

/** Checks the confirmation page, presses Confirm once and proves that the troops left. Only the press throws. */
export async function confirmSendTroopsRaid(page: GamePage, raid: RaidToConfirm): Promise<SendConfirmation> {
  const form = formSentBy(page, FORM_CONTROLS.confirm);
  const check = await checkPage(page, form, raid.expected);
  const end = (reason: string | null, clickedConfirm = false) => ({
    ...check,
    success: !reason,
    reason,
    clickedConfirm,
  });
  if (check.reason || raid.isDryRun) return end(check.reason);
  if (!(await isOnPage(page, FORM_CONTROLS.confirm))) return end(`Confirm button (${FORM_CONTROLS.confirm}) not found`);

  try {
    await form.send({ isStillRight: async () => raid.canPressConfirm(check.travelDuration) });
  } catch (error) {
    if (isFormChanged(error)) return end(FORM_CHANGED);
    if (errorCode(error) === HUMAN_MOUSE_TARGET_CHANGED) return end('confirm-press-refused');
    // The hand's own word that nothing was pressed; after any other failure nobody knows.
    if (isClickPointNotOnTargetError(error) || isPageCoveredError(error)) return end(safeErrorMessage(error));
    throw error;
  }
  return end(DEPARTURE_FAILURE[await learnDeparture(page, raid)], true);
}

async function checkPage(page: GamePage, form: GameForm, expected: ExpectedRaid): Promise<ConfirmationPageCheck> {
  try {
    return verifyConfirmationPage((await form.read(() => readConfirmPage(page))).content, expected);
  } catch (error) {
    const reason = `Unable to verify confirmation page: ${safeErrorMessage(error)}`;
    return { ...verifyConfirmationPage(null, expected), reason };
  }
}

async function learnDeparture(page: GamePage, { expected, openOverview }: RaidToConfirm): Promise<Departure> {
  const after = await readPostConfirm(page, AFTER_CONFIRM_TIMEOUT_MS).catch(() => null);
  if (!after?.overviewPresent) await openOverview();
  // All of each type were sent, so as many stood at home.
  return readDeparture(page, { villageId: expected.sourceVillageId, atHome: expected.troops });
}
