import type { AutoDodgeMode } from '../config/protection.ts';
import type { LocalOperationalState, ModuleKey } from './moduleSwitches.ts';

/** The module switches of a workspace that several devices share, as far as the commands of this one use them. */
export type SharedOperationalState = {
  isSharedControlActive(): boolean;
  /** Whether it is still open if the workspace is shared: until then this device may only switch off. */
  isPending(): boolean;
  /** An older server knows fewer modules. */
  isModuleSupported(module: ModuleKey): boolean;
  /** Whether switching the module over would switch it off. */
  toggleDisarms(module: ModuleKey): boolean;
  toggleModule(module: ModuleKey): Promise<SharedChange>;
  setModule(module: ModuleKey, isOn: boolean): Promise<SharedChange>;
  changeModules(change: OperationalChange): Promise<SharedChange>;
  stopAll(): Promise<SharedChange>;
  /** Null while it is not known. */
  getEffectiveState(): LocalOperationalState | null;
  refresh(): Promise<unknown>;
  getPublicState(): { lastError: string | null };
};

export type OperationalChange = { modules?: Partial<Record<ModuleKey, boolean>>; autoDodgeMode?: AutoDodgeMode };

export type SharedChange =
  | { ok: true }
  /** With what the workspace holds, when somebody else was quicker. */
  | { ok: false; code: string; current?: unknown };

export function isSharedOperationalControlActive(
  shared: Pick<SharedOperationalState, 'isSharedControlActive' | 'isPending'>,
): boolean {
  return shared.isSharedControlActive() || shared.isPending();
}
