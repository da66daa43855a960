/*
 * Shows the page cover as its guard reports it, without the phaseSince field, or as covered with
 * an unknown phase when the guard can't be read.
 */
import type { PageCoverGuard, PageCoverSnapshot } from '../../modules/pageSafety/pageCoverGuard.ts';
import { readOr } from '../../utils/readOr.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

export type PageCoverStatus = Omit<PageCoverSnapshot, 'phase' | 'phaseSince'> & {
  phase: PageCoverSnapshot['phase'] | null;
};

/** Covered is what is shown when nobody can tell. */
const UNREADABLE: PageCoverStatus = {
  active: true,
  phase: null,
  since: null,
  lastCheckAt: null,
  signal: null,
  telegramDelivered: null,
  flapping: false,
};

export function createPageCoverStatus({
  getSnapshot,
}: Pick<PageCoverGuard, 'getSnapshot'>): StatusSection<'pageCover'> {
  return () =>
    readOr(() => {
      // Taken out by name so that the rest doesn't carry it into the status.
      const { phaseSince: _, ...status } = getSnapshot();
      return status;
    }, UNREADABLE);
}
