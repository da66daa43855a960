import type { LifecycleState, RuntimeState } from '../../application/runtimeState.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

export type BotStatus = { state: LifecycleState; lastError: string | null };

export function createBotStatus({
  getLifecycleState,
  getLastErrorMessage,
}: Pick<RuntimeState, 'getLifecycleState' | 'getLastErrorMessage'>): StatusSection<'bot'> {
  return () => ({ state: getLifecycleState(), lastError: getLastErrorMessage() });
}
