/*
 * Decides whether an earlier read of a village may still back a press. An observation ties the
 * snapshot to its village, server and page hold, and its trail records main frame navigations
 * through a page listener. The check compares the question with these facts first, then goes
 * through the trail and the current address, and looks at the age last. Once stopped, an
 * observation is refused for good, as its trail can't be restarted.
 */
import { resolveServerKey } from '../../../game/serverKey.ts';
import type { GamePage, PageEventSubject } from '../../../utils/gamePage.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { BuildingSnapshot } from '../village/buildingSnapshot.ts';
import { oldestObservedPartAt } from '../village/snapshotParts.ts';

/** A read of a village on which a press of the same visit may rely, as long as the page stays in that village. */
export type BuildVisitObservation = {
  kind: 'build-visit-observation';
  snapshot: BuildingSnapshot;
  villageId: string;
  serverKey: string;
  /** The capability of the page hold in which the village was read. */
  lockHoldToken: symbol;
  /**
   * Null leaves the age unknown, which refuses reuse.
   */
  observedAt: string | null;
  trail: NavigationTrail;
};

/** Where the page has been since the read. */
type NavigationTrail = { tracking: boolean; entries: NavigationEntry[]; stop(): void };

type NavigationEntry = { serverKey: string | null; path: string | null; newdid: string | null };

export type VisitObservationVerdict =
  { ok: true; ageMs: number; navigationsSinceObservation: number } | VisitObservationRefusal;

type VisitObservationRefusal = {
  ok: false;
  code: (typeof VISIT_OBSERVATION_REFUSAL)[keyof typeof VISIT_OBSERVATION_REFUSAL];
  details: Readonly<Record<string, unknown>>;
};

export type ReuseQuestion = {
  lockHoldToken: symbol | null;
  intendedServerHost: string;
  intendedVillageId: string;
  pageUrl: string | null;
  activeVillageId: string | null;
  nowMs: number;
  maxAgeMs?: number;
};

type WatchedPage = Pick<GamePage, 'on' | 'off' | 'mainFrame'>;

const VISIT_OBSERVATION_REFUSAL = {
  MISSING: 'visit-observation-missing',
  LOCK_HOLD_CHANGED: 'visit-observation-lock-hold-changed',
  VILLAGE_CHANGED: 'visit-observation-village-changed',
  HOST_CHANGED: 'visit-observation-host-changed',
  NAVIGATION_UNTRACKED: 'visit-observation-navigation-untracked',
  NAVIGATION_LEFT_VILLAGE: 'visit-observation-navigation-left-village',
  TOO_OLD: 'visit-observation-too-old',
} as const;

const REFUSAL = VISIT_OBSERVATION_REFUSAL;
const VISIT_OBSERVATION_MAX_AGE_MS = 300_000;
/**
 * The element type includes null so that `includes` accepts the path of an unreadable address,
 * which then matches none.
 */
const VILLAGE_PAGE_PATHS: readonly (string | null)[] = ['/dorf1.php', '/dorf2.php', '/build.php'];

/** Whoever makes one stops it: when a newer read replaces it, after a press, and when the visit ends. */
export function createVisitObservation({
  page,
  snapshot,
  intendedServerHost,
  lockHoldToken,
}: {
  page: WatchedPage;
  snapshot: BuildingSnapshot;
  intendedServerHost: string;
  lockHoldToken: symbol;
}): BuildVisitObservation {
  return {
    kind: 'build-visit-observation',
    snapshot,
    villageId: String(snapshot.did),
    serverKey: resolveServerKey(intendedServerHost),
    lockHoldToken,
    observedAt: oldestObservedPartAt(snapshot.partsObservedAt),
    trail: startNavigationTrail(page),
  };
}

export function stopVisitObservation(observation: BuildVisitObservation | null | undefined): void {
  observation?.trail.stop();
}

export function checkVisitObservationReuse(
  observation: BuildVisitObservation | null | undefined,
  question: ReuseQuestion,
): VisitObservationVerdict {
  if (!observation) return refuse(REFUSAL.MISSING);
  const { villageId, serverKey, trail, observedAt } = observation;
  const { intendedVillageId, activeVillageId, maxAgeMs = VISIT_OBSERVATION_MAX_AGE_MS } = question;
  // A symbol equals only itself, so a later hold can't pass for the earlier one, and null for no
  // hold is refused too.
  if (question.lockHoldToken !== observation.lockHoldToken) return refuse(REFUSAL.LOCK_HOLD_CHANGED);
  // The village that is wanted and the one that is active must both be the observed one; an
  // unknown active village is refused.
  if (intendedVillageId !== villageId || activeVillageId !== villageId) {
    return refuse(REFUSAL.VILLAGE_CHANGED, { observedVillageId: villageId, activeVillageId, intendedVillageId });
  }
  const current = describeNavigation(question.pageUrl);
  if (resolveServerKey(question.intendedServerHost) !== serverKey || current.serverKey !== serverKey) {
    return refuse(REFUSAL.HOST_CHANGED);
  }
  // A trail that was stopped, or whose listener could not be attached, may have missed a
  // navigation, so its entries prove nothing.
  if (!trail.tracking) return refuse(REFUSAL.NAVIGATION_UNTRACKED);
  // The current address is judged along with the trail, which covers a page that stands elsewhere
  // although no event told of it.
  const astray = [...trail.entries, current].find((entry) => !isVillagePage(entry, observation));
  if (astray) return refuse(REFUSAL.NAVIGATION_LEFT_VILLAGE, { path: astray.path, newdid: astray.newdid });

  const age = question.nowMs - Date.parse(observedAt ?? '');
  // A missing or unreadable time gives NaN, for which both comparisons below would be false.
  // Turning it into null keeps such a read from passing as fresh.
  const ageMs = Number.isFinite(age) ? age : null;
  if (ageMs === null || ageMs < 0 || ageMs > maxAgeMs) return refuse(REFUSAL.TOO_OLD, { observedAt, ageMs, maxAgeMs });
  return { ok: true, ageMs, navigationsSinceObservation: trail.entries.length };
}

function startNavigationTrail(page: WatchedPage): NavigationTrail {
  const mainFrame = readOr(() => page.mainFrame(), null);
  const note = (frame: PageEventSubject) => {
    // If the main frame could not be read, navigations of all frames are noted. That may refuse a
    // good observation, but it misses no move.
    if (!mainFrame || frame === mainFrame) trail.entries.push(describeNavigation(readOr(() => frame.url(), null)));
  };
  // `note` uses `trail` before this line has finished, which works because the listener runs only
  // when a later event arrives.
  const trail: NavigationTrail = {
    tracking: readOr(() => {
      page.on('framenavigated', note);
      return true;
    }, false),
    entries: [],
    stop() {
      if (!trail.tracking) return;
      // Cleared before the listener is removed, so that the observation is refused even if `off`
      // throws. The check above makes a second stop do nothing.
      trail.tracking = false;
      readOr(() => page.off('framenavigated', note), null);
    },
  };
  return trail;
}

function describeNavigation(url: string | null): NavigationEntry {
  // An unreadable address becomes an entry of nulls. Its server key can't match, so it counts as
  // having left the village.
  if (url === null || !URL.canParse(url)) return { serverKey: null, path: null, newdid: null };
  const { hostname, pathname, searchParams } = new URL(url);
  return { serverKey: resolveServerKey(hostname), path: pathname, newdid: searchParams.get('newdid') || null };
}

function isVillagePage({ serverKey, path, newdid }: NavigationEntry, observation: BuildVisitObservation): boolean {
  // Without a `newdid` the address names no village and counts as staying; only another village's
  // id counts as a switch.
  const staysInVillage = newdid === null || newdid === observation.villageId;
  return serverKey === observation.serverKey && VILLAGE_PAGE_PATHS.includes(path) && staysInVillage;
}

function refuse(
  code: VisitObservationRefusal['code'],
  details: VisitObservationRefusal['details'] = {},
): VisitObservationRefusal {
  return { ok: false, code, details };
}
