/*
 * Holds the pure rules for switching off, shared by the queue, the refresh and the owner's
 * changes. A disarm can clear modules and lower the mode but never raise either, so laying one
 * over a state twice gives the same as once.
 */
import type { AutoDodgeMode } from '../../../config/protection.ts';
import type { OperationalState } from '../../../modules/controlPlane/answers/operationalState.ts';
import {
  AUTODODGE_MODE_VALUES,
  OPERATIONAL_MODULE_VALUES,
} from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { Disarm } from '../../../modules/workspace/queuedDisarmStore.ts';

export const STOP_ALL: Disarm = { modules: OPERATIONAL_MODULE_VALUES, stopAll: true, mode: null };

/**
 * The order of AUTODODGE_MODE_VALUES is the ranking, so reordering that list changes what counts
 * as switching off. Equal modes are not lower, and neither is a missing one.
 */
export function isLowerMode(mode: AutoDodgeMode | null | undefined, than: AutoDodgeMode): mode is AutoDodgeMode {
  return !!mode && AUTODODGE_MODE_VALUES.indexOf(mode) < AUTODODGE_MODE_VALUES.indexOf(than);
}

export function sameState(a: OperationalState, b: OperationalState): boolean {
  return (
    a.autoDodgeMode === b.autoDodgeMode && OPERATIONAL_MODULE_VALUES.every((key) => a.modules[key] === b.modules[key])
  );
}

/**
 * Works on a copy of the modules, so the state passed in stays as it was. With a mode at index 0
 * queued over a state at index 2, the result is index 0; the other way round, the state keeps its
 * own 0.
 */
export function disarmed(state: OperationalState, { modules: off, stopAll, mode }: Disarm): OperationalState {
  const modules = { ...state.modules };
  for (const module of stopAll ? OPERATIONAL_MODULE_VALUES : off) modules[module] = false;
  return { modules, autoDodgeMode: isLowerMode(mode, state.autoDodgeMode) ? mode : state.autoDodgeMode };
}

/** All of a state that arms nothing. */
export function disarmingPartOf({ modules, autoDodgeMode }: OperationalState): Disarm {
  return { modules: OPERATIONAL_MODULE_VALUES.filter((key) => !modules[key]), stopAll: false, mode: autoDodgeMode };
}
