/*
 * Builds one offer row: two resource selects, two amounts, the positions and a remove button. The
 * village id and index are fixed when it is made, and what it shows comes with each draw. Typing
 * is passed on at once as raw text, and the row keeps no draft of its own. Its errors appear as
 * lines below it and as marks on the inputs concerned.
 */
import { translate } from '../../../i18n/translate.ts';
import { createChoices } from '../../../parts/choices.ts';
import { markInvalid, setAttribute, setDisabled, setText, setTitle } from '../../../parts/draw.ts';
import { make } from '../../../parts/elements.ts';
import type { Row } from '../../../parts/rows.ts';
import { resourceName } from '../status/words.ts';
import { createErrorList, makeAction } from './controls.ts';
import { describeRowErrors, type MarketFieldError } from './fieldErrors.ts';
import {
  OFFER_LIMITS,
  OFFER_RESOURCES,
  OFFER_TEMPLATE_INPUTS,
  type OfferField,
  type OfferTemplateDraft,
} from './offerDrafts.ts';

export type OfferRowItem = {
  /**
   * The place in the group, counted from 0.
   */
  index: number;
  draft: OfferTemplateDraft;
  errors: readonly MarketFieldError[];
  isLocked: boolean;
};

/**
 * The text is passed on unparsed, so blank or half-typed numbers reach the draft too.
 */
type OfferRowActions = { edit(field: OfferField, text: string): void; remove(): void };

export function createOfferRow(villageId: string, index: number, { edit, remove }: OfferRowActions): Row<OfferRowItem> {
  // The keys are the names in OFFER_TEMPLATE_INPUTS, so the loops below reach each input by its
  // field.
  const inputs = {
    giveResource: make('select', 'tl-input market-offer-resource'),
    giveAmount: makeNumber('market-offer-amount', OFFER_LIMITS.maxAmount),
    wantResource: make('select', 'tl-input market-offer-resource'),
    wantAmount: makeNumber('market-offer-amount', OFFER_LIMITS.maxAmount),
    positions: makeNumber('market-offer-positions', OFFER_LIMITS.maxPositions),
  };
  const drawGiven = createChoices(inputs.giveResource);
  const drawWanted = createChoices(inputs.wantResource);
  const give = make('span', 'tl-label');
  const want = make('span', 'tl-label');
  const positions = make('span', 'tl-label');
  const removal = makeAction(`marketOfferRemove-${villageId}-${index}`, 'tl-btn--link market-offer-remove', remove);
  const errorList = make('ul', 'market-offer-row-errors');
  const drawErrors = createErrorList(errorList);
  const element = make(
    'div',
    'market-offer-row',
    make('span', 'market-offer-side', give, inputs.giveResource, inputs.giveAmount),
    make('span', 'market-offer-arrow', '→'),
    make('span', 'market-offer-side', want, inputs.wantResource, inputs.wantAmount),
    make('span', 'market-offer-side', positions, inputs.positions, removal),
    errorList,
  );
  removal.append('✕');
  element.dataset.rowIndex = String(index);
  for (const field of OFFER_TEMPLATE_INPUTS) {
    // Village and index keep the ids apart, as in marketOffer-giveAmount-1-0 for the first row of
    // village 1.
    inputs[field].id = `marketOffer-${field}-${villageId}-${index}`;
    // This event fires at each keystroke, and for the selects when a choice is made.
    inputs[field].addEventListener('input', () => edit(field, inputs[field].value));
  }

  return {
    element,
    draw({ draft, errors, isLocked }) {
      // Users count from 1, so index 0 is read out as row 1.
      const label = translate('market.offers.templates.row', { n: index + 1 });
      const resources = OFFER_RESOURCES.map((value) => ({ value, label: resourceName(value) }));
      const { lines, fields } = describeRowErrors(draft, errors);
      // The choices are drawn before the loop below, because a select can only take a value it has
      // an option for.
      drawGiven(resources, draft.giveResource);
      drawWanted(resources, draft.wantResource);
      setText(give, translate('market.offers.templates.give'));
      setText(want, translate('market.offers.templates.want'));
      setText(positions, translate('market.offers.templates.positions'));
      for (const field of OFFER_TEMPLATE_INPUTS) {
        const input = inputs[field];
        // Written only when it differs, as setting a value can move the cursor. A number input
        // also reports blank for text it cannot parse yet, such as '1e'; the draft is then blank
        // as well, and what was typed is left in place.
        if (input.value !== draft[field]) input.value = draft[field];
        setAttribute(input, 'aria-label', `${label}: ${translate(`market.offers.templates.${field}`)}`);
        setDisabled(input, isLocked);
        markInvalid(input, fields.includes(field));
      }
      setTitle(removal, translate('market.offers.templates.remove'));
      // Uses the title set on the line before.
      setAttribute(removal, 'aria-label', `${label}: ${removal.title}`);
      setDisabled(removal, isLocked);
      // A null among the fields means an error of the whole row, such as a repeat, which belongs
      // to no single input.
      element.classList.toggle('market-offer-row--invalid', fields.includes(null));
      drawErrors(lines);
    },
  };
}

/**
 * The bounds guide the browser's controls but do not stop typing: a 0 still reaches the draft.
 */
function makeNumber(className: string, max: number): HTMLInputElement {
  const input = make('input', `tl-input tl-input--num ${className}`);
  return Object.assign(input, { type: 'number', min: '1', max: String(max), step: '1' });
}
