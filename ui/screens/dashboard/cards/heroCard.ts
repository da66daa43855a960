/*
 * Projects the hero's status onto his dashboard card: switch state, timer and a handful of facts.
 * A dead or reviving hero takes over the state line and stops the timer, but only while the module
 * is on. The timer and the status text both look at his arrival, each by its own rule for a time
 * that is missing or past.
 */
import type { HeroSection } from '../../../../src/control/status/heroStatus.ts';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../../i18n/translate.ts';
import { describeActivityAge } from '../../../parts/activityAge.ts';
import { formatCoordinates, joinFacts, NOTHING } from '../../../parts/format.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs, plain, planned, timerTo } from '../value.ts';
import { type Card, describeSwitch } from './card.ts';

export function projectHeroCard({ status: { hero, bot }, heroMode, nowMs }: Moment): Card {
  const isOn = hero.enabled;
  // Kept as the status itself and not as a boolean, since it also completes the translation key
  // below.
  const down = hero.status === 'dead' || hero.status === 'reviving' ? hero.status : null;
  const age = (at: string | null | undefined) => describeActivityAge(at, nowMs);
  // With the module off, a dead hero doesn't replace the switch text; his condition can still be
  // read in the status field.
  return {
    isOn,
    state:
      isOn && down ? { text: translate(`dashboard.hero.status.${down}`), tone: 'warning' } : describeSwitch(isOn, bot),
    timer: isOn && !down ? heroTimer(hero, bot, nowMs) : { ...timerTo(false, null, nowMs), label: NEXT_OASIS },
    values: {
      dashHeroMode: plain(heroMode && translate(heroMode === 'live' ? 'hero.mode.live' : 'hero.mode.dryRun')),
      dashHeroStatus: plain(hero.summaryAvailable ? describeStatus(hero, nowMs) : null),
      dashHeroHealth: plain(
        hero.healthPercent !== null ? joinFacts(`${hero.healthPercent} %`, age(hero.healthObservedAt)) : null,
      ),
      dashHeroLastRaid: plain(hero.summaryAvailable ? describeLastRaid(hero.lastSend) : null),
      dashHeroUpdated: plain(age(hero.statusObservedAt)),
    },
  };

  function describeLastRaid(raid: HeroSection['lastSend']): string {
    if (!raid) return NOTHING;
    const { x, y, sentAt } = raid;
    // One missing coordinate drops the pair, while the age of the raid is still told.
    return joinFacts(x === null || y === null ? null : formatCoordinates({ x, y }), age(sentAt));
  }
}

const NEXT_OASIS = 'dashboard.hero.nextLabel';

/** What the hero's own time is: his arrival, the end of his break or his next decision. */
function heroTimer(
  { status, away, pauseReason, resumeAt, nextDecisionAt }: HeroSection,
  bot: StatusSnapshot['bot'],
  nowMs: number,
): Card['timer'] {
  if (status === 'away') {
    const arrival = ahead(dashboardIsoMs(away?.arrivalAt), nowMs);
    return { ...timerTo(true, arrival, nowMs), label: 'dashboard.hero.arrivalLabel' };
  }
  // Only a long break has an end worth counting to. With another pause reason, or without a usable
  // resume time, the timer falls through to the next decision.
  const resume = pauseReason === 'long-break' ? dashboardIsoMs(resumeAt) : null;
  if (resume !== null) return { ...timerTo(true, resume, nowMs), label: 'dashboard.build.reason.longBreak' };
  return { ...timerTo(true, planned(bot, dashboardIsoMs(nextDecisionAt)), nowMs), label: NEXT_OASIS };
}

function describeStatus({ status, away }: HeroSection, nowMs: number): string | null {
  if (status === null) return null;
  const arrival = dashboardIsoMs(away?.arrivalAt);
  // A missing arrival counts as still travelling. With an arrival at 12:00:00 he is on the way at
  // 11:59:59 but no longer at 12:00:00, and then the text without a target is used.
  const isOnTheWay = status === 'away' && (arrival === null || arrival > nowMs);
  // Zero is a valid coordinate, so both are compared with null and not tested for truth.
  if (isOnTheWay && away && away.targetX !== null && away.targetY !== null) {
    const target = formatCoordinates({ x: away.targetX, y: away.targetY });
    return translate('dashboard.hero.status.awayTo', { target });
  }
  return translate(`dashboard.hero.status.${status}`);
}
