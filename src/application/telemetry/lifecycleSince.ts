import type { RuntimeState } from '../runtimeState.ts';

export type LifecycleSinceTracker = {
  /** Since when the bot is in its present state. */
  getSince(): number;
  /** The last error message, if it belongs to the present state. */
  getCurrentStateErrorMessage(): string | null;
};

export function createLifecycleSinceTracker({
  runtimeState,
  now = Date.now,
}: {
  runtimeState: RuntimeState;
  now?: () => number;
}): LifecycleSinceTracker {
  const { getLifecycleState, getLastErrorMessage } = runtimeState;
  let since = runtimeState.getProcessStartedAt();

  runtimeState.onTransition(() => {
    since = now();
  });

  return {
    getSince: () => since,
    getCurrentStateErrorMessage: () =>
      ['error', 'auth-failed'].includes(getLifecycleState()) ? getLastErrorMessage() : null,
  };
}
