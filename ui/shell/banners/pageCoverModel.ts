/*
 * Decides what the page cover banner says, from the status, the alerts and the time given to it.
 * The two sources are merged into three facts: covered now, stopped, and flapping. The strongest
 * of them gives the variant and its main text, and the others are added as lines. Texts stay keys
 * here, so the caller translates them.
 */
import type { PageCoverStatus } from '../../../src/control/status/pageCoverStatus.ts';
import type { ActivityAlert } from '../../../src/core/activityFeed.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import type { Line } from '../../i18n/translate.ts';

/**
 * `unknown` is a variant of its own but shares the text of `suspected`.
 */
export type PageCoverVariant = keyof typeof TEXT_KEYS;

export type PageCoverBanner = {
  variant: PageCoverVariant;
  text: TextKey;
  /** Since when the page is covered, and for how long. */
  since: { atMs: number; duration: Line } | null;
  /**
   * Further facts beside the main text, in the order in which they are shown.
   */
  lines: TextKey[];
  telegramNotDelivered: boolean;
};

/**
 * The time is passed in, which keeps the result repeatable for tests.
 */
export type PageCoverMoment = {
  pageCover: PageCoverStatus | null;
  alerts: readonly Pick<ActivityAlert, 'key' | 'kind'>[];
  nowMs: number;
};

const PAGE_COVER_BANNER_ALERT_KEYS = {
  covered: 'session:pageCovered',
  flapping: 'session:pageCoverFlapping',
} as const;

const TEXT_KEYS = {
  covered: 'pageCover.banner.covered',
  suspected: 'pageCover.banner.suspected',
  resuming: 'pageCover.banner.resuming',
  unknown: 'pageCover.banner.suspected',
  stopped: 'pageCover.banner.stopped',
  flapping: 'pageCover.banner.flapping',
} as const satisfies Record<string, TextKey>;

/** What the owner has to know of a game page that is covered; null while there is nothing. An alert may come first. */
export function describePageCoverBanner({ pageCover, alerts, nowMs }: PageCoverMoment): PageCoverBanner | null {
  const coveredAlert = kindOf(PAGE_COVER_BANNER_ALERT_KEYS.covered);
  const flappingAlert = kindOf(PAGE_COVER_BANNER_ALERT_KEYS.flapping);
  const isCoveredNow = pageCover?.active === true;
  // Either source is enough. The alert kind `pageCoveredStopped` doesn't count as active, so a
  // stop without an active status gives the variant `stopped`.
  const isActive = isCoveredNow || coveredAlert === 'pageCovered' || coveredAlert === 'pageCoveredNoTelegram';
  const hasStopped = coveredAlert === 'pageCoveredStopped';
  const isFlapping = pageCover?.flapping === true || flappingAlert !== null;
  if (!isActive && !hasStopped && !isFlapping) return null;

  // The phase is taken from the status only while that status is active. If an alert alone reports
  // the cover, the phase is still `clear` or missing, and null leads to `unknown`.
  const variant = isActive ? phaseOf(isCoveredNow ? pageCover : null) : hasStopped ? 'stopped' : 'flapping';
  const since = variant === 'covered' ? (pageCover?.since ?? null) : null;
  const lines: TextKey[] = [];
  if (isActive) lines.push('pageCover.banner.blind');
  // Left out when flapping is the main text already, so it isn't said twice.
  if (isFlapping && variant !== 'flapping') lines.push('pageCover.banner.flapping');
  if (isActive && hasStopped) lines.push('pageCover.banner.stopped');
  // An undelivered message in the status counts only during an active cover, since the field can
  // still be false from an earlier one. Null there is not a failure. The two `NoTelegram` alert
  // kinds count by themselves.
  return {
    variant,
    text: TEXT_KEYS[variant],
    since: since === null ? null : { atMs: since, duration: describePageCoverBannerDuration(nowMs - since) },
    lines,
    telegramNotDelivered:
      (isCoveredNow && pageCover.telegramDelivered === false) ||
      coveredAlert === 'pageCoveredNoTelegram' ||
      flappingAlert === 'pageCoverFlappingNoTelegram',
  };

  // The first alert with the key wins; null means that there is none.
  function kindOf(key: string): string | null {
    return alerts.find((alert) => alert.key === key)?.kind ?? null;
  }
}

/**
 * Whole minutes, rounded down: 59 minutes stay minutes, and 75 give 1 hour and 15 minutes. A start
 * later than `nowMs` would be negative and is held at 0.
 */
export function describePageCoverBannerDuration(durationMs: number): Line {
  const minutes = Math.max(0, Math.floor(durationMs / 60_000));
  if (minutes < 60) return { key: 'pageCover.banner.durationMinutes', values: { minutes } };
  const values = { hours: Math.floor(minutes / 60), minutes: minutes % 60 };
  return { key: 'pageCover.banner.durationHours', values };
}

/**
 * A null phase, a missing status or `clear` becomes `unknown`, so an active cover always has a
 * variant with a text.
 */
function phaseOf(pageCover: PageCoverStatus | null): PageCoverVariant {
  const phase = pageCover?.phase;
  return phase === 'covered' || phase === 'suspected' || phase === 'resuming' ? phase : 'unknown';
}
