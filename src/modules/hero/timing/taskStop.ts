/** Why a task of the hero gives the page up before it is done. */
export const TASK_STOP = {
  /** Somebody more important waits for the page. */
  YIELDED: 'OASIS_YIELDED',
  SESSION_CAP: 'OASIS_SESSION_CAP',
  DISABLED: 'OASIS_DISABLED',
  ABORTED: 'OASIS_ABORTED',
} as const;
