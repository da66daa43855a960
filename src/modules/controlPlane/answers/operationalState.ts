import type { AutoDodgeMode } from '../../../config/protection.ts';
import { fieldsOf, isRecord, oneOf } from '../../../utils/readers.ts';
import { asCount, asSuccess, readLastUpdate } from './values.ts';
import { AUTODODGE_MODE_VALUES, OPERATIONAL_MODULE_VALUES, type OperationalModule } from './workspaceModel.ts';

/** The module switches of a whole workspace. */
export type OperationalState = Readonly<{
  modules: Readonly<Record<OperationalModule, boolean>>;
  autoDodgeMode: AutoDodgeMode;
}>;

export type OperationalStateAnswer = NonNullable<ReturnType<typeof normalizeOperationalStateResponse>>;

/** A damaged answer can only leave a device less armed than the workspace asked, never more. */
export function normalizeOperationalState(raw: unknown): OperationalState {
  const source = fieldsOf(raw);
  const isOn = (module: OperationalModule) => fieldsOf(source.modules)[module] === true;
  return Object.freeze({
    modules: Object.freeze({
      farm: isOn('farm'),
      build: isOn('build'),
      military: isOn('military'),
      npc: isOn('npc'),
      attackDetection: isOn('attackDetection'),
      autoDodge: isOn('autoDodge'),
      hero: isOn('hero'),
    }),
    autoDodgeMode: oneOf(AUTODODGE_MODE_VALUES)(source.autoDodgeMode) ?? 'prepare-only',
  });
}

export const createDefaultOperationalState = (): OperationalState => normalizeOperationalState(null);

export function normalizeOperationalStateResponse(raw: unknown) {
  const body = asSuccess(raw);
  const revision = asCount(body?.revision);
  if (!body || revision === null || !isRecord(body.state)) return null;
  const reported = fieldsOf(body.state.modules);
  return Object.freeze({
    revision,
    state: normalizeOperationalState(body.state),
    /** The others the control plane does not know yet, which is not the same as off. */
    reportedModules: Object.freeze(OPERATIONAL_MODULE_VALUES.filter((module) => Object.hasOwn(reported, module))),
    ...readLastUpdate(body),
    mayEdit: body.mayEdit === true,
    initialized: body.initialized === true && revision > 0,
    changed: body.changed === true,
  });
}
