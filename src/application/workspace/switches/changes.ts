/*
 * Turns the owner's requests into a pair for the change writer: the body meant for the workspace,
 * and a disarm when the request switches nothing on. Single switches and toggles go through the
 * same module check as larger changes, while stopping everything skips it. A toggle first has to
 * find out which way it goes, from this device's own switches or from the state shared with the
 * workspace.
 */
import type { AutoDodgeMode } from '../../../config/protection.ts';
import {
  OPERATIONAL_MODULE_VALUES,
  type OperationalModule,
} from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { OperationalChanges } from '../../../modules/controlPlane/methods.ts';
import { isLowerMode, STOP_ALL } from './disarm.ts';
import { awaitsSeed, type Switches } from './refresh.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE, type SwitchAnswer } from './terms.ts';
import { createChangeWriter } from './writeChange.ts';

/** The owner's hand on the workspace's switches. None of these rejects. */
export function createSwitchChanges(switches: Switches, ensureKnown: () => Promise<unknown>) {
  const { mode, copy } = switches;
  const writeChange = createChangeWriter(switches, ensureKnown);
  const setModule = (module: OperationalModule, isOn: boolean) => changeModules({ modules: { [module]: isOn } });

  return {
    setModule: answering(setModule),
    setAutoDodgeMode: answering((autoDodgeMode: AutoDodgeMode) => changeModules({ autoDodgeMode })),
    changeModules: answering(changeModules),
    toggleModule: answering(toggleModule),
    stopAll: answering(() => writeChange({ body: { action: 'stop-all' }, disarm: STOP_ALL })),
    toggleDisarms,
  };

  async function changeModules({ modules = {}, autoDodgeMode }: OperationalChanges): Promise<SwitchAnswer> {
    // A module set to undefined counts as not named, while false does count.
    const named = OPERATIONAL_MODULE_VALUES.filter((module) => modules[module] !== undefined);
    if (named.length === 0 && !autoDodgeMode) return { ok: false, code: CODE.INPUT_INVALID };
    // With no module named this passes, so a change of the mode alone is not held up here.
    if (!named.every(copy.isReported)) return { ok: false, code: CODE.MODULE_UNSUPPORTED };

    // The mode already in force counts as arming too, since the comparison is strict.
    const armsMode = autoDodgeMode && !isLowerMode(autoDodgeMode, copy.readLocalState().autoDodgeMode);
    // One arming part makes the whole change an arming one: switching one module off and another
    // on gives a null disarm.
    const arms = armsMode || named.some((module) => modules[module]);
    return writeChange({
      body: { changes: { ...(named.length > 0 && { modules }), ...(autoDodgeMode && { autoDodgeMode }) } },
      disarm: arms ? null : { modules: named, stopAll: false, mode: autoDodgeMode ?? null },
    });
  }

  async function toggleModule(module: OperationalModule): Promise<SwitchAnswer> {
    // While it is pending, the device's own switches decide, so nothing is awaited. Otherwise the
    // direction needs a known workspace state, and a toggle without one fails instead of guessing.
    if (!mode.isPending()) {
      await ensureKnown();
      if (!copy.state.known) return { ok: false, code: copy.state.lastError ?? CODE.UNREACHABLE };
    }
    return setModule(module, !toggleDisarms(module));
  }

  // True when the next toggle would switch the module off. Without any state the module counts as
  // off, so the toggle would switch it on.
  function toggleDisarms(module: OperationalModule): boolean {
    const isOnItsOwn = mode.isPending() || awaitsSeed(switches, copy.state.known);
    const state = isOnItsOwn ? copy.readLocalState() : copy.getEffectiveState();
    return state?.modules[module] ?? false;
  }
}

/** A change that the device's leave has overtaken has failed. */
function answering<Args extends unknown[]>(change: (...args: Args) => Promise<SwitchAnswer>) {
  return (...args: Args) => change(...args).catch((): SwitchAnswer => ({ ok: false, code: CODE.FAILED }));
}
