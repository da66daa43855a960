/*
 * Decides when the worker comes back and under which label, from the last result, the pending
 * follow-ups and the plans for oases and adventures. Follow-ups come soonest, then whatever is
 * due, then the wait of a plan. Delays are drawn from ranges at each call, so two calls give
 * different times. Null leaves the delay to the worker's own draw.
 */
import { DECISION_CODE } from '../decision/decisionCodes.ts';
import { hasKnownAnimals } from '../decision/decisionDue.ts';
import { heroLog } from '../heroLog.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import type { HeroTiming } from '../timing/heroTiming.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { dropAll, pendingLabel } from './followUps.ts';
import type { HeroContext } from './heroContext.ts';
import { isInterrupted } from './heroMemory.ts';
import { DECISION_WAIT_CODES, type DecisionPlan, type HeroPlanner } from './planning.ts';
import { type HeroTaskResult, RUNTIME_CODE, type Wake } from './runtimeTypes.ts';

export type Wakes = {
  /** After a decision or one of its follow-ups. */
  afterHeroTask(result: HeroTaskResult | null): Wake | null;
  interrupted(result: HeroTaskResult | null): Wake;
  writeFailed(): Wake;
  idle(plan: DecisionPlan | null): Wake | null;
  /** Null unless an adventure is due. */
  adventureFollowUp(): Wake | null;
  soon(label: string): Wake;
};

const MAX_SHORT_YIELD_RETRIES = 3;

export const DECISION_LABEL = 'hero decision';
const ADVENTURE_LABEL = 'adventure';

export function createWakes(context: HeroContext, planner: HeroPlanner, timing: HeroTiming): Wakes {
  const { store, memory, adventures, drawMinutes, drawSeconds, now } = context;
  const wake = (nextDelayMs: number, nextLabel: string): Wake => ({ nextDelayMs, nextLabel });
  const nextDecision = () => wake(drawMinutes(timing.decisionIntervalMinutes), DECISION_LABEL);
  const followUp = (label: string) => wake(drawSeconds(timing.followUpDelaySeconds), label);
  const soon = (label: string) => wake(drawMinutes(timing.discoveryRetryMinutes), label);
  const idleDelayMs = () => drawMinutes(timing.discoveryIntervalMinutes);
  const adventureFollowUp = () => (adventures.planAdventure().due ? followUp(ADVENTURE_LABEL) : null);

  return { afterHeroTask, interrupted, writeFailed, idle, adventureFollowUp, soon };

  function afterHeroTask(result: HeroTaskResult | null): Wake | null {
    // Asked before anything pending is looked up, because a follow-up would build on state that
    // was never stored.
    if (result?.code === DISCOVERY_CODE.STATE_WRITE_FAILED) return writeFailed();
    if (!result || isInterrupted(result)) return interrupted(result);
    const label = pendingLabel(context);
    const pending = label ? followUp(label) : adventureFollowUp();
    if (pending) return pending;

    const plan = planner.planDecision();
    // Only an explicit false counts; a task that says nothing about its page isn't unproven, and
    // an away hint explains a missing proof.
    const wasUnproven = result.pageProven === false && !memory.lastAttemptWasAwayHint;
    // After an unproven page a whole new interval is drawn, even if little of the current one is
    // left.
    return plan.due || (wasUnproven && plan.code === DECISION_CODE.DECISION_NOT_DUE) ? nextDecision() : idle(plan);
  }

  /** But for a few yields, nothing pending may wake the worker early again: each wake could mean another login. */
  function interrupted(result: HeroTaskResult | null): Wake {
    const code = result?.code ?? RUNTIME_CODE.TASK_FAILED;
    const streak = (memory.lastTaskKind && memory.yieldStreaks.get(memory.lastTaskKind)) ?? 0;
    // The streak already includes the yield just ended, so yields 1 to 3 get the short retry and
    // the 4th drops the pending work.
    if (code === TASK_STOP.YIELDED && streak <= MAX_SHORT_YIELD_RETRIES) {
      return wake(drawSeconds(timing.yieldRetrySeconds), pendingLabel(context) ?? DECISION_LABEL);
    }
    return dropAll(context, ['pendingSend', 'preSend'], code) ? nextDecision() : writeFailed();
  }

  function writeFailed(): Wake {
    heroLog.info(`hero state not stored: ${DISCOVERY_CODE.STATE_WRITE_FAILED} | next decision in the normal interval`);
    return nextDecision();
  }

  function idle(plan: DecisionPlan | null): Wake | null {
    const forOases = oasisWake(plan);
    const { code, atMs = 0 } = adventures.planAdventure();
    const leftMs = code === 'on-adventure' ? atMs - now() : 0;
    // With 10 minutes until the adventure's time and an oasis wake in 30, the adventure wins; with
    // 40 minutes left the oasis wake stays. Without an oasis wake a fresh idle delay is the
    // measure.
    return leftMs > 0 && leftMs < (forOases?.nextDelayMs ?? idleDelayMs()) ? wake(leftMs, ADVENTURE_LABEL) : forOases;
  }

  function oasisWake(plan: DecisionPlan | null): Wake | null {
    const sawNothing = memory.lastDiscoveryObserved === 0;
    // Cleared once read, so one discovery that observed nothing brings at most one early retry.
    // Null means none is waiting to be judged, unlike 0.
    memory.lastDiscoveryObserved = null;
    if (sawNothing && !knowsAnimals()) return soon('discovery retry');
    // It gave its turn to the map.
    if (plan?.due) return soon(DECISION_LABEL);
    if (!plan?.waitMs || !DECISION_WAIT_CODES.includes(plan.code)) return null;
    const idleMs = idleDelayMs();
    // A wait of 20 minutes against an idle delay of 40 wakes for the decision at 20; a wait of 90
    // gives a plain check at 40.
    return plan.waitMs < idleMs ? wake(plan.waitMs, DECISION_LABEL) : wake(idleMs, 'check');
  }

  // An unreadable file counts as no known animals.
  function knowsAnimals(): boolean {
    const read = store.readOases();
    return read.ok && hasKnownAnimals(read.state.oases);
  }
}
