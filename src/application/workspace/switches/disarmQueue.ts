import type { AutoDodgeMode } from '../../../config/protection.ts';
import type { OperationalState } from '../../../modules/controlPlane/answers/operationalState.ts';
import {
  OPERATIONAL_MODULE_VALUES,
  type OperationalModule,
} from '../../../modules/controlPlane/answers/workspaceModel.ts';
import { type Disarm, disarmed } from './disarm.ts';
import type { SwitchWrite } from './stateCalls.ts';

/** What this device has switched off and its workspace has not heard of yet. */
export function createDisarmQueue() {
  const offs = new Set<OperationalModule>();
  let stopAll = false;
  let mode: AutoDodgeMode | null = null;

  return {
    isEmpty: () => !stopAll && offs.size === 0 && mode === null,
    layOver: (state: OperationalState) => disarmed(state, { modules: [...offs], stopAll, mode }),
    add(disarm: Disarm): void {
      for (const module of disarm.modules) offs.add(module);
      stopAll ||= disarm.stopAll;
      mode = disarm.mode ?? mode;
    },
    /** The others could never be published. */
    keepOnly(known: readonly OperationalModule[]): void {
      for (const module of offs) if (!known.includes(module)) offs.delete(module);
    },
    pendingBodies(): SwitchWrite[] {
      const modules = Object.fromEntries([...offs].map((module) => [module, false]));
      const changes = { ...(!stopAll && offs.size > 0 && { modules }), ...(mode && { autoDodgeMode: mode }) };
      const bodies: SwitchWrite[] = stopAll ? [{ action: 'stop-all' }] : [];
      return Object.keys(changes).length > 0 ? [...bodies, { changes }] : bodies;
    },
    forgetPendingFor({ action, changes }: SwitchWrite): void {
      if (action) stopAll = false;
      for (const module of OPERATIONAL_MODULE_VALUES) {
        if (action || changes.modules?.[module] !== undefined) offs.delete(module);
      }
      if (changes?.autoDodgeMode) mode = null;
    },
    drop(): void {
      offs.clear();
      stopAll = false;
      mode = null;
    },
  };
}
