import { createListeners } from '../utils/listeners.ts';

export type LifecycleState = keyof typeof TRANSITIONS;

/** The one record of where the bot stands. */
export type RuntimeState = {
  getLifecycleState(): LifecycleState;
  /** What went wrong last since the bot was started. */
  getLastErrorMessage(): string | null;
  /** The code of what brought it into this state, where something went wrong. */
  getStateReason(): string | null;
  /** Somebody wants it to stay as it is. */
  forgetStateReason(): void;
  /** In milliseconds since the epoch. */
  getProcessStartedAt(): number;
  /** Whether the village list was read from the game in this run. */
  isVillagesReady(): boolean;
  /** Hears every new state, after it was taken. Answers the function that ends the subscription. */
  onTransition(listener: (state: LifecycleState) => void): () => void;
  /** Fails when the present state does not lead there; a state already held is no transition. */
  moveTo(state: LifecycleState, reason?: string | null): void;
  setLastErrorMessage(message: string): void;
  markVillagesReady(): void;
};

const TRANSITIONS = {
  stopped: ['starting'],
  starting: ['running', 'auth-failed', 'error', 'stopping'],
  running: ['stopping', 'error'],
  stopping: ['stopped', 'error'],
  error: ['starting', 'stopping'],
  'auth-failed': ['starting', 'stopping', 'error'],
} as const;

export function createRuntimeState({ now = Date.now }: { now?: () => number } = {}): RuntimeState {
  const processStartedAt = now();
  const transitions = createListeners<[LifecycleState]>();
  let state: LifecycleState = 'stopped';
  let stateReason: string | null = null;
  let lastErrorMessage: string | null = null;
  let villagesReady = false;

  return {
    getLifecycleState: () => state,
    getLastErrorMessage: () => lastErrorMessage,
    getStateReason: () => stateReason,
    getProcessStartedAt: () => processStartedAt,
    isVillagesReady: () => villagesReady,
    onTransition: transitions.add,
    moveTo(next, reason = null) {
      if (next === state) return;
      const reachable: readonly LifecycleState[] = TRANSITIONS[state];
      if (!reachable.includes(next)) throw new Error(`The bot cannot go from ${state} to ${next}`);
      stateReason = reason;
      if (next === 'starting') {
        villagesReady = false;
        lastErrorMessage = null;
      }
      state = next;
      transitions.notify(next);
    },
    forgetStateReason() {
      stateReason = null;
    },
    setLastErrorMessage(message) {
      lastErrorMessage = message;
    },
    markVillagesReady() {
      villagesReady = true;
    },
  };
}
