import { FORM_CHANGED, type GameForm } from '../../../game/forms.ts';
import { parseAmount } from '../../../game/texts.ts';
import { waitForDocument } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { getMouseController } from '../../../utils/hand/mouseController.ts';
import { clearAndType, readField } from '../../../utils/hand/typing.ts';
import { AMOUNT_FIELDS_SELECTOR, buildUnitInputSelector, TRAIN_BUTTON_SELECTOR } from './selectors.ts';

export type AmountEntryResult =
  | { success: true; clicked: true; retried: boolean; verifiedAmount: string }
  | { success: false; clicked: boolean; retried: boolean; reason: AmountEntryFailure };

type AmountEntryFailure = 'amount-input-click-failed' | 'amount-verification-failed' | typeof FORM_CHANGED;

/** Tells whether a new document has come since it was armed. */
export type SubmissionWatch = { settle(): Promise<{ navigated: boolean }> };

const AMOUNT_ENTRY_MAX_ATTEMPTS = 2;
const TYPING = { site: 'MILITARY amount typing', keyDelayMs: [60, 129] } as const;
const TRAIN_SUBMISSION_TIMEOUT_MS = 10_000;

/** Types the amount until the field shows exactly that. Throws when the page gets covered while it types. */
export async function enterAndVerifyTrainingAmount(
  page: GamePage,
  form: GameForm,
  { unitId, amount }: { unitId: string; amount: number },
): Promise<AmountEntryResult> {
  const field = page.locator(buildUnitInputSelector(unitId)).first();
  const text = String(amount);
  if (!(await succeeds(getMouseController(page).clickLocator(field)))) {
    return { success: false, clicked: false, retried: false, reason: 'amount-input-click-failed' };
  }
  for (let attempt = 1; attempt <= AMOUNT_ENTRY_MAX_ATTEMPTS; attempt += 1) {
    await clearAndType(page, text, TYPING);
    const [shown, unitsInForm] = await form.read(() => Promise.all([readField(field), readUnitsInForm(page)]));
    const retried = attempt > 1;
    if (unitsInForm > 1) return { success: false, clicked: true, retried, reason: FORM_CHANGED };
    if (shown === text) return { success: true, clicked: true, retried, verifiedAmount: shown };
  }
  return { success: false, clicked: true, retried: true, reason: 'amount-verification-failed' };
}

/** Presses nothing: here a dry run ends. */
export function moveCursorToTrainButton(page: GamePage): Promise<boolean> {
  return succeeds(getMouseController(page).moveToLocator(page.locator(TRAIN_BUTTON_SELECTOR).first()));
}

/** Whether the press was dispatched. */
export function pressAndReleaseTrainButton(page: GamePage): Promise<boolean> {
  return succeeds(getMouseController(page).pressAndRelease());
}

/** The form posts back to its own address, so only a navigation tells the new page from the old. */
export function armTrainingSubmissionWatch(page: GamePage, timeout = TRAIN_SUBMISSION_TIMEOUT_MS): SubmissionWatch {
  const navigation = succeeds(page.waitForNavigation({ waitUntil: 'domcontentloaded', timeout }));
  return {
    async settle() {
      const navigated = await navigation;
      if (navigated) await waitForDocument(page);
      return { navigated };
    },
  };
}

/** One press orders all of them. */
async function readUnitsInForm(page: GamePage): Promise<number> {
  const fields = await page.$$eval(AMOUNT_FIELDS_SELECTOR, (inputs) =>
    inputs.map((input) => ({ unit: input.getAttribute('name'), text: (input as HTMLInputElement).value })),
  );
  return new Set(fields.filter(({ text }) => parseAmount(text)).map(({ unit }) => unit)).size;
}

function succeeds(step: Promise<unknown>): Promise<boolean> {
  return step.then(
    () => true,
    () => false,
  );
}
