import type { DecisionState } from './decisionState.ts';
import type { HeroStore } from './heroStore.ts';

export type DecisionStore = Pick<HeroStore, 'readDecision' | 'writeDecision'>;

/** Replaces some entries of the state as it is now; answers whether that is stored. */
export function updateDecision(
  store: DecisionStore,
  changes: Partial<DecisionState> | ((state: DecisionState) => Partial<DecisionState>),
): boolean {
  const stored = store.readDecision();
  if (!stored.ok) return false;
  const { state } = stored;
  return store.writeDecision({ ...state, ...(typeof changes === 'function' ? changes(state) : changes) }).ok;
}
