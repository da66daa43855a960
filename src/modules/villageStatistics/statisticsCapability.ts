/*
 * Decides from the observed sidebar links whether the village statistics can be opened. The links
 * are tried in order, and the first that passes the checks on tag, class, disabled markers and
 * address becomes the evidence. If none passes, the result is not a denial but only says how much
 * was seen.
 */
import type { SidebarEvidence, StatisticsAnchor } from './pageObservers.page.ts';
import { normalizeStatisticsRoute, STATISTICS_ROUTE_PREFIX } from './statisticsRoutes.ts';

/** Whether the account has the village statistics, and with them Plus; nothing proves that it has not. */
export type VillageStatisticsCapability =
  | { state: 'available'; evidence: { kind: 'sidebar-anchor'; href: string; classes: string[]; text: string | null } }
  | {
      state: 'not-confirmed';
      evidence: { kind: 'no-positive-evidence'; candidateAnchors: number; sidebarObserved: boolean };
    };

const VILLAGE_STATISTICS_CAPABILITY_STATE = {
  AVAILABLE: 'available',
  NOT_CONFIRMED: 'not-confirmed',
} as const;

/**
 * Compared as whole, case-sensitive class names: "locked" counts, "unlocked" does not.
 */
const DISABLED_CLASS_MARKERS = ['disabled', 'inactive', 'notAvailable', 'unavailable', 'hidden', 'locked', 'greyedOut'];

/** Only an enabled link of the sidebar to the statistics proves them. */
export function evaluateVillageStatisticsCapability(
  sidebar: SidebarEvidence | null,
  { serverHost = null }: { serverHost?: string | null } = {},
): VillageStatisticsCapability {
  const anchors = sidebar?.statisticsAnchors ?? [];
  for (const anchor of anchors) {
    const { tag, href, classes, text } = anchor;
    // The observer stores tags in upper case. A refused anchor is only skipped, since a later one
    // may still prove the statistics.
    if (tag !== 'A' || href === null || !classes.includes('villageStatistics') || hasDisabledMarker(anchor)) continue;
    // The link must lead to the bare statistics address, with or without a final slash; one to the
    // overview tab is refused. An absolute link also needs a matching `serverHost`.
    if (normalizeStatisticsRoute(href, { serverHost }) !== STATISTICS_ROUTE_PREFIX) continue;
    return {
      state: VILLAGE_STATISTICS_CAPABILITY_STATE.AVAILABLE,
      evidence: { kind: 'sidebar-anchor', href, classes, text: text || null },
    };
  }
  // `candidateAnchors` includes the refused ones, so 0 means that no link was seen at all.
  return {
    state: VILLAGE_STATISTICS_CAPABILITY_STATE.NOT_CONFIRMED,
    evidence: {
      kind: 'no-positive-evidence',
      candidateAnchors: anchors.length,
      sidebarObserved: sidebar?.sidebarPresent ?? false,
    },
  };
}

export function isVillageStatisticsAvailable({ state }: VillageStatisticsCapability): boolean {
  return state === VILLAGE_STATISTICS_CAPABILITY_STATE.AVAILABLE;
}

function hasDisabledMarker({ classes, ariaDisabled, hasDisabledAttribute }: StatisticsAnchor): boolean {
  // One marker is enough, whichever way the page expresses it.
  return (
    hasDisabledAttribute ||
    ariaDisabled?.toLowerCase() === 'true' ||
    classes.some((name) => DISABLED_CLASS_MARKERS.includes(name))
  );
}
