import { letGo } from '../../utils/letGo.ts';
import type { SharedOperationalStateService } from './sharedOperationalStateService.ts';
import type { SharedSettingsSyncService } from './sharedSettingsSyncService.ts';
import type { WorkspaceChange } from './sharedState.ts';

/** Tells the control page of every change of what the workspace shares. */
export function relayWorkspaceChanges(
  switches: SharedOperationalStateService,
  settings: SharedSettingsSyncService,
  announce: (change: WorkspaceChange) => void,
): void {
  const announceSwitches = () => announce({ kind: 'operational', operational: switches.getPublicState() });

  settings.subscribe(announce);
  switches.subscribe(({ mayEdit }) => {
    announceSwitches();
    if (mayEdit !== null && mayEdit !== settings.mayEdit()) letGo(followRight());
  });

  /** The settings have no event for a right that was given or taken, and their forms would stay as they are locked. */
  async function followRight(): Promise<void> {
    const before = settings.mayEdit();
    await settings.syncNow();
    if (settings.mayEdit() !== before) announceSwitches();
  }
}
