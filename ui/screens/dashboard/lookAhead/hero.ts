/*
 * Foretells the hero's next decision as one item, or none when there is nothing to tell. His
 * condition is checked first, then pauses of the module, then what held him back the last time,
 * and finally the wait named by the scheduler. The first match returns, so the order of the checks
 * decides which reason is shown.
 */
import type { HeroSection } from '../../../../src/control/status/heroStatus.ts';
import type { DecisionWait } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { findHeroCodeText } from '../../../parts/heroCodes.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs } from '../value.ts';
import type { AheadItem } from './item.ts';

/**
 * Used both to find this reason among those of the last decision and to complete a translation
 * key.
 */
const LOW_HEALTH = 'HERO_LOW_HEALTH';

/**
 * A code without an entry isn't treated as a wait, and the decision is then shown as scheduled.
 */
const WAITS: Partial<Record<DecisionWait['code'], TextKey>> = {
  'daily-cap': 'hero.code.HERO_DAILY_CAP',
  'no-known-animals': 'hero.schedule.wait.noKnownAnimals',
  'state-unreadable': 'hero.schedule.wait.stateUnreadable',
  halted: 'hero.schedule.wait.halted',
};

export function lookAheadHero({ status: { hero }, nowMs }: Moment): AheadItem[] {
  const row = { module: 'hero', task: translate('execution.action.hero.cycle') } as const;
  const { status, pauseReason } = hero;
  if (status === 'dead' || status === 'reviving') {
    return [{ ...row, at: null, verdict: 'blocked', reason: translate(`dashboard.hero.status.${status}`) }];
  }
  if (status === 'away') return [waitUntil(hero.away?.arrivalAt, translate('dashboard.hero.status.away'))];
  if (pauseReason === 'off' || pauseReason === 'bot-stopped') return [];
  if (pauseReason === 'long-break') {
    return [waitUntil(hero.resumeAt, translate('dashboard.build.reason.longBreak'))];
  }
  const at = dashboardIsoMs(hero.nextDecisionAt);
  // Any other pause is shown as a wait without a reason, with the next decision time if there is
  // one.
  if (pauseReason) return [{ ...row, at, verdict: 'wait' }];
  // With neither a time nor a summary nothing is known about him, so no item is shown.
  if (at === null && !hero.summaryAvailable) return [];
  const reason = describeHold(hero);
  if (reason) return [{ ...row, at, verdict: 'wait', reason }];
  const wait = hero.decisionWait && WAITS[hero.decisionWait.code];
  if (!wait) return [{ ...row, at, verdict: 'scheduled' }];
  // Only the daily cap has a known end, the reset of the day; other waits stay without a ready
  // time.
  const readyAt = hero.decisionWait?.code === 'daily-cap' ? dashboardIsoMs(hero.dayResetAt) : null;
  return [{ ...row, at, verdict: 'wait', reason: translate(wait), readyAt }];

  function waitUntil(text: string | null | undefined, reason: string): AheadItem {
    // A time that is already over gives null for both fields, so the item waits without a date.
    const until = ahead(dashboardIsoMs(text), nowMs);
    return { ...row, at: until, verdict: 'wait', reason, readyAt: until };
  }
}

/** What kept him at home the last time, unless his health says it better now. */
function describeHold({ status, healthPercent, minHealthPercent, lastDecision }: HeroSection): string | null {
  // Current health is trusted only at home and with both numbers present. At 30 with a minimum of
  // 40 the text names both values and the last decision isn't looked at.
  const isHealthKnown = status === 'home' && typeof healthPercent === 'number' && typeof minHealthPercent === 'number';
  if (isHealthKnown && healthPercent < minHealthPercent) {
    return translate(`hero.detail.${LOW_HEALTH}`, { value: healthPercent, limit: minHealthPercent });
  }
  if (lastDecision?.verdict !== 'no-go') return null;
  // Known health of 60 with a minimum of 40 makes an earlier low-health reason outdated, so it is
  // skipped and the next reason is used. If it was the only one, nothing holds him.
  const code = lastDecision.reasons.find((reason) => reason !== LOW_HEALTH || !isHealthKnown);
  return code ? findHeroCodeText(code, lastDecision.reasonDetails) : null;
}
