/*
 * Holds one switch in memory, with a frozen state that tells since when and why it is on.
 * Switching replaces the whole state object, so a state that was handed out earlier keeps its
 * values and a caller has to ask again for the present one. Listeners hear of an ending, never of
 * a beginning.
 */
import { nowIso } from '../utils/isoTime.ts';
import { createListeners } from '../utils/listeners.ts';

export const INSPECTION_MODE_REASON = {
  OPERATOR_REQUEST: 'operator-request',
  LIFECYCLE_START_OPTION: 'lifecycle-start-option',
} as const;

type InspectionModeReason = (typeof INSPECTION_MODE_REASON)[keyof typeof INSPECTION_MODE_REASON];

export type InspectionModeState = {
  active: boolean;
  /** As ISO text. */
  activatedAt: string | null;
  reason: InspectionModeReason | null;
};

type InspectionModeChange = { changed: boolean; state: InspectionModeState };

/** While it is on, the bot only observes. It is kept in memory alone: a new process begins with it off. */
export type InspectionMode = {
  isActive(): boolean;
  getState(): InspectionModeState;
  activate(options: { reason: InspectionModeReason }): InspectionModeChange;
  deactivate(): InspectionModeChange;
  onEnded(listener: () => void): void;
};

const OFF: InspectionModeState = Object.freeze({ active: false, activatedAt: null, reason: null });

export function createInspectionMode(): InspectionMode {
  const ended = createListeners<[]>();
  let state = OFF;

  return {
    isActive: () => state.active,
    getState: () => state,
    onEnded: ended.add,
    activate({ reason }) {
      // A second activation keeps the first time and reason, even when it brings another reason.
      if (state.active) return { changed: false, state };
      state = Object.freeze({ active: true, activatedAt: nowIso(), reason });
      return { changed: true, state };
    },
    deactivate() {
      const changed = state.active;
      // Off before the listeners run, so one that asks isActive gets false.
      state = OFF;
      if (changed) ended.notify();
      return { changed, state };
    },
  };
}
