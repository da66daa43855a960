import { singleFlight } from '../../utils/singleFlight.ts';
import { type Collaboration, normalizeCollaborationResponse } from '../controlPlane/answers/collaboration.ts';
import type { WorkspaceBinding } from '../session/worldDecision.ts';
import type { DeviceAuthService } from './deviceAuthService.ts';

/** The game world that this device's workspace plays in, as the control plane last said. */
export type WorldBinding = {
  /** Null until it has said so, and once the device has left. */
  get(): WorkspaceBinding | null;
  /** Asks anew; without an answer, what was known stays. */
  refresh(): Promise<void>;
  /** For whoever has just read the workspace anyway. */
  observe(collaboration: Pick<Collaboration, 'workspace'>): void;
};

/** A start waits for the answer. */
const REQUEST_TIMEOUT_MS = 10_000;

export function createWorldBinding(
  deviceAuth: Pick<DeviceAuthService, 'callAuthenticated' | 'getWorkspaceIdentity'>,
): WorldBinding {
  let known: WorkspaceBinding | null = null;

  const observe: WorldBinding['observe'] = ({ workspace }) => {
    known = { id: workspace.id, worldHost: workspace.worldHost };
  };
  const reading = singleFlight(async () => {
    const answer = await deviceAuth.callAuthenticated('getCollaboration', { requestTimeoutMs: REQUEST_TIMEOUT_MS });
    const collaboration = answer.ok && normalizeCollaborationResponse(answer.body);
    if (collaboration) observe(collaboration);
  });

  return {
    get: () => (known && known.id === deviceAuth.getWorkspaceIdentity()?.workspaceId ? known : null),
    refresh: reading.run,
    observe,
  };
}
