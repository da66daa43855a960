/*
 * Builds the panel that copies one village's offer group to others. The choice itself lives in the
 * editor: checkboxes and buttons only report to it, and each draw reads it back. Every panel is
 * tied to one source village, whose id is also part of its element ids to keep them apart.
 */
import { translate } from '../../../i18n/translate.ts';
import { setDisabled, setHidden, setText } from '../../../parts/draw.ts';
import { make } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import { makeAction, makeCheckbox } from './controls.ts';
import { type Village, villageLabel } from './formModel.ts';
import type { OfferEditor } from './offerEditor.ts';

type Target = { village: Village; isChosen: boolean; isLocked: boolean };

/** Where the owner chooses the villages that get one group's rows. */
export function createCopyPanel(editor: OfferEditor, sourceId: string, onClose: () => void): Row<boolean> {
  const hint = make('p', 'tl-setting-hint');
  const targets = make('div', 'market-offer-copy-targets');
  const apply = makeAction(`marketOfferCopyApply-${sourceId}`, 'tl-btn--sm', () => {
    // Closing waits until the copy has been applied, whereas cancelling closes at once.
    letGo(editor.applyCopy().then(onClose));
  });
  const cancel = makeAction(`marketOfferCopyCancel-${sourceId}`, 'tl-btn--link', () => {
    editor.closeCopy();
    onClose();
  });
  const element = make('div', 'market-offer-copy', hint, targets, apply, cancel);
  element.id = `marketOfferCopyPanel-${sourceId}`;
  const drawTargets = createRows<Target>(targets, {
    // The handler made in createRow holds on to the village id, so a row must stay with its
    // village when the list changes.
    keyOf: ({ village }) => village.id,
    createRow({ village: { id } }) {
      const choose = (isChosen: boolean) => editor.chooseTarget(id, isChosen);
      const box = makeCheckbox(`marketOfferCopyTarget-${sourceId}-${id}`, 'tl-checkbox', choose);
      const name = make('span');
      return {
        element: make('label', 'tl-check-row market-offer-copy-target', box, name),
        draw({ village, isChosen, isLocked }) {
          // The editor's choice overrules whatever the box shows.
          box.checked = isChosen;
          setDisabled(box, isLocked);
          setText(name, villageLabel(village));
        },
      };
    },
  });

  return {
    element,
    draw(isLocked) {
      const { copy, villages } = editor.state();
      setHidden(element, copy?.sourceId !== sourceId);
      // Also covers the case of no copy at all, where the left side is undefined. A hidden panel
      // keeps its old contents until it is drawn for its own source again.
      if (copy?.sourceId !== sourceId) return;
      const others = villages.filter(({ id }) => id !== sourceId);
      drawTargets(others.map((village) => ({ village, isChosen: copy.targetIds.includes(village.id), isLocked })));
      setText(hint, translate('market.offers.groups.copyHint'));
      setText(apply, translate('market.offers.groups.copyApply'));
      setText(cancel, translate('market.offers.groups.copyCancel'));
      // With no village chosen there is nothing to apply, even when the form isn't locked.
      setDisabled(apply, isLocked || copy.targetIds.length === 0);
    },
  };
}
