/*
 * Draws the review of a chosen import into elements that the page already has. The three lists are
 * created once, and the function handed back uses them again for each review. Null hides the whole
 * block and leaves its old content untouched; a review fills the facts first, then the sections,
 * and hides the world-bound and live-impact blocks when it has nothing for them.
 */
import { setClassName, setHidden, setText } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import type { ReviewItem } from './liveImpact.ts';
import type { ImportReview } from './reviewModel.ts';

/** Answers what draws the review; null takes it away. */
export function createReviewView(): (review: ImportReview | null) => void {
  const drawSections = createList('settingsTransferConfirmSections', 'section');
  const drawWorldBound = createList('settingsTransferWorldBoundList', 'worldBoundField');
  const drawLiveImpact = createList('settingsTransferLiveImpactList', 'liveImpactField');

  return (review) => {
    setHidden(byId('settingsTransferConfirm'), !review);
    if (!review) return;
    const { facts, sections, worldBound, liveImpact } = review;
    // The element id is put together from the key, so a fact named Foo needs an element
    // settingsTransferConfirmFoo.
    for (const [name, text] of Object.entries(facts)) setText(byId(`settingsTransferConfirm${name}`), text);
    drawSections(sections);
    setHidden(byId('settingsTransferWorldBound'), !worldBound);
    setText(byId('settingsTransferWorldBoundMessage'), worldBound?.message ?? '');
    // Drawn even without fields, since rows of an earlier review would otherwise still be listed.
    drawWorldBound(worldBound?.fields ?? []);
    setHidden(byId('settingsTransferLiveImpact'), liveImpact.length === 0);
    drawLiveImpact(liveImpact);
  };
}

function createList(listId: string, dataName: string) {
  return createRows<ReviewItem>(byId(listId), {
    keyOf: ({ id }) => id,
    createRow({ id }) {
      const element = make('li');
      // Written through dataset, so worldBoundField ends up as the attribute
      // data-world-bound-field.
      element.dataset[dataName] = id;
      return {
        element,
        draw({ text, isWarning }) {
          setText(element, text);
          setClassName(element, isWarning ? 'settings-transfer-live-impact-warning' : '');
        },
      };
    },
  });
}
