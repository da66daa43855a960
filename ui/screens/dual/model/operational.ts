/*
 * Builds the model of the module switches from one of two sources: the state the workspace shares,
 * or the switches of this device. `controlActive` picks the source, and with it the hint and
 * whether stopping everything is offered. Without shared data the module list is empty, but the
 * error of the last command is still passed on.
 */
import type { OperationalPublicState } from '../../../../src/application/workspace/switches/terms.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { commandRefusalMessageKey } from '../../../shell/refusals.ts';
import type { DualUi } from './state.ts';

export type OperationalModel = {
  modules: { key: string; text: string; on: boolean }[];
  hintKey: TextKey | null;
  errorKey: TextKey | null;
  mayStopAll: boolean;
  conflict: boolean;
};

export type SwitchSources = {
  operational: Pick<OperationalPublicState, 'controlActive' | 'mayEdit' | 'state'> | null;
  /** How the switches stand on this device. */
  own: { modules: Readonly<Partial<Record<string, boolean | null>>>; autoDodgeMode: string | null } | null;
};

/** Their names are the same in every language. */
export const DUAL_VIEW_OPERATIONAL_MODULES = [
  { key: 'farm', label: 'FARM' },
  { key: 'build', label: 'BUILD' },
  { key: 'military', label: 'MILITARY' },
  { key: 'npc', label: 'NPC' },
  { key: 'attackDetection', label: 'Attack Detection' },
  { key: 'autoDodge', label: 'AutoDodge' },
] as const;

/** Where the workspace doesn't govern the switches, what it holds says nothing of this device. */
export function buildDualOperationalModel(
  { operational, own }: SwitchSources,
  { errorCode }: DualUi['operational'],
): OperationalModel {
  // A code without a text of its own gets the general one, so a failure is never silent.
  const errorKey = errorCode === null ? null : (commandRefusalMessageKey(errorCode) ?? 'command.refusal.sharedFailed');
  if (!operational) {
    return { modules: [], hintKey: 'dual.operational.unavailable', errorKey, mayStopAll: false, conflict: false };
  }

  const { controlActive, mayEdit } = operational;
  // Either source may be null. The optional access below then shows each module as off.
  const state = controlActive ? operational.state : own;
  // Only a plain false brings the read-only hint, and only a plain true allows stopping under
  // workspace control. Any other value gives neither.
  const rightsHint = mayEdit === false ? 'workspace.readOnly.hint' : null;
  return {
    modules: DUAL_VIEW_OPERATIONAL_MODULES.map(({ key, label }) => {
      // Null and a missing entry count as off, as the text has no third form for an unknown state.
      const on = state?.modules[key] === true;
      const mode = key === 'autoDodge' && state?.autoDodgeMode ? ` (${state.autoDodgeMode})` : '';
      return { key, on, text: `${label}: ${translate(on ? 'common.on' : 'common.off')}${mode}` };
    }),
    hintKey: controlActive ? rightsHint : 'dual.operational.localOnly',
    errorKey,
    mayStopAll: !controlActive || mayEdit === true,
    conflict: errorCode === 'shared-operational-state-conflict',
  };
}
