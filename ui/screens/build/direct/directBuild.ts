/*
 * Keeps a draft of build requests per village and ties it to the review that previews, approves
 * and queues it. Each change stores a new draft and asks for a new preview; a queued draft is
 * removed if it still holds the same rows. The review decides which village the state describes,
 * so actions follow the shown village before they read it. Whether the review belongs to the draft
 * is worked out by comparing rows, not stored.
 */
import type { ProposalError } from '../../../../src/control/build/proposalAnswers.ts';
import type { DirectBuildRequest, DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import {
  DIRECT_DRAFT_ITEM_INVALID_CODE,
  DIRECT_DRAFT_ITEM_REFUSED_CODE,
  DIRECT_DRAFT_MAX_ITEMS,
  getDirectDraftErrorItemIndex,
} from '../../../parts/build/errors.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { isSame } from '../../../parts/isSame.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createDirectReviews, type DirectBuildReview, type DirectReviewsDeps } from './review.ts';

export type DirectBuild = ReturnType<typeof createDirectBuild>;

/**
 * `onQueued` is left out because createDirectBuild supplies it, to clear the queued draft before
 * the status is refreshed.
 */
export type DirectBuildDeps = Omit<DirectReviewsDeps, 'onQueued'> & { refreshStatus(): Promise<void> };

/** The review and the draft of the village shown, at one moment. */
export type DirectBuildState = {
  review: Readonly<DirectBuildReview>;
  items: Draft;
  isReviewOfDraft: boolean;
  /** The draft is being approved and queued; that outlasts a visit to another village. */
  isCommitting: boolean;
  /** The draft can't be changed. A preview doesn't lock it: a change takes its place. */
  isLocked: boolean;
};

/** Never changed in place. */
type Draft = readonly DirectDraftItem[];

/**
 * One shared array, so a village without a draft gives the same object each time.
 */
const NO_ITEMS: Draft = [];
/**
 * One shared object: approveAll recognises this notice by identity and clears no other.
 */
const BUSY: ProposalError = { code: 'direct-draft-busy' };

/** What the owner asks for without a template: a draft for each village, in memory only, and the review of it. */
export function createDirectBuild({ refreshStatus, ...deps }: DirectBuildDeps) {
  const { villageId: shownVillageId, redraw } = deps;
  const drafts = new Map<string | null, Draft>();
  // Kept apart from the reviews, so the mark for a village holds while another village's review is
  // current.
  const committing = new Set<string | null>();
  const itemsOf = (villageId: string | null) => drafts.get(villageId) ?? NO_ITEMS;
  const reviews = createDirectReviews({
    ...deps,
    onQueued(villageId, request) {
      // The rows may differ from those queued, or the request may have been "upgrade all"; the
      // draft then stays.
      if (isSameDirectDraftRequest(request, itemsOf(villageId))) drafts.delete(villageId);
      return refreshStatus();
    },
  });

  return {
    state,
    add: inVillage(addBuildDirectDraftItem),
    previewDraft: inVillage(runBuildDirectDraftPreview),
    approveAll,
    approve: () => unlessCommitting(reviews.approve),
    queue: () => unlessCommitting(reviews.queue),
    upgradeAll: inVillage((villageId, includeResourceFields: boolean) =>
      unlessCommitting(() => reviews.preview(villageId, { kind: 'village-upgrade-all-to-max', includeResourceFields })),
    ),
    previewAgain: inVillage((villageId) => {
      // Other requests are repeated as they were; a draft is previewed from its present rows, not
      // from those in the old request.
      const { request } = reviews.current();
      return request && request.kind !== 'draft'
        ? reviews.preview(villageId, request)
        : runBuildDirectDraftPreview(villageId);
    }),
    remove: inVillage((villageId, index: number) => replaceDraft(villageId, itemsOf(villageId).toSpliced(index, 1))),
    clear: inVillage((villageId) => replaceDraft(villageId, NO_ITEMS)),
    /** Puts away what has been looked at; a draft stays. */
    close() {
      if (state().isLocked) return;
      reviews.reset();
      redraw();
    },
    /** A draft that the owner returns to is previewed again by itself. */
    follow() {
      reviews.follow();
      const { review, items } = state();
      // Any state but idle ends here. A redraw may lead back to this method, and without this
      // check each one could start another preview.
      if (review.state !== 'idle' || review.villageId === null || items.length === 0) return;
      letGo(runBuildDirectDraftPreview(review.villageId));
    },
  };

  // The draft and the lock are looked up by the review's village, not by the one shown, so all
  // fields describe the same village.
  function state(): DirectBuildState {
    const review = reviews.current();
    const items = itemsOf(review.villageId);
    const isCommitting = committing.has(review.villageId);
    const isLocked = isCommitting || review.state === 'approving' || review.state === 'queuing';
    return { review, items, isCommitting, isLocked, isReviewOfDraft: isSameDirectDraftRequest(review.request, items) };
  }

  /** A row that the back end refuses is taken back; a refusal of an earlier row marks that one instead. */
  async function addBuildDirectDraftItem(villageId: string, request: DirectDraftItem): Promise<void> {
    const { items: previous, isLocked } = state();
    if (isLocked) return setNotice(BUSY);
    if (previous.length >= DIRECT_DRAFT_MAX_ITEMS) return setNotice({ code: 'direct-request-draft-too-many-items' });
    const added = [...previous, request];
    // Stored before the preview is awaited, so a row added meanwhile joins this one instead of
    // replacing it.
    drafts.set(villageId, added);
    const review = await reviews.preview(villageId, { kind: 'draft', items: added });
    const { code = '', details } = review.error ?? {};
    // The new row's index equals the old length: with two earlier rows, an error at index 2 is
    // about the new one.
    const isRefused =
      code === DIRECT_DRAFT_ITEM_INVALID_CODE && getDirectDraftErrorItemIndex(code, details) === previous.length;
    // If another review has taken over during the wait, this refusal is out of date and must not
    // undo newer rows.
    if (!isRefused || review !== reviews.current()) return;
    await replaceDraft(villageId, previous);
    // The second preview also takes time. Drafts are replaced, never changed in place, so
    // comparing identity shows whether the owner has altered the draft since.
    if (shownVillageId() !== villageId || itemsOf(villageId) !== previous) return;
    // Comes last, because replaceDraft clears the notice.
    setNotice({ code: DIRECT_DRAFT_ITEM_REFUSED_CODE, details: { itemError: fieldsOf(details).itemError } });
  }

  async function replaceDraft(villageId: string, items: Draft): Promise<void> {
    if (state().isLocked) return;
    drafts.set(villageId, items);
    // The old notice was about rows that have just been replaced.
    reviews.current().notice = null;
    await runBuildDirectDraftPreview(villageId);
  }

  async function runBuildDirectDraftPreview(villageId: string): Promise<void> {
    // A new preview would take the place of the review that is being approved and queued.
    if (committing.has(villageId)) return;
    const items = itemsOf(villageId);
    if (items.length > 0) await reviews.preview(villageId, { kind: 'draft', items });
    else {
      // With no rows left, a review of the draft has lost its subject, but one of "upgrade all"
      // stays.
      if (reviews.current().request?.kind === 'draft') reviews.reset();
      redraw();
    }
  }

  async function approveAll(): Promise<void> {
    // Held for both steps, so that queuing acts on the review that was approved, even if the owner
    // has moved to another village.
    const review = reviews.current();
    const { isCommitting, isReviewOfDraft } = state();
    if (isCommitting || !isReviewOfDraft) return;
    // Set before the first await, so a second press already finds it. The `finally` block removes
    // it on failure too, or the draft would stay locked.
    committing.add(review.villageId);
    try {
      await reviews.approve(review);
      await reviews.queue(review);
    } finally {
      committing.delete(review.villageId);
      // "Busy" no longer holds once the work has ended; other notices stay.
      if (reviews.current().notice === BUSY) reviews.current().notice = null;
      redraw();
    }
  }

  async function unlessCommitting(step: () => Promise<unknown>): Promise<void> {
    if (state().isCommitting) setNotice(BUSY);
    else await step();
  }

  function setNotice(notice: ProposalError): void {
    reviews.current().notice = notice;
    redraw();
  }

  // Wraps an action so that it gets the village shown at the moment of the press. The reviews
  // follow that village first, since `state` reads from them, and a missing village becomes an
  // error on the review.
  function inVillage<Args extends unknown[]>(act: (villageId: string, ...args: Args) => Promise<unknown>) {
    return async (...args: Args): Promise<void> => {
      const villageId = shownVillageId();
      reviews.follow();
      if (villageId === null) reviews.fail('village-id-required');
      else await act(villageId, ...args);
    };
  }
}

/**
 * No request at all gives false, so an empty draft doesn't count as reviewed.
 */
function isSameDirectDraftRequest(request: DirectBuildRequest | null, items: Draft): boolean {
  return request?.kind === 'draft' && isSame(request.items, items);
}
