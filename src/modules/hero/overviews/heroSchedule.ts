/*
 * Turns the worker's last report of a wake or a pause into the times and wait reasons of the
 * schedule. recordNextWake is the only writer of the shared reported value; the readers combine it
 * with the bot's switches, the memory, the settings and the planner. getScheduleOverview adds
 * discovery and map budget, while scheduleState gives the decision part alone. Before the first
 * report there is no wake time, so no work is shown as planned.
 */
import type { PauseReason, WorkerSchedule } from '../../../core/workerLoop.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { localDayKey, nextLocalDayMs } from '../../../utils/localDay.ts';
import { readOr } from '../../../utils/readOr.ts';
import { homeReadAfterMs } from '../adventures/heroEvidence.ts';
import { DECISION_CODE } from '../decision/decisionCodes.ts';
import { SPEND_UNIT } from '../map/tileSource.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import type { DiscoveryPreparation } from '../oases/discoveryPlan.ts';
import { remainingBudget } from '../oases/mapBudget.ts';
import type { HeroContext } from '../runtime/heroContext.ts';
import { DECISION_WAIT_CODES, type DecisionPlan, type HeroPlanner } from '../runtime/planning.ts';
import { currentAwayHintMs } from '../state/decisionState.ts';
import type { DecisionWait, DiscoveryWaitCode, ScheduleOverview, SchedulePause } from './overviewTypes.ts';

/** When the worker acts next, by its own last word. */
export type HeroSchedule = {
  recordNextWake(schedule: WorkerSchedule): void;
  getScheduleOverview(): ScheduleOverview;
  scheduleState(): SchedulePause & Pick<ScheduleOverview, 'nextDecisionAt' | 'decisionWait' | 'dayResetAt'>;
  /** Changes with all that the schedule shows and no file holds. */
  scheduleKey(): string;
};

type Reported = { wakeMs: number | null; pauseReason: PauseReason | null; resumeMs: number | null };

/**
 * Codes without an entry here are shown as unknown. The daily cap is handled in decisionWait,
 * because it carries numbers.
 */
const DECISION_WAIT: Readonly<Record<string, DecisionWait>> = {
  [DECISION_CODE.OASIS_NONE_ELIGIBLE]: { code: 'no-known-animals' },
  [DISCOVERY_CODE.STATE_UNREADABLE]: { code: 'state-unreadable' },
};

const DISCOVERY_WAIT: Readonly<Record<string, DiscoveryWaitCode>> = {
  [DISCOVERY_CODE.COMPLETE]: 'complete',
  [DISCOVERY_CODE.BUDGET_DAY]: 'budget-day',
  [DISCOVERY_CODE.HOME_UNKNOWN]: 'home-unknown',
  [DISCOVERY_CODE.SCAN_VILLAGE_UNRESOLVED]: 'scan-village-unresolved',
  [DISCOVERY_CODE.STATE_UNREADABLE]: 'state-unreadable',
  [DISCOVERY_CODE.HALTED]: 'halted',
};

/**
 * Spread before the fields that depend on a wake time, so that without one each of them is still
 * present with an empty value.
 */
const NOTHING_PLANNED = {
  nextCycleAt: null,
  nextDecisionAt: null,
  nextDiscoveryAt: null,
  discoveryAfterDecision: false,
  decisionWait: null,
  discoveryWait: null,
  heroAway: false,
};

const isoOrNull = (ms: number | null) => (ms === null ? null : toIso(ms));

export function createHeroSchedule(context: HeroContext, planner: HeroPlanner): HeroSchedule {
  const { store, memory, isBotRunning, getIsHeroEnabled, now } = context;
  let reported: Reported = { wakeMs: null, pauseReason: null, resumeMs: null };

  return {
    recordNextWake(schedule) {
      if (!schedule.paused) {
        // The delay counts from the report, so it is fixed as a clock time now: at 1,000,000 ms a
        // delay of 30,000 gives 1,030,000, however late it is read.
        reported = { wakeMs: now() + schedule.delayMs, pauseReason: null, resumeMs: null };
        return;
      }
      const { reason, resumeInMs } = schedule;
      reported = { wakeMs: null, pauseReason: reason, resumeMs: resumeInMs === null ? null : now() + resumeInMs };
    },
    getScheduleOverview() {
      const running = isBotRunning() && getIsHeroEnabled();
      const pause = currentPause();
      // Stopping the bot or switching the hero off does not clear the reported wake, so a pause
      // reason has to hide it here.
      const wakeMs = pause.pauseReason ? null : reported.wakeMs;
      return {
        running,
        ...pause,
        busy: running && memory.cycleBusy,
        mapBudget: mapBudget(),
        dayResetAt: toIso(nextLocalDayMs(now())),
        paused: isBotRunning() && pause.pauseReason !== null,
        ...NOTHING_PLANNED,
        ...(wakeMs !== null && { nextCycleAt: toIso(wakeMs), heroAway: isHeroAway(), ...plannedWork(wakeMs) }),
      };
    },
    scheduleState() {
      const pause = currentPause();
      // With oases off no decision is planned, and the planner is not asked at all.
      const wakeMs = pause.pauseReason || !context.oasisSettings().enabled ? null : reported.wakeMs;
      const state = { ...pause, dayResetAt: toIso(nextLocalDayMs(now())) };
      if (wakeMs === null) return { ...state, nextDecisionAt: null, decisionWait: null };
      const plan = planner.planDecision();
      return { ...state, ...nextDecision(plan, decisionMs(plan, wakeMs)) };
    },
    // The key contains the wake time itself, so a report with a new wake changes it even when
    // nothing else did. Null values join as empty text between the commas.
    scheduleKey: () => [isBotRunning(), getIsHeroEnabled(), memory.cycleBusy, ...Object.values(reported)].join(),
  };

  function currentPause(): SchedulePause {
    // The worker reports again only after its first cycle.
    const isOver = memory.cycleBusy || reported.pauseReason === 'off';
    // A reported 'off' is dropped because the next line asks the switch itself, which may have
    // been turned on since.
    const whileOn = isOver ? null : reported.pauseReason;
    const whileRunning = getIsHeroEnabled() ? whileOn : 'off';
    // A stopped bot outranks a hero that is off, and both outrank the reason the worker gave.
    const pauseReason = isBotRunning() ? whileRunning : 'bot-stopped';
    // Only a long break shows a time of return, even if another pause was reported with one.
    return { pauseReason, resumeAt: pauseReason === 'long-break' ? isoOrNull(reported.resumeMs) : null };
  }

  function plannedWork(wakeMs: number): Partial<ScheduleOverview> {
    if (!context.oasisSettings().enabled) {
      return { decisionWait: { code: 'oases-off' }, discoveryWait: { code: 'oases-off' } };
    }
    const plan = planner.planDecision();
    const plannedMs = decisionMs(plan, wakeMs);
    const discovery = discoveryPlan();
    // The decision goes first when it falls on this very wake, unless it is due, discovery has
    // work and the turn is discovery's. A decision whose wait merely ends before the wake also
    // falls on it, but is not due, so the turn does not matter then.
    const isDecisionFirst = plannedMs === wakeMs && !(plan.due && discovery.work && planner.isDiscoveryTurn());
    // Discovery that has work but comes second gets this as its wait reason, and its next time
    // stays null.
    const whileWorking = isDecisionFirst ? ({ code: 'after-decision' } as const) : null;
    return {
      ...nextDecision(plan, plannedMs),
      nextDiscoveryAt: discovery.work && !isDecisionFirst ? toIso(wakeMs) : null,
      discoveryAfterDecision: discovery.work && isDecisionFirst,
      discoveryWait: discovery.work ? whileWorking : { code: DISCOVERY_WAIT[discovery.code] ?? 'unknown' },
    };
  }

  function nextDecision(plan: DecisionPlan, plannedMs: number | null) {
    // Exactly one of the two is set: a time, or the reason why there is none.
    return { nextDecisionAt: isoOrNull(plannedMs), decisionWait: plannedMs === null ? decisionWait(plan) : null };
  }

  /** It can only be made when the worker wakes, and a halt lets it make none. */
  function decisionMs({ due, code, waitMs }: DecisionPlan, wakeMs: number): number | null {
    if (memory.haltedCode) return null;
    if (due) return wakeMs;
    // With a wake in 60 s, a wait of 20 s gives 60 s and a wait of 300 s gives 300 s. A code
    // outside DECISION_WAIT_CODES gives no time even if it has a wait.
    return waitMs !== null && DECISION_WAIT_CODES.includes(code) ? Math.max(wakeMs, now() + waitMs) : null;
  }

  function decisionWait({ code, sendsToday = 0 }: DecisionPlan): DecisionWait {
    // The halt is tested first because it blocks decisions whatever the plan's own code says.
    if (memory.haltedCode) return { code: 'halted' };
    if (code !== DECISION_CODE.HERO_DAILY_CAP) return DECISION_WAIT[code ?? ''] ?? { code: 'unknown' };
    return { code: 'daily-cap', value: sendsToday, limit: context.oasisSettings().maxSendsPerDay };
  }

  function discoveryPlan(): DiscoveryPreparation {
    if (memory.haltedCode) return { work: false, code: DISCOVERY_CODE.HALTED };
    // prepare is handed over uncalled, so that a failure inside it becomes the unreadable code
    // instead of breaking the whole overview.
    return readOr(planner.prepare, { work: false, code: DISCOVERY_CODE.STATE_UNREADABLE } as const);
  }

  /** A later read that shows him at home ends the hint too: with oases off no decision ever does. */
  function isHeroAway(): boolean {
    const read = store.readDecision();
    // A decision file that cannot be read gives no hint, so he is then not shown as away.
    const hintMs = read.ok ? currentAwayHintMs(read.state) : null;
    return hintMs !== null && !homeReadAfterMs(store.readHeroSnapshot(), hintMs);
  }

  function mapBudget(): ScheduleOverview['mapBudget'] {
    const read = store.readDiscovery();
    if (!read.ok) return null;
    const settings = context.oasisSettings();
    const moves = remainingBudget(settings, read.state, localDayKey(now()), SPEND_UNIT.MOVE);
    const clicks = remainingBudget(settings, read.state, localDayKey(now()), SPEND_UNIT.CLICK);
    const { movesPerDay, clicksPerDay } = settings;
    // One used-up unit is enough: with no clicks left the budget counts as spent even if moves
    // remain.
    const spent = moves.dayLeft === 0 || clicks.dayLeft === 0;
    return { moves: moves.today, movesPerDay, clicks: clicks.today, clicksPerDay, spent };
  }
}
