/*
 * Reports the bot's lifecycle state, last error and reason, read from the runtime state each time
 * a snapshot asks.
 */
import type { LifecycleState, RuntimeState } from '../../application/runtimeState.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

export type BotStatus = {
  state: LifecycleState;
  lastError: string | null;
  /** The code of what ended a start or a run. */
  reason?: string;
};

export function createBotStatus({
  getLifecycleState,
  getLastErrorMessage,
  getStateReason,
}: Pick<RuntimeState, 'getLifecycleState' | 'getLastErrorMessage' | 'getStateReason'>): StatusSection<'bot'> {
  return () => {
    const reason = getStateReason();
    // Without a reason the key is left out altogether, so a reader finds no empty or null reason.
    return { state: getLifecycleState(), lastError: getLastErrorMessage(), ...(reason && { reason }) };
  };
}
