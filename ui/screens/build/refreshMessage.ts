/*
 * Chooses the one line of text under the reload button, or none. A failure is judged first, then
 * the newer of the stored and the returned snapshot. If that snapshot is the one the last refresh
 * brought, its problems are told as the result of the refresh; if not, at most the parts not read
 * yet are named.
 */
import { translate } from '../../i18n/translate.ts';
import type { Facts } from '../../parts/build/facts.ts';
import { parseTime } from '../../parts/build/formats.ts';
import { describeDodgeReserved } from '../../shell/refusals.ts';
import {
  BUILD_SNAPSHOT_PART_NOT_OBSERVED_WARNING,
  getBuildSnapshotUnobservedViewPartLabels,
} from './diagnostics/snapshotLines.ts';

export type RefreshFailure = { reason: string; retryAtMs: number | null };

export type RefreshedSnapshot = {
  snapshotAt: string | null;
  complete: boolean;
  warnings: readonly string[];
  partsObservedAt: Facts;
};

export type RefreshFacts = {
  refreshing: boolean;
  failure: RefreshFailure | null;
  /** The village's in the status, and the one that the last refresh answered. */
  stored: RefreshedSnapshot | null;
  returned: RefreshedSnapshot | null;
};

/**
 * Reasons that pass by themselves; they get milder wording and a limited time on screen.
 */
const BUILD_SNAPSHOT_REFRESH_BUSY_REASONS = ['command-in-progress', 'build-queue-busy', 'dodge-reserved'];

export function isBuildSnapshotRefreshBusyReason(reason: string): boolean {
  return BUILD_SNAPSHOT_REFRESH_BUSY_REASONS.includes(reason);
}

/** What stands under "Reload snapshot": why it failed, or what is still unread. */
export function getBuildSnapshotRefreshMessage({ refreshing, failure, stored, returned }: RefreshFacts): string | null {
  if (failure) return describeFailure(failure, refreshing);
  // The returned snapshot wins only if strictly newer. Its unreadable time counts as 0 and the
  // stored one's as infinity, so any doubt favours the stored snapshot.
  const isReturnedNewer =
    (parseTime(returned?.snapshotAt) ?? 0) > (parseTime(stored?.snapshotAt) ?? Number.POSITIVE_INFINITY);
  const shown = !stored || isReturnedNewer ? returned : stored;
  if (refreshing || !shown) return null;

  const { warnings } = shown;
  // The length check is needed, because every holds for an empty list. A single other warning
  // turns this off, as the unread parts would then not be the whole story.
  const hasOnlyPartWarnings =
    warnings.length > 0 && warnings.every((code) => code === BUILD_SNAPSHOT_PART_NOT_OBSERVED_WARNING);
  const parts = hasOnlyPartWarnings ? getBuildSnapshotUnobservedViewPartLabels(shown).join(', ') : '';
  // Compares times and not objects, so a stored copy of the returned snapshot still counts as the
  // refresh's result.
  if (shown.snapshotAt !== returned?.snapshotAt)
    return parts ? translate('buildProposal.snapshotPartsNotReadYet', { parts }) : null;

  // Pulls the page out of the code: 'dorf1-navigation-failed' gives 'dorf1', and other codes add
  // nothing.
  const pages = warnings.flatMap((code) => /^(dorf[12])-navigation-failed$/.exec(code)?.[1] ?? []).join(', ');
  if (pages) return translate('buildProposal.refreshSnapshotIncompleteNavigation', { pages });
  if (parts) return translate('buildProposal.refreshSnapshotIncomplete', { codes: parts });
  if (hasOnlyPartWarnings) return translate('build.snapshot.partNotObservedUnknown');
  // An incomplete snapshot lists its raw codes, or a dash if it came without any.
  return shown.complete
    ? null
    : translate('buildProposal.refreshSnapshotIncomplete', { codes: warnings.join(', ') || '-' });
}

/**
 * While a new attempt runs, a busy notice is withheld, since it speaks of the previous one; other
 * failures stay in view. An empty reason has its own text, as there is nothing to quote.
 */
function describeFailure({ reason, retryAtMs }: RefreshFailure, refreshing: boolean): string | null {
  if (!reason) return translate('buildProposal.refreshSnapshotFailedNoReason');
  if (!isBuildSnapshotRefreshBusyReason(reason)) return translate('buildProposal.refreshSnapshotFailed', { reason });
  if (refreshing) return null;
  if (reason !== 'dodge-reserved') return translate('buildProposal.refreshSnapshotBusy');
  return describeDodgeReserved(retryAtMs);
}
