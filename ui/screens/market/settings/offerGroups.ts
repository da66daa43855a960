/*
 * Shows a card for each listed village that has an offer group, and a select for giving one to the
 * others. Elements and listeners are made when a card is created, and drawing then brings them in
 * line with the editor's state. Controls report to the editor and do not keep edits themselves;
 * the change comes back with the next draw. The caller passes the lock and the current offers with
 * each draw, while groups, errors and villages are read from the editor.
 */
import type { OffersProjection } from '../../../../src/modules/market/offers/offersTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { createChoices } from '../../../parts/choices.ts';
import { setAttribute, setDisabled, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { byId, make, selectById } from '../../../parts/elements.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import { describeOfferGroupStatus, describeOfferNextCheck } from '../status/offerLines.ts';
import { createErrorList, makeAction, makeCheckbox } from './controls.ts';
import { createCopyPanel } from './copyPanel.ts';
import { fieldErrorText } from './fieldErrors.ts';
import { type Village, villageLabel } from './formModel.ts';
import { OFFER_LIMITS, type OfferGroupDraft } from './offerDrafts.ts';
import type { OfferEditor } from './offerEditor.ts';
import { createOfferRow, type OfferRowItem } from './offerRow.ts';

/**
 * These come from outside the editor; offers is null while there is no projection to show.
 */
type Surroundings = { isLocked: boolean; offers: OffersProjection | null };
type GroupItem = Surroundings & { village: Village; group: OfferGroupDraft };

/**
 * Looks up its elements at once, so they must be on the page by then, and returns the function
 * that draws.
 */
export function createOfferGroups(editor: OfferEditor): (surroundings: Surroundings) => void {
  const empty = byId('marketOfferGroupsEmpty');
  const add = selectById('marketOfferAddVillage');
  const drawChoices = createChoices(add);
  const drawGroups = createRows<GroupItem>(byId('marketOfferGroups'), {
    // The village id ties a card to its village, even when cards before it come or go.
    keyOf: ({ village }) => village.id,
    createRow: ({ village }) => createGroupCard(editor, village.id),
  });
  add.addEventListener('change', () => {
    // The first choice, with an empty value, is the prompt and adds nothing.
    if (add.value) editor.addGroup(add.value);
  });

  return (surroundings) => {
    const { villages, groups } = editor.state();
    // Cards follow the order of the villages, and a group whose village is not listed gets none.
    const shown = villages.flatMap((village) => {
      const group = groups[village.id];
      return group ? [{ ...surroundings, village, group }] : [];
    });
    const free = villages.filter(({ id }) => !(id in groups));
    const choices = free.map((village) => ({ value: village.id, label: villageLabel(village) }));
    drawGroups(shown);
    setHidden(empty, shown.length > 0);
    // Each draw selects the prompt again, so the village just added does not stay chosen.
    drawChoices([{ value: '', label: translate('market.offers.groups.addVillage') }, ...choices], '');
    setDisabled(add, surroundings.isLocked || free.length === 0);
  };
}

/**
 * The card keeps just the id, and takes the village's name and its group anew from each draw.
 */
function createGroupCard(editor: OfferEditor, id: string): Row<GroupItem> {
  const name = make('h3', 'tl-cell-name');
  const enabled = makeCheckbox(`marketOfferGroupEnabled-${id}`, 'tl-checkbox', (isOn) => editor.switchGroup(id, isOn));
  const enabledWord = make('span');
  const copy = makeAction(`marketOfferCopy-${id}`, 'tl-btn--link market-offer-copy-open', () => editor.openCopy(id));
  const remove = makeAction(`marketOfferGroupRemove-${id}`, 'tl-btn--link market-offer-group-remove', () => {
    editor.removeGroup(id);
  });
  const status = make('p', 'tl-setting-hint market-offer-group-status');
  const nextCheck = make('p', 'tl-setting-hint market-offer-group-next-check');
  // The callback puts the focus on this card's copy link.
  const copyPanel = createCopyPanel(editor, id, () => copy.focus());
  const rows = make('div', 'market-offer-templates');
  const empty = make('p', 'tl-empty');
  const errorList = make('ul', 'market-offer-group-errors');
  const addRow = makeAction(`marketOfferAddRow-${id}`, 'tl-btn--sm market-offer-add-row', () => editor.addRow(id));
  const head = make('header', '', name, make('label', 'tl-check-row', enabled, enabledWord), copy, remove);
  const element = make('section', 'market-offer-group', head, status, nextCheck, copyPanel.element);
  element.append(rows, empty, errorList, addRow);
  element.dataset.villageId = id;
  status.id = `marketOfferGroupStatus-${id}`;
  nextCheck.id = `marketOfferGroupNextCheck-${id}`;
  rows.id = `marketOfferRows-${id}`;
  remove.append('✕');

  const drawErrors = createErrorList(errorList);
  const drawRows = createRows<OfferRowItem>(rows, {
    // Rows have no id of their own, so their place is the key. With three rows, removing the
    // second removes the last element, and the second element then shows what was the third row.
    // Drawing a row must therefore set all its values.
    keyOf: ({ index }) => String(index),
    createRow: ({ index }) =>
      createOfferRow(id, index, {
        edit: (field, text) => editor.editRow(id, index, field, text),
        remove() {
          editor.removeRow(id, index);
          // The pressed button now belongs to the next row or is gone, so the focus moves to a
          // control that stays. It does so without scrolling the page.
          addRow.focus({ preventScroll: true });
        },
      }),
  });

  return {
    element,
    draw({ village, group, isLocked, offers }) {
      const { villages, errors } = editor.state();
      // A number picks the errors of one row, and null picks those of the group as a whole.
      const errorsAt = (index: number | null) => errors.filter((one) => one.villageId === id && one.rowIndex === index);
      const { offerTemplates } = group;
      setText(name, villageLabel(village));
      setAttribute(element, 'aria-label', villageLabel(village));
      // Set from the group on each draw, so the box follows the editor's state.
      enabled.checked = group.offers;
      setText(enabledWord, translate('market.offers.groups.enabled'));
      setText(copy, translate('market.offers.groups.copy'));
      setTitle(remove, translate('market.offers.groups.remove'));
      // Reads the title set just above, so the order of these lines matters. The village name
      // tells apart the remove buttons of several cards.
      setAttribute(remove, 'aria-label', `${villageLabel(village)}: ${remove.title}`);
      setText(status, describeOfferGroupStatus(group, id, offers));
      // The time is taken at drawing, so the line is only as recent as the last draw.
      showText(nextCheck, describeOfferNextCheck(group, id, offers, Date.now()));
      copyPanel.draw(isLocked);
      drawRows(offerTemplates.map((draft, index) => ({ index, draft, errors: errorsAt(index), isLocked })));
      showText(empty, offerTemplates.length === 0 ? translate('market.offers.templates.empty') : null);
      drawErrors(errorsAt(null).map((error) => fieldErrorText(error)));
      setText(addRow, translate('market.offers.templates.add'));
      for (const control of [enabled, remove]) setDisabled(control, isLocked);
      // A copy needs another village to go to, so with fewer than two the link is off.
      setDisabled(copy, isLocked || villages.length < 2);
      // The same limit at which the editor stops adding rows.
      setDisabled(addRow, isLocked || offerTemplates.length >= OFFER_LIMITS.maxTemplates);
    },
  };
}
