/*
 * Draws the draft with its rows, message and buttons, and passes presses on to the shared build
 * object. The elements are looked up and the listeners attached once; the returned function then
 * redraws from the state it is given. Rows are described anew at each draw from that state and the
 * current slot model, so no copy of the draft is kept here.
 */
import { translate } from '../../../i18n/translate.ts';
import { isBusyReviewState } from '../../../parts/build/reviewBanner.ts';
import { setAttribute, setDisabled, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { buttonById, byId, make, makeButton } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { onPress } from '../../../parts/press.ts';
import { createRows } from '../../../parts/rows.ts';
import type { BuildFrame } from '../frame.ts';
import type { SlotModel } from '../slots/slotModel.ts';
import type { DirectBuild, DirectBuildState } from './directBuild.ts';
import { type DirectDraftRowDescriptor, getDirectDraftRowDescriptors } from './draftRows.ts';
import { createMessageLine } from './messageLine.ts';
import { getBuildDirectDraftMessage } from './reviewTexts.ts';

/**
 * A row's draw gets nothing but the row, so the lock of the whole draft travels with each one.
 */
type DraftRow = DirectDraftRowDescriptor & { isLocked: boolean };

export function startDraftSection(frame: BuildFrame, direct: DirectBuild, slotModel: SlotModel) {
  const section = byId('buildDirectDraftSection');
  const title = byId('buildDirectDraftTitle');
  const reviewDraft = buttonById('buildDirectDraftReviewButton');
  const clear = buttonById('buildDirectDraftClearButton');
  const approveAll = buttonById('buildDirectDraftApproveAllButton');
  const drawMessage = createMessageLine('buildDirectDraftMessage', 'tl-notice');
  const drawRows = createRows<DraftRow>(byId('buildDirectDraftRows'), {
    // The key is the position in the draft, not the item. When the first of three items is
    // removed, keys 0 and 1 remain, and row 0 takes the text of the former second item.
    keyOf: ({ index }) => String(index),
    createRow,
  });

  reviewDraft.addEventListener('click', () => letGo(direct.previewDraft()));
  clear.addEventListener('click', () => letGo(direct.clear()));
  approveAll.addEventListener('click', () => letGo(direct.approveAll()));

  return (state: DirectBuildState, isReadOnly: boolean) => {
    const { items, review, isLocked, isReviewOfDraft } = state;
    const isEmpty = items.length === 0;
    // An empty draft stays visible while there is a notice, because its reason is told in this
    // section.
    setHidden(section, isEmpty && !review.notice);
    setText(title, translate('buildDirect.draft.title', { count: items.length }));
    drawRows(getDirectDraftRowDescriptors(state, slotModel.current()).map((row) => ({ ...row, isLocked })));
    drawMessage(getBuildDirectDraftMessage(state, frame.reconciledState(), isReadOnly));
    // Approval needs a ready review of this very draft; a ready review of another request doesn't
    // enable it.
    setDisabled(approveAll, isReadOnly || isLocked || !isReviewOfDraft || review.state !== 'ready');
    setDisabled(clear, isLocked || isEmpty);
    setHidden(reviewDraft, isEmpty || isReviewOfDraft);
    setDisabled(reviewDraft, isLocked || isBusyReviewState(review.state));
  };

  // The index caught here serves the remove button for the life of the row, which holds because
  // the key is that same index.
  function createRow({ index }: DraftRow) {
    const text = make('span', 'tl-draft-text');
    const cost = make('span', 'tl-note');
    const note = make('span', 'tl-note');
    const remove = makeButton('tl-cross', '✕');
    const element = make('li', 'tl-draft-row', make('div', '', text, cost, note), remove);
    onPress(remove, () => letGo(direct.remove(index)));
    return {
      element,
      draw(row: DraftRow) {
        const label = translate('buildDirect.draft.remove', { number: index + 1 });
        setText(text, row.text);
        showText(cost, row.costText);
        showText(note, row.noteText);
        setTitle(remove, label);
        setAttribute(remove, 'aria-label', label);
        setDisabled(remove, row.isLocked);
        element.classList.toggle('is-error', row.error);
      },
    };
  }
}
