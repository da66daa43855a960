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
  let messageAtLatest = getLastErrorMessage();
  let messageBefore = messageAtLatest;

  runtimeState.onTransition(() => {
    since = now();
    messageBefore = messageAtLatest;
    messageAtLatest = getLastErrorMessage();
  });

  return {
    getSince: () => since,
    getCurrentStateErrorMessage() {
      const state = getLifecycleState();
      const message = getLastErrorMessage();
      // A failed login sets no message of its own: one that was there before the start is not about it.
      return state === 'error' || (state === 'auth-failed' && message !== messageBefore) ? message : null;
    },
  };
}
