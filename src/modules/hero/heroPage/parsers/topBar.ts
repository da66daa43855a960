/*
 * Judges from the status link of the top bar whether the hero is away. Evidence without the block
 * or a readable time is refused; otherwise a hint comes back, with a reason for each field that
 * stays open. Callers who need only a yes or no use isTopBarAway, which runs the same parse.
 */
import { knownMembers } from '../../../../utils/knownMembers.ts';
import { HERO_STATUS } from '../../state/heroSnapshot.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import { onlyOne } from './heroText.ts';
import type { TopBarHeroEvidence } from './topBar.page.ts';

/** The top bar can tell that the hero is away, never that he is at home. */
type TopBarHeroHint = {
  status: typeof HERO_STATUS.AWAY | typeof HERO_STATUS.UNKNOWN;
  statusLinkVillageId: string | null;
  observedAt: string;
};

export type TopBarParse = { sourceCode: typeof TOP_BAR_SOURCE } & (
  | { ok: true; reason: null; hint: TopBarHeroHint; unknown: Partial<Record<keyof TopBarHeroHint, string>> }
  | { ok: false; reason: string; hint: null; unknown: null }
);

const TOP_BAR_SOURCE = 'top-bar';

const TOP_BAR_HERO_REASON = {
  NO_EVIDENCE: 'top-bar-hero-no-evidence',
  BLOCK_MISSING: 'top-bar-hero-block-missing',
  OBSERVED_AT_MISSING: 'top-bar-hero-observed-at-missing',
} as const;

const UNKNOWN_REASON = {
  STATUS_LINK: 'top-bar-status-link-not-single',
  STATUS_ICON: 'top-bar-status-icon-unproven',
  STATUS_LINK_VILLAGE: 'top-bar-status-link-village-unreadable',
} as const;

const AWAY_ICON_CLASS = 'heroRunning';

export function parseTopBarHeroEvidence(evidence: TopBarHeroEvidence | null): TopBarParse {
  if (!evidence) return refusal(TOP_BAR_HERO_REASON.NO_EVIDENCE);
  if (!evidence.topBarHeroPresent) return refusal(TOP_BAR_HERO_REASON.BLOCK_MISSING);
  const observedAt = toObservedAtIso(evidence.observedAtMs);
  if (!observedAt) return refusal(TOP_BAR_HERO_REASON.OBSERVED_AT_MISSING);

  const link = onlyOne(evidence.statusLinks);
  // The link must have a single icon whose whole class text is this one class; a second class
  // beside it leaves the status unknown.
  const isAway = onlyOne(link?.icons ?? [])?.trim() === AWAY_ICON_CLASS;
  // "?newdid=12&x=1" gives "12", while "newdid=12a" gives null.
  const statusLinkVillageId = /[?&]newdid=(\d+)(?:&|$)/.exec(link?.href ?? '')?.[1] ?? null;
  // Without a single link both fields fail for that reason, so it goes before their own.
  const why = (reason: string) => (link ? reason : UNKNOWN_REASON.STATUS_LINK);
  return {
    ok: true,
    reason: null,
    sourceCode: TOP_BAR_SOURCE,
    hint: { status: isAway ? HERO_STATUS.AWAY : HERO_STATUS.UNKNOWN, statusLinkVillageId, observedAt },
    unknown: knownMembers({
      status: isAway ? null : why(UNKNOWN_REASON.STATUS_ICON),
      statusLinkVillageId: statusLinkVillageId ? null : why(UNKNOWN_REASON.STATUS_LINK_VILLAGE),
    }),
  };
}

/**
 * A refusal has no hint and so gives false. False means "not shown away", not "at home".
 */
export function isTopBarAway(evidence: TopBarHeroEvidence | null): boolean {
  return parseTopBarHeroEvidence(evidence).hint?.status === HERO_STATUS.AWAY;
}

function refusal(reason: string): TopBarParse {
  return { ok: false, reason, sourceCode: TOP_BAR_SOURCE, hint: null, unknown: null };
}
