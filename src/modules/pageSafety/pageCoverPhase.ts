const PAGE_COVER_PHASE = {
  CLEAR: 'clear',
  /** Something may lie over the page: hands off until a look at it tells. */
  SUSPECTED: 'suspected',
  COVERED: 'covered',
  /** The cover is gone; attacks are looked for before anything else goes on. */
  RESUMING: 'resuming',
} as const;

export type PageCoverPhase = (typeof PAGE_COVER_PHASE)[keyof typeof PAGE_COVER_PHASE];

const RESUMING_LABELS = ['ATTACK_DETECTION', 'AUTO_DODGE'];

/** Whether the page must not be touched. */
export function isBlockingPhase(phase: PageCoverPhase): boolean {
  return phase === 'suspected' || phase === 'covered';
}

/** Whether a kind of work may have the page. */
export function isAdmitted(phase: PageCoverPhase, label: string | null): boolean {
  return phase === 'clear' || (phase === 'resuming' && label !== null && RESUMING_LABELS.includes(label));
}
