/*
 * Drives the create-offer dialog up to the point where it shows the wanted row, and closes it
 * again. `prepareOfferDialog` opens it, fills the give side and then the want side, and checks the
 * whole form; its helpers share `form`, the latest reading. Clicks and typing are not believed on
 * their own: the dialog is polled until it shows their effect. Pressing the create button is left
 * to the caller, who also has to cancel the dialog after a refusal.
 */
import type { MarketOfferTemplate, MarketResource } from '../../../../config/market.ts';
import { pauseBeforeLook } from '../../../../utils/pollUntil.ts';
import { MARKET_OFFER_CODE, type OfferRefusal } from './offerAttempt.ts';
import {
  FORM_MISMATCH,
  type FormMismatch,
  formDetail,
  formMismatch,
  type OfferForm,
  type OfferFormRead,
  type Side,
  showsResource,
} from './offerForm.ts';
import type { OfferTab } from './offerTab.ts';

const DIALOG_OPEN_POLLS = 15;
const DIALOG_CLOSE_POLLS = 15;
const PICK_POLLS = 8;
const AMOUNT_POLLS = 6;
const WANT_ENABLE_POLLS = 10;
const FORM_SETTLE_POLLS = 8;
const TYPING_ATTEMPTS = 2;
const FORM_READ_PAUSE_MS = [250, 450] as const;
const CANCEL_CHECK_PAUSE_MS = [200, 400] as const;
const CLOSE_WAIT_PAUSE_MS = [300, 600] as const;

const SIDE_MISMATCH = {
  give: { resource: FORM_MISMATCH.GIVE_RESOURCE, amount: FORM_MISMATCH.GIVE_AMOUNT },
  want: { resource: FORM_MISMATCH.WANT_RESOURCE, amount: FORM_MISMATCH.WANT_AMOUNT },
} as const;

/** Opens the dialog and fills it; null when it then shows exactly the row. */
export async function prepareOfferDialog(tab: OfferTab, row: MarketOfferTemplate): Promise<OfferRefusal | null> {
  // Each reading replaces this, failed ones included, so the refusal's detail describes the last
  // state seen.
  let form: OfferFormRead = { ok: false, reason: FORM_MISMATCH.FORM_MISSING };

  if (await isDialogOpen(tab)) return { code: MARKET_OFFER_CODE.DIALOG_ALREADY_OPEN };
  // More than one button is refused like none, since it would be unclear which to press.
  if ((await tab.count('openButton')) !== 1) return { code: MARKET_OFFER_CODE.OPEN_BUTTON_MISSING };
  // Any readable form counts as open here; its contents are checked later. A failed press skips
  // the waiting.
  const hasOpened = (await succeeds(tab.press('openButton'))) && (await comesToShow(DIALOG_OPEN_POLLS, () => true));
  if (!hasOpened) return { code: MARKET_OFFER_CODE.DIALOG_NOT_OPENED };
  const mismatch = await fill();
  return mismatch && { code: MARKET_OFFER_CODE.FORM_MISMATCH, mismatch, detail: formDetail(form) };

  async function fill(): Promise<FormMismatch | null> {
    const giving = (await pick('give', row.giveResource)) ?? (await typeAmount('give', row.giveAmount));
    if (giving) return giving;
    // `pick` relies on `form` to decide whether a click is needed, so the want side starts from a
    // reading taken after the give side was filled.
    form = await tab.readForm();
    const wanting =
      (await pick('want', row.wantResource)) ?? (await awaitWantInput()) ?? (await typeAmount('want', row.wantAmount));
    if (wanting) return wanting;
    // The answer is not needed: if the form does not settle in time, the next line names what is
    // wrong in the last reading.
    await comesToShow(FORM_SETTLE_POLLS, (shown) => !formMismatch(shown, row));
    return formMismatch(form, row);
  }

  async function pick(side: Side, resource: MarketResource): Promise<FormMismatch | null> {
    const isPicked = (shown: OfferForm) => showsResource(shown[side], resource);
    // A resource already shown is not clicked again.
    if (form.ok && isPicked(form)) return null;
    if (!(await succeeds(tab.pick(side, resource)))) return FORM_MISMATCH.CLICK_FAILED;
    return (await comesToShow(PICK_POLLS, isPicked)) ? null : SIDE_MISMATCH[side].resource;
  }

  async function typeAmount(side: Side, amount: number): Promise<FormMismatch | null> {
    for (let attempt = 0; attempt < TYPING_ATTEMPTS; attempt += 1) {
      const hasTyped = await tab.typeAmount(side, amount).catch(() => null);
      // Null stands for a typing call that threw, false for one that found no input. Neither is
      // retried; a second attempt is made only if the typed amount does not show up.
      if (!hasTyped) return hasTyped === null ? FORM_MISMATCH.CLICK_FAILED : FORM_MISMATCH.INPUT_MISSING;
      if (await comesToShow(AMOUNT_POLLS, (shown) => shown[side].amount === amount)) return null;
    }
    return SIDE_MISMATCH[side].amount;
  }

  /** The game frees it a moment after an amount is offered. */
  async function awaitWantInput(): Promise<FormMismatch | null> {
    // Must be exactly false: null means there is no input, which keeps the wait going and ends as
    // a disabled input.
    const isFree = await comesToShow(WANT_ENABLE_POLLS, ({ want }) => want.inputDisabled === false);
    return isFree ? null : FORM_MISMATCH.WANT_INPUT_DISABLED;
  }

  function comesToShow(polls: number, accepts: (shown: OfferForm) => boolean): Promise<boolean> {
    return comesTrue(polls, FORM_READ_PAUSE_MS, async () => {
      form = await tab.readForm();
      return form.ok && accepts(form);
    });
  }
}

/** Answers whether the dialog is gone. */
export async function cancelDialog(tab: OfferTab): Promise<boolean> {
  // Without a cancel button there is nothing to press, so the answer depends on whether the form
  // is there.
  if ((await tab.count('cancel')) === 0) return !(await isDialogOpen(tab));
  // A failing press is ignored because the looks that follow decide whether the dialog has gone.
  await succeeds(tab.press('cancel'));
  return comesTrue(DIALOG_CLOSE_POLLS, CANCEL_CHECK_PAUSE_MS, async () => !(await isDialogOpen(tab)));
}

export async function closesByItself(tab: OfferTab): Promise<boolean> {
  const isGone = async () => !(await isDialogOpen(tab));
  // The first look comes without a pause, so a dialog that is already gone costs no waiting; up to
  // 15 paused looks follow.
  return (await isGone()) || comesTrue(DIALOG_CLOSE_POLLS, CLOSE_WAIT_PAUSE_MS, isGone);
}

/** So many looks at most, each after a pause. */
async function comesTrue(looks: number, pauseMs: readonly [number, number], isTrue: () => Promise<boolean>) {
  for (let look = 0; look < looks; look += 1) {
    await pauseBeforeLook(pauseMs);
    if (await isTrue()) return true;
  }
  return false;
}

const isDialogOpen = async (tab: OfferTab) => (await tab.count('form')) > 0;

const succeeds = (action: Promise<unknown>) =>
  action.then(
    () => true,
    () => false,
  );
