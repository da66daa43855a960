/*
 * Binds the in-page extractors, the parsers and the mouse and typing helpers to one page. A read
 * runs an extractor in the page and passes its evidence to a parser; if the evaluation fails, the
 * caller gets an `ok: false` result with a reason. Reading the form and sending it go through the
 * same `formSentBy` object, so `readForm` has to come before `pressCreate`.
 */
import type { MarketResource } from '../../../../config/market.ts';
import { DIALOG } from '../../../../game/dialogs.ts';
import { formSentBy } from '../../../../game/forms.ts';
import type { GamePage } from '../../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../../utils/hand/click.ts';
import { typeIntoField } from '../../../../utils/hand/typing.ts';
import { ACTIVE_VILLAGE_ID_SELECTOR, MERCHANTS, OFFER_TAB_ROOT } from '../../page/selectors.ts';
import { FORM_MISMATCH, type OfferFormRead, parseCreateOfferEvidence, type Side } from './offerForm.ts';
import { extractCreateOfferEvidence, extractOfferTabEvidence } from './offerTab.page.ts';
import { OFFER_READ_FAILURE, type OfferTabRead, parseOfferTabEvidence } from './offerTabRead.ts';

/** Eyes and hand on the open offer tab. What reads never throws; what acts throws as the hand does. */
export type OfferTab = {
  readOffers(): Promise<OfferTabRead>;
  readForm(): Promise<OfferFormRead>;
  count(part: 'openButton' | 'form' | 'cancel'): Promise<number>;
  press(button: 'openButton' | 'cancel'): Promise<unknown>;
  pick(side: Side, resource: MarketResource): Promise<unknown>;
  /** False when the side has no input. */
  typeAmount(side: Side, amount: number): Promise<boolean>;
  /** Sends what was last read, or fails with `FORM_CHANGED`. */
  pressCreate(isStillRight: () => boolean): Promise<unknown>;
};

const CREATE_OFFER_SELECTORS = {
  openButton: `${OFFER_TAB_ROOT} .headerWrapper button.textButtonV2.green`,
  form: DIALOG.offer,
  pickers: `${DIALOG.offer} .resourcePicker`,
  option: '.resource',
  select: 'button.selectResource',
  amountInput: '.inputRatio .nominator input',
  cancel: `${DIALOG.offer} .actionButtons button.cancel`,
  create: `${DIALOG.offer} .actionButtons button.create`,
} as const;

/**
 * `MERCHANTS` has to bring the `available` and `capacity` keys that the extractor asks for.
 */
const OFFER_TAB_SELECTORS = { root: OFFER_TAB_ROOT, villageId: ACTIVE_VILLAGE_ID_SELECTOR, ...MERCHANTS } as const;

/**
 * Zero-based places of the pickers in the dialog: the first is for what is given, the second for
 * what is wanted. If the page swapped them, picks and amounts would land on the wrong side.
 */
const PICKER = { give: 0, want: 1 } as const;
const TYPING = {
  site: 'MARKET offer typing',
  keyDelayMs: [60, 129],
  backspace: false,
  click: { hitTestAccept: 'label' },
} as const;

export function offerTabOn(page: GamePage): OfferTab {
  const form = formSentBy(page, CREATE_OFFER_SELECTORS.create);
  const find = (part: keyof typeof CREATE_OFFER_SELECTORS) => page.locator(CREATE_OFFER_SELECTORS[part]);
  // Builds a locator without looking yet, so each use finds the picker as it is at that moment.
  const inPicker = (side: Side, selector: string) => find('pickers').nth(PICKER[side]).locator(selector).first();

  return {
    readOffers: () =>
      page
        .evaluate(extractOfferTabEvidence, OFFER_TAB_SELECTORS)
        .then(parseOfferTabEvidence, () => ({ ok: false, reason: OFFER_READ_FAILURE.EVALUATE_FAILED })),
    readForm: () =>
      form
        .read(() => page.evaluate(extractCreateOfferEvidence, CREATE_OFFER_SELECTORS))
        .then(parseCreateOfferEvidence, () => ({ ok: false, reason: FORM_MISMATCH.FORM_UNREADABLE })),
    // A count that fails reads as 0, the same as a part that is not there.
    count: (part) =>
      find(part)
        .count()
        .catch(() => 0),
    press: (button) => humanMouseClick(page, find(button).first()),
    // Narrows the option by the resource's own class before taking its button, so the click
    // depends on the resource and not on its place in the picker.
    pick: (side, resource) =>
      humanMouseClick(
        page,
        inPicker(side, `${CREATE_OFFER_SELECTORS.option}.${resource} ${CREATE_OFFER_SELECTORS.select}`),
      ),
    async typeAmount(side, amount) {
      const input = inPicker(side, CREATE_OFFER_SELECTORS.amountInput);
      // Looked for before typing, so false also means that nothing was typed. A failed count ends
      // here too.
      if ((await input.count().catch(() => 0)) === 0) return false;
      await typeIntoField(page, input, String(amount), TYPING);
      return true;
    },
    // The check is synchronous for callers and is wrapped here to give `send` a promise.
    pressCreate: (isStillRight) => form.send({ isStillRight: async () => isStillRight() }),
  };
}
