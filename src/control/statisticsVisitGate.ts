/*
 * Decides whether the bot may visit the village statistics unasked, by going through its
 * conditions in a fixed order and answering with the first that fails. The returned function reads
 * the state anew at each call, so one gate can be kept and asked again before every visit.
 */
import type { GameplayDecision } from '../application/gameplayGate.ts';
import type { LocalOperationalState } from '../application/moduleSwitches.ts';
import type { RuntimeState } from '../application/runtimeState.ts';
import type { VisitAnswer } from '../modules/villageStatistics/autoVisit.ts';

export type StatisticsVisitGateDeps = {
  runtimeState: Pick<RuntimeState, 'getLifecycleState' | 'isVillagesReady'>;
  readLocalOperationalState: () => LocalOperationalState;
  authorizeGameplay: () => Pick<GameplayDecision, 'allowed'>;
  isLongBreakActiveNow: () => boolean;
};

/** Whether the bot may look at the village statistics by itself: only where it plays anyway. */
export function createStatisticsVisitGate({
  runtimeState,
  readLocalOperationalState,
  authorizeGameplay,
  isLongBreakActiveNow,
}: StatisticsVisitGateDeps): () => VisitAnswer {
  return function canVisit() {
    if (runtimeState.getLifecycleState() !== 'running') return refuse('bot-not-running');
    if (!runtimeState.isVillagesReady()) return refuse('villages-not-ready');
    // One module switched on is enough, and only the value true counts; with none on, the bot is
    // not playing by itself.
    if (!Object.values(readLocalOperationalState().modules).includes(true)) return refuse('automation-stopped');
    if (!authorizeGameplay().allowed) return refuse('gameplay-not-authorized');
    if (isLongBreakActiveNow()) return refuse('long-break-active');
    // The reason is null exactly when the visit is allowed; each refusal names its code.
    return { ok: true, reason: null };
  };
}

function refuse(reason: string): VisitAnswer {
  return { ok: false, reason };
}
