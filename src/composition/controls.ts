/*
 * Builds the command parts that several modules share. Switches and the inspection policy come
 * from the foundation, shared settings and operational state from the account. Modules spread
 * `settingsGates` into their own command factories, so their settings changes meet the same guard
 * and the same shared store instead of each module building its own.
 */
import { createModuleCommands } from '../application/moduleCommands.ts';
import { createSettingsCommandGuard } from '../control/settings/settingsGuard.ts';
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import type { Foundation } from './foundation.ts';
import type { SharedAccount } from './sharedAccount.ts';

export type Controls = ReturnType<typeof composeControls>;

export type ControlsSurroundings = {
  foundation: Foundation;
  sharedAccount: SharedAccount;
  getStatusSnapshot: () => StatusSnapshot;
};

/** What the commands of all modules have in common. */
export function composeControls({ foundation, sharedAccount, getStatusSnapshot }: ControlsSurroundings) {
  const { switches, inspectionPolicy } = foundation;
  const { sharedSettings, sharedOperationalState } = sharedAccount;

  return {
    getStatusSnapshot,
    sharedOperationalState,
    moduleCommands: createModuleCommands({ switches, inspectionPolicy, sharedOperationalState }),
    /** What every change of settings passes. */
    settingsGates: { guard: createSettingsCommandGuard({ inspectionPolicy }), shared: sharedSettings },
  };
}
