/*
 * Words when the worker, the next decision and the next discovery are due, or what holds them up.
 * Each step falls through the same levels: a pause or a running cycle, then a known time, then the
 * wait code from the back end. Countdowns are taken against the nowMs passed in, so the texts age
 * until the panel is projected again.
 */
import type { ScheduleOverview } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { type Panel, secondsTo, timeTo } from './texts.ts';

/**
 * Partial on purpose: a pause reason that is not listed gets the general paused text.
 */
const PAUSES: Partial<Record<string, TextKey>> = {
  'bot-stopped': 'hero.schedule.wait.botStopped',
  off: 'hero.schedule.wait.off',
  'long-break': 'hero.schedule.wait.longBreak',
};

/**
 * Shared by decision and discovery. 'after-decision' and 'unknown' are also chosen below when the
 * back end gives no wait code.
 */
const WAITS = {
  'daily-cap': 'hero.schedule.wait.dailyCap',
  'no-known-animals': 'hero.schedule.wait.noKnownAnimals',
  'state-unreadable': 'hero.schedule.wait.stateUnreadable',
  halted: 'hero.schedule.wait.halted',
  'oases-off': 'hero.schedule.wait.oasesOff',
  complete: 'hero.schedule.wait.discoveryComplete',
  'budget-day': 'hero.schedule.wait.budgetDay',
  'home-unknown': 'hero.schedule.wait.homeUnknown',
  'scan-village-unresolved': 'hero.schedule.wait.scanVillageUnresolved',
  'after-decision': 'hero.schedule.afterDecision',
  unknown: 'hero.schedule.notPlanned',
} as const;

export function projectSchedule(schedule: ScheduleOverview | undefined, nowMs: number): Panel {
  if (!schedule) {
    return {
      values: {
        ScheduleWorker: translate('hero.schedule.notRunning'),
        ScheduleDecision: NOT_AVAILABLE,
        ScheduleDiscovery: NOT_AVAILABLE,
        ScheduleMapBudget: NOT_AVAILABLE,
      },
      notes: { ScheduleHeroAway: null },
    };
  }
  const { running, pauseReason, busy, nextCycleAt, decisionWait, discoveryWait } = schedule;
  const reset = timeTo(schedule.dayResetAt, nowMs);
  // A pause outranks a running cycle. With neither, this is false or another falsy value, and the
  // texts below move on to the next level.
  const heldBy = pauseReason
    ? translate(PAUSES[pauseReason] ?? 'hero.schedule.paused', { time: timeTo(schedule.resumeAt, nowMs) })
    : busy && translate('hero.schedule.busy');
  const waiting = heldBy || translate('hero.schedule.firstCycle');
  // Being busy does not count against a plan: if the next cycle is known, decision and discovery
  // keep their own times while the worker says that it is running.
  const isPlanned = running && !pauseReason && nextCycleAt !== null;
  const discoveryCode = discoveryWait?.code ?? (schedule.discoveryAfterDecision ? 'after-decision' : 'unknown');
  // Spreads the wait's value and limit into the text, as in a daily cap of 3 out of 3. The reset
  // time comes last, so it wins over a field of the same name.
  const decision = translate(WAITS[decisionWait?.code ?? 'unknown'], { ...decisionWait, reset });
  const discovery = translate(WAITS[discoveryCode], { reset });
  return {
    values: {
      ScheduleWorker: heldBy || (findDue(nextCycleAt) ?? waiting),
      ScheduleDecision: isPlanned ? (findDue(schedule.nextDecisionAt) ?? decision) : waiting,
      ScheduleDiscovery: isPlanned ? (findDue(schedule.nextDiscoveryAt) ?? discovery) : waiting,
      ScheduleMapBudget: describeBudget(schedule.mapBudget, reset),
    },
    notes: { ScheduleHeroAway: isPlanned && schedule.heroAway ? translate('hero.schedule.heroAway') : null },
  };

  // Null means that there is no readable time, which lets the callers fall back with ??. A time
  // that has passed counts as 0 seconds and reads as now.
  function findDue(time: string | null): string | null {
    const seconds = secondsTo(time, nowMs);
    if (seconds === null) return null;
    return translate(seconds === 0 ? 'hero.schedule.now' : 'hero.schedule.in', { time: timeTo(time, nowMs) });
  }
}

function describeBudget(budget: ScheduleOverview['mapBudget'], reset: string): string {
  if (!budget) return translate('hero.schedule.mapBudgetUnknown', { reset });
  // The spent flag picks the sentence, and the remaining counts fill it.
  const { spent, ...counts } = budget;
  return translate(spent ? 'hero.schedule.mapBudgetSpent' : 'hero.schedule.mapBudget', { ...counts, reset });
}
