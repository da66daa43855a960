import { createAlarm } from '../../../utils/alarm.ts';
import type { Standing } from './standing.ts';
import type { ExecutorPhase } from './terms.ts';
import { DEFAULT_HEARTBEAT_INTERVAL_MS } from './timing.ts';

export type BackgroundRefreshDeps = {
  standing: Standing;
  isGameplayRunning(): boolean;
  refresh(): Promise<unknown>;
};

const FIRST_REFRESH_MS = 5_000;
/** All well within a lease's life: a device that is given control while idle adopts it in time. */
const BACKGROUND_REFRESH_MS = 60_000;
const BACKOFF_STEPS_MS = [15_000, 30_000, 60_000];
const TROUBLED_PHASES: readonly ExecutorPhase[] = ['HELD_ELSEWHERE', 'ERROR', 'LOST'];

/** Looks at the control plane now and then, while no heartbeat does and its word matters. */
export function createBackgroundRefresh({ standing, isGameplayRunning, refresh }: BackgroundRefreshDeps) {
  const { state } = standing;
  const alarm = createAlarm();
  let isStarted = false;
  let backoffIndex = 0;

  return {
    start(): void {
      if (isStarted) return;
      isStarted = true;
      alarm.set(FIRST_REFRESH_MS, look);
    },
    stop(): void {
      isStarted = false;
      alarm.cancel();
    },
    resetBackoff(): void {
      backoffIndex = 0;
    },
  };

  async function look(): Promise<void> {
    const isRelevant = !state.held && (isGameplayRunning() || standing.isCoordinationRequired());
    if (isRelevant) await refresh().catch(() => {});
    if (isStarted) alarm.set(isRelevant ? nextBackgroundDelay() : BACKGROUND_REFRESH_MS, look);
  }

  function nextBackgroundDelay(): number {
    if (TROUBLED_PHASES.includes(state.phase)) return BACKOFF_STEPS_MS[backoffIndex++] ?? BACKGROUND_REFRESH_MS;
    backoffIndex = 0;
    return isGameplayRunning() && !state.held ? DEFAULT_HEARTBEAT_INTERVAL_MS : BACKGROUND_REFRESH_MS;
  }
}
