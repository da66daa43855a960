import { findText, translate } from '../../../i18n/translate.ts';
import type { HeroDecision, HeroSection } from '../../../parts/moduleSections.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs } from '../value.ts';
import type { AheadItem } from './item.ts';

const LOW_HEALTH = 'HERO_LOW_HEALTH';

export function lookAheadHero({ status: { hero }, nowMs }: Moment): AheadItem[] {
  if (!hero) return [];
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
  if (pauseReason) return [{ ...row, at, verdict: 'wait' }];
  if (at === null && !hero.summaryAvailable) return [];
  const reason = describeHold(hero);
  return [{ ...row, at, verdict: reason ? 'wait' : 'scheduled', reason }];

  function waitUntil(text: string | null | undefined, reason: string): AheadItem {
    const until = ahead(dashboardIsoMs(text), nowMs);
    return { ...row, at: until, verdict: 'wait', reason, readyAt: until };
  }
}

/** What kept him at home the last time, unless his health says it better now. */
function describeHold({ status, healthPercent, minHealthPercent, lastDecision }: HeroSection): string | null {
  const isHealthKnown = status === 'home' && typeof healthPercent === 'number' && typeof minHealthPercent === 'number';
  if (isHealthKnown && healthPercent < minHealthPercent) {
    return translate(`hero.detail.${LOW_HEALTH}`, { value: healthPercent, limit: minHealthPercent });
  }
  if (lastDecision?.verdict !== 'no-go') return null;
  const code = lastDecision.reasons.find((reason) => reason !== LOW_HEALTH || !isHealthKnown);
  return code ? describeHeroCode(code, lastDecision.reasonDetails) : null;
}

function describeHeroCode(code: string, details: HeroDecision['reasonDetails']): string | null {
  const detail = details.findLast((one) => one.code === code);
  if (detail) {
    const { value, limit, source } = detail;
    const byGame = source === 'game' ? findText(`hero.detail.game.${code}`, { value, limit }) : null;
    const text = byGame ?? findText(`hero.detail.${code}`, { value, limit });
    if (text) return text;
  }
  return findText(`hero.code.${code}`);
}
