import type { AdventureRules } from '../settings/adventureSettingRules.ts';
import { ADVENTURE_PAGE_STATE, type AdventurePress, PRESS_OUTCOME } from '../state/adventureState.ts';
import { HERO_STATUS } from '../state/heroSnapshot.ts';
import { isYoungerThan, latestOf, timeOf } from '../timing/isoTime.ts';
import { ADVENTURE_SKIP, hasStoredCandidate } from './adventureChoice.ts';
import { ADVENTURE_READ_STALE_MS } from './adventureRead.ts';
import { type HeroEvidence, homeReadAfterMs, newestHeroStatus, type TimedPress } from './heroEvidence.ts';

/** `atMs`: when the plan may change by itself. */
export type AdventurePlan =
  { due: true; code: null; atMs?: never } | { due: false; code: AdventureWait; atMs?: number };

export type AdventureWait =
  | 'off'
  | 'state-unreadable'
  | 'not-started-backoff'
  | 'on-adventure'
  | 'unknown-wait-home'
  | 'interval'
  | 'hero-away'
  | 'no-candidate';

/** What this process remembers beside the files, since a write may fail. */
export type AdventureMemory = {
  lastPressInMemory: AdventurePress | null;
  /** The start of the last step that pressed nothing, and whether only for the hero being away. */
  lastAdventureTaskMs: number | null;
  lastAdventureTaskHeroAway: boolean;
  lastAdventureUnreadableMs: number | null;
  lastHeroReadAttemptMs: number | null;
};

export type AdventurePlanInput = {
  evidence: HeroEvidence;
  memory: AdventureMemory;
  rules: AdventureRules;
  /** The least time between two reads of the hero page. */
  backoffMs: number;
  nowMs: number;
};

const ADVENTURE_NOT_STARTED_BACKOFF_MS = 30 * 60_000;
const MIN_HOME_CHECK_GAP_MS = 5 * 60_000;
const MIN_AWAY_READ_CHECK_GAP_MS = 60_000;

const PRESS_OUTCOMES: readonly string[] = Object.values(PRESS_OUTCOME);

/** Whether an adventure step is due: never twice for one press, and not before the hero was seen at home again. */
export function planAdventure(input: AdventurePlanInput): AdventurePlan {
  const { evidence, memory, rules, backoffMs, nowMs } = input;
  if (!rules.enabled) return waiting('off');
  if (!evidence.adventures) return waiting('state-unreadable');

  const { press } = evidence;
  if (press?.outcome === PRESS_OUTCOME.NOT_STARTED && nowMs - press.atMs < ADVENTURE_NOT_STARTED_BACKOFF_MS) {
    return waiting('not-started-backoff', press.atMs + ADVENTURE_NOT_STARTED_BACKOFF_MS);
  }
  if (press && pressAwaitingHomeMs(evidence) !== null) {
    const checkMs = adventureHomeCheckMs(input, press);
    if (checkMs === null || nowMs <= checkMs) {
      return waiting(press.outcome === PRESS_OUTCOME.STARTED ? 'on-adventure' : 'unknown-wait-home', checkMs);
    }
    return backoffAfter(memory.lastAdventureUnreadableMs) ?? byStoredList(input);
  }

  const isHome = newestHeroStatus(evidence)?.status === HERO_STATUS.HOME;
  return backoffAfter(lastAdventureTaskAtMs(input)) ?? (isHome ? byStoredList(input) : waiting('hero-away'));

  function backoffAfter(stepMs: number | null): AdventurePlan | null {
    return stepMs !== null && isYoungerThan(stepMs, backoffMs, nowMs) ? waiting('interval', stepMs + backoffMs) : null;
  }
}

/** The time of a press that may have taken, as long as no later read has shown the hero at home. */
export function pressAwaitingHomeMs(evidence: HeroEvidence): number | null {
  const { press } = evidence;
  if (!press || press.outcome === PRESS_OUTCOME.NOT_STARTED) return null;
  return homeReadAfterMs(evidence, press.atMs) ? null : press.atMs;
}

/** First at his arrival; after a read that found him still away, at the arrival it showed, or one more leg later. */
function adventureHomeCheckMs({ evidence, memory }: AdventurePlanInput, press: TimedPress): number | null {
  const arrivalMs = timeOf(press.arrivalAt);
  if (press.outcome !== PRESS_OUTCOME.STARTED || arrivalMs === null || arrivalMs < press.atMs) return null;
  const { hero, decision, awayRead } = evidence;
  const attemptMs = latestOf(
    memory.lastHeroReadAttemptMs,
    timeOf(decision?.heroRead?.attemptedAt),
    timeOf(hero?.observedAt),
  );
  if (attemptMs === null || attemptMs < arrivalMs) return arrivalMs;

  const shownMs = awayRead && Date.parse(awayRead.observedAt) >= arrivalMs ? timeOf(awayRead.arrivalAt) : null;
  if (shownMs !== null && shownMs > attemptMs) return Math.max(shownMs, attemptMs + MIN_AWAY_READ_CHECK_GAP_MS);
  return attemptMs + Math.max(arrivalMs - press.atMs, MIN_HOME_CHECK_GAP_MS);
}

/** The last step that pressed nothing; one that only found him away is over once he is seen at home. */
function lastAdventureTaskAtMs({ evidence, memory }: AdventurePlanInput): number | null {
  const counted = (atMs: number | null, wasHeroAway: boolean) =>
    atMs !== null && wasHeroAway && homeReadAfterMs(evidence, atMs) ? null : atMs;
  const task = evidence.adventures?.lastTask;
  const storedMs = task && !PRESS_OUTCOMES.includes(task.outcome) ? timeOf(task.at) : null;
  const foundHimAway = Array.isArray(task?.reasons) && task.reasons.includes(ADVENTURE_SKIP.HERO_AWAY);
  return latestOf(
    counted(storedMs, foundHimAway),
    counted(memory.lastAdventureTaskMs, memory.lastAdventureTaskHeroAway),
  );
}

/** Only a recent list can say that a visit is not worth it. */
function byStoredList({ evidence, rules, nowMs }: AdventurePlanInput): AdventurePlan {
  const list = evidence.adventures?.lastRead;
  const health = evidence.hero?.healthPercent ?? null;
  const canJudge =
    list &&
    health !== null &&
    list.state !== ADVENTURE_PAGE_STATE.ON_ADVENTURE &&
    isYoungerThan(timeOf(list.observedAt), ADVENTURE_READ_STALE_MS, nowMs);
  if (canJudge && !hasStoredCandidate({ adventures: list.adventures, health, settings: rules })) {
    return waiting('no-candidate');
  }
  return { due: true, code: null };
}

function waiting(code: AdventureWait, atMs: number | null = null): AdventurePlan {
  return { due: false, code, ...(atMs !== null && { atMs }) };
}
