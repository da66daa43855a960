import type { ExecutorAuthority } from '../application/executorControl.ts';
import type { SharedOperationalState } from '../application/sharedOperationalState.ts';
import type { SharedSettings } from '../control/settings/sharedSettings.ts';
import type { GameSessionDeps } from '../modules/session/gameSession.ts';

/** The other devices that could play this account, as far as this one has to do with them. */
export type Workspace = {
  executor: ExecutorAuthority;
  sharedSettings: SharedSettings;
  sharedOperationalState: SharedOperationalState;
  syncSharedSettings(): Promise<unknown>;
  getWorkspaceId(): string | null;
  getWorkspaceName(): string | null;
  getWorkspaceBinding: GameSessionDeps['getWorkspaceBinding'];
};
