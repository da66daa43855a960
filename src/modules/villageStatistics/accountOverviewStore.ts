/*
 * Keeps one account overview in memory with a loading flag and the last error, and answers all
 * three as one projection. The methods share these variables through their closure, so each
 * service has its own. beginRefresh and endRefresh touch only the flag; storing, failing and
 * invalidating leave it alone.
 */
import { nowIso } from '../../utils/isoTime.ts';
import type { AccountOverviewSnapshot } from './accountOverview.ts';

/** Keeps the latest account overview, what went wrong since, and whether a refresh is under way. */
export type AccountOverviewService = {
  /** With a world given, only a snapshot of that world is answered. */
  getSnapshot(world?: { serverHost?: string | null }): AccountOverviewSnapshot | null;
  setSnapshot(next: AccountOverviewSnapshot): AccountOverviewSnapshot;
  invalidate(reason?: string): { ok: true; reason: string };
  /** False when a refresh is under way already. */
  beginRefresh(): boolean;
  endRefresh(): void;
  isRefreshing(): boolean;
  /** What was observed before stays. */
  recordFailure(reason: string): string;
  getProjection(world?: { serverHost?: string | null }): AccountOverviewProjection;
};

export type AccountOverviewProjection = {
  ok: boolean;
  state: AccountOverviewSnapshot['state'] | 'loading';
  reason: string | null;
  snapshot: AccountOverviewSnapshot | null;
  loading: boolean;
  lastError: string | null;
  requestedAt: string;
};

export function createAccountOverviewService({ now = nowIso }: { now?: () => string } = {}): AccountOverviewService {
  let stored: AccountOverviewSnapshot | null = null;
  let loading = false;
  let lastError: string | null = null;

  return {
    getSnapshot,
    setSnapshot(next) {
      stored = next;
      lastError = null;
      return next;
    },
    invalidate(reason = 'invalidated') {
      stored = null;
      // Kept as the last error so that the projection can say why there is nothing to show.
      lastError = reason;
      return { ok: true, reason };
    },
    beginRefresh() {
      // Nothing is awaited between the check and the change, so two callers can't both get true.
      // Whoever does must call endRefresh even after a failure, or later refreshes are refused.
      if (loading) return false;
      loading = true;
      return true;
    },
    endRefresh() {
      loading = false;
    },
    isRefreshing: () => loading,
    recordFailure(reason) {
      lastError = reason;
      return reason;
    },
    getProjection(world) {
      const snapshot = getSnapshot(world);
      const known = { snapshot, loading, requestedAt: now() };
      // Comes before the loading check, so the old overview stays on show during a refresh. ok
      // only means that a snapshot exists; its state may still be 'unavailable'.
      if (snapshot) return { ok: true, state: snapshot.state, reason: snapshot.reason, lastError, ...known };
      if (loading) return { ok: false, state: 'loading', reason: null, lastError, ...known };
      const reason = lastError ?? 'snapshot-unavailable';
      return { ok: false, state: 'unavailable', reason, lastError: lastError ?? 'never-collected', ...known };
    },
  };

  function getSnapshot({ serverHost = null }: { serverHost?: string | null } = {}): AccountOverviewSnapshot | null {
    // A snapshot whose own serverHost is null is hidden from callers who name a world.
    return serverHost === null || stored?.serverHost === serverHost ? stored : null;
  }
}
