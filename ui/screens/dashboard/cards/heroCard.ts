import { translate } from '../../../i18n/translate.ts';
import { describeActivityAge } from '../../../parts/activityAge.ts';
import { formatCoordinates, NOTHING } from '../../../parts/format.ts';
import type { HeroSection } from '../../../parts/moduleSections.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs, plain, timerTo } from '../value.ts';
import { type Card, describeSwitch } from './card.ts';

export function projectHeroCard({ status: { hero, bot }, nowMs }: Moment): Card {
  const isOn = hero?.enabled ?? null;
  const down = hero?.status === 'dead' || hero?.status === 'reviving' ? hero.status : null;
  const age = (at: string | null | undefined) => describeActivityAge(at, nowMs);
  return {
    isOn,
    state:
      isOn && down ? { text: translate(`dashboard.hero.status.${down}`), tone: 'warning' } : describeSwitch(isOn, bot),
    timer:
      hero && isOn && !down ? heroTimer(hero, nowMs) : { ...timerTo(isOn && !down, null, nowMs), label: NEXT_OASIS },
    values: {
      dashHeroStatus: plain(hero?.summaryAvailable ? describeStatus(hero, nowMs) : null),
      dashHeroHealth: plain(
        typeof hero?.healthPercent === 'number' ? join(`${hero.healthPercent} %`, age(hero.healthObservedAt)) : null,
      ),
      dashHeroLastRaid: plain(hero?.summaryAvailable ? describeLastRaid(hero.lastSend) : null),
      dashHeroUpdated: plain(age(hero?.statusObservedAt)),
    },
  };

  function describeLastRaid(raid: HeroSection['lastSend']): string {
    return raid ? join(formatCoordinates(raid), age(raid.sentAt)) : NOTHING;
  }
}

const NEXT_OASIS = 'dashboard.hero.nextLabel';

/** What the hero's own time is: his arrival, the end of his break or his next decision. */
function heroTimer({ status, away, pauseReason, resumeAt, nextDecisionAt }: HeroSection, nowMs: number): Card['timer'] {
  if (status === 'away') {
    const arrival = ahead(dashboardIsoMs(away?.arrivalAt), nowMs);
    return { ...timerTo(true, arrival, nowMs), label: 'dashboard.hero.arrivalLabel' };
  }
  const resume = pauseReason === 'long-break' ? dashboardIsoMs(resumeAt) : null;
  if (resume !== null) return { ...timerTo(true, resume, nowMs), label: 'dashboard.build.reason.longBreak' };
  return { ...timerTo(true, dashboardIsoMs(nextDecisionAt), nowMs), label: NEXT_OASIS };
}

function describeStatus({ status, away }: HeroSection, nowMs: number): string | null {
  if (status === null) return null;
  const arrival = dashboardIsoMs(away?.arrivalAt);
  const isOnTheWay = status === 'away' && (arrival === null || arrival > nowMs);
  if (isOnTheWay && away && away.targetX !== null && away.targetY !== null) {
    const target = formatCoordinates({ x: away.targetX, y: away.targetY });
    return translate('dashboard.hero.status.awayTo', { target });
  }
  return translate(`dashboard.hero.status.${status}`);
}

function join(...parts: (string | null)[]): string {
  return parts.filter(Boolean).join(' · ');
}
