/*
 * Draws the state of a review as a text and a set of classes on a banner element. The class table
 * is also the source of the state type, so a new state starts there.
 */
import { setClassName, setText } from '../draw.ts';

export type ReviewState = keyof typeof STATE_CLASSES;

const STATE_CLASSES = {
  idle: 'tl-status',
  previewing: 'tl-status tl-status--accent',
  ready: 'tl-status tl-status--success',
  blocked: 'tl-status tl-status--danger',
  changed: 'tl-status tl-status--danger',
  approving: 'tl-status tl-status--accent',
  approved: 'tl-status tl-status--success',
  queuing: 'tl-status tl-status--accent',
  queued: 'tl-status tl-status--success',
  'nothing-to-add': 'tl-badge tl-badge--warning',
  error: 'tl-status tl-status--danger',
} as const;

/** Where a review stands, beside its title. */
export function drawReviewBanner(banner: HTMLElement, state: ReviewState, text: string): void {
  setText(banner, text);
  setClassName(banner, `tl-review-state ${STATE_CLASSES[state]}`);
}

/**
 * Names the states in which work is under way; a state added to the table counts as not busy until
 * it is listed here.
 */
export function isBusyReviewState(state: ReviewState): boolean {
  return state === 'previewing' || state === 'approving' || state === 'queuing';
}
