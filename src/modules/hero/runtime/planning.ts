import { readOr } from '../../../utils/readOr.ts';
import { isAdventureReadDue } from '../adventures/adventureRead.ts';
import { DECISION_CODE } from '../decision/decisionCodes.ts';
import { isDecisionDue } from '../decision/decisionDue.ts';
import { countSendsTodayForMode } from '../decision/sendCounts.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import { type DiscoveryPreparation, prepareDiscovery } from '../oases/discoveryPlan.ts';
import { isHomeScanned } from '../oases/scanProgress.ts';
import { isYoungerThan, timeOf } from '../timing/isoTime.ts';
import type { HeroContext } from './heroContext.ts';
import { resolveHome } from './homeRecord.ts';
import { RUNTIME_CODE } from './runtimeTypes.ts';

export type DecisionPlan = {
  due: boolean;
  code: string | null;
  /** Until the pause after the last decision ends, or the hero arrives. */
  waitMs: number | null;
  sendsToday?: number;
};

/** What is due, by the files alone: one that can't be read makes nothing due. */
export type HeroPlanner = {
  planDecision(): DecisionPlan;
  isHeroReadNeeded(): boolean;
  heroReadAttemptedRecently(): boolean;
  isAdventureReadDueNow(): boolean;
  /** Neither a hero who stays away nor one decision after the other may starve the scan around his home. */
  isDiscoveryTurn(): boolean;
  prepare(): DiscoveryPreparation;
};

/** With these a plan's wait says when the next decision comes. */
export const DECISION_WAIT_CODES: readonly (string | null)[] = [
  DECISION_CODE.DECISION_NOT_DUE,
  RUNTIME_CODE.ON_ADVENTURE,
];

export function createHeroPlanner(context: HeroContext): HeroPlanner {
  const { store, memory, now } = context;
  let decisionInterval = { key: '', ms: 0 };

  return {
    planDecision,
    heroReadAttemptedRecently,
    prepare,
    isHeroReadNeeded() {
      const { ok, hero } = store.readHeroSnapshot();
      if (!ok || heroReadAttemptedRecently()) return false;
      const isRecent = isYoungerThan(timeOf(hero?.observedAt), context.heroReadBackoffMs(), now());
      return !isRecent || !resolveHome(context).village;
    },
    isAdventureReadDueNow() {
      const read = store.readAdventures();
      return read.ok && isAdventureReadDue(read.state, now(), { lastAttemptInMemoryMs: memory.lastAdventureAttemptMs });
    },
    isDiscoveryTurn: () =>
      memory.lastAttemptWasAwayHint || (memory.lastStepWasHero && (isHomeScanPending() || foundNoOasis())),
  };

  function planDecision(): DecisionPlan {
    const decision = store.readDecision();
    const runs = store.readRuns();
    const oases = store.readOases();
    if (!decision.ok || !runs.ok || !oases.ok)
      return { due: false, code: DISCOVERY_CODE.STATE_UNREADABLE, waitMs: null };
    const nowMs = now();
    const lastDecisionMs = timeOf(decision.state.lastDecision?.decidedAt);
    const intervalMs = intervalAfter(lastDecisionMs);
    const { mode, features } = context.settings();

    const awayMs = (context.adventures.awayUntilMs() ?? 0) - nowMs;
    if (awayMs > 0) return { due: false, code: RUNTIME_CODE.ON_ADVENTURE, waitMs: awayMs };

    const sendsToday = countSendsTodayForMode(runs.state.runs, nowMs, mode);
    const { maxSendsPerDay } = features.oases;
    const counts = { wouldSendsToday: sendsToday, maxSendsPerDay };
    return {
      ...isDecisionDue({ lastDecisionMs, now: nowMs, intervalMs, ...counts, oases: oases.state.oases }),
      waitMs: lastDecisionMs === null ? null : Math.max(0, lastDecisionMs + intervalMs - nowMs),
      sendsToday,
    };
  }

  /** Drawn once for a decision and a range, so that the wait stays the same from wake to wake. */
  function intervalAfter(lastDecisionMs: number | null): number {
    const range = context.intervalMinutes('decisionIntervalMinutes');
    const key = `${lastDecisionMs} ${range.join('-')}`;
    if (decisionInterval.key !== key) decisionInterval = { key, ms: context.drawMinutes(range) };
    return decisionInterval.ms;
  }

  function heroReadAttemptedRecently(): boolean {
    const read = store.readDecision();
    if (!read.ok) return true;
    const { attemptedAt, topBarAttemptedAt } = read.state.heroRead ?? {};
    const sinceMs = Math.max(now() - context.heroReadBackoffMs(), lastArrivalMs());
    const attempts = [memory.lastHeroReadAttemptMs, timeOf(attemptedAt), timeOf(topBarAttemptedAt)];
    return attempts.some((atMs) => atMs !== null && atMs > sinceMs);
  }

  /** What was read before it no longer tells where he is, and the top bar may stand on a page as old as that. */
  function lastArrivalMs(): number {
    const arrivalMs = timeOf(store.readHeroAwayRead().away?.arrivalAt) ?? 0;
    return arrivalMs <= now() ? arrivalMs : 0;
  }

  function isHomeScanPending(): boolean {
    const { village } = resolveHome(context);
    const discovery = store.readDiscovery();
    return village !== null && discovery.ok && !isHomeScanned(discovery.state, village);
  }

  /** Only a new look at the map can change that. */
  function foundNoOasis(): boolean {
    const read = store.readDecision();
    return read.ok && read.state.lastDecision?.reasons.includes(DECISION_CODE.OASIS_NONE_ELIGIBLE) === true;
  }

  function prepare(): DiscoveryPreparation {
    const home = resolveHome(context);
    if (home.isUnknown) return { work: false, code: DISCOVERY_CODE.HOME_UNKNOWN };
    const discovery = store.readDiscovery();
    const oases = store.readOases();
    if (!discovery.ok || !oases.ok) return { work: false, code: DISCOVERY_CODE.STATE_UNREADABLE };
    return prepareDiscovery({
      ...discoveryInputs(context),
      discovery: discovery.state,
      oasesState: oases.state,
      nowMs: now(),
    });
  }
}

/** What the plan of a discovery and its session both go by. */
export function discoveryInputs(context: HeroContext) {
  return {
    oasisSettings: context.oasisSettings(),
    villages: context.getVillages(),
    villageIndex: readOr(context.getVillageIndex, null),
    homeVillageId: resolveHome(context).village?.id ?? null,
    animalsStaleHours: context.timing()?.animalsStaleHours ?? null,
  };
}
