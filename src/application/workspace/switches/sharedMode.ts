import type { Collaboration } from '../../../modules/controlPlane/answers/collaboration.ts';
import { isCoordinatedControlMode } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { DeviceAuthService, WorkspaceIdentity } from '../../../modules/workspace/deviceAuthService.ts';
import type { SharedModeClassificationStore } from '../../../modules/workspace/sharedModeClassificationStore.ts';
import type { ExecutorPublicState } from '../executor/terms.ts';

export type SharedMode = ReturnType<typeof createSharedMode>;

export type SharedModeDeps = {
  deviceAuth: Pick<DeviceAuthService, 'getWorkspaceIdentity'>;
  getExecutorState: () => Pick<ExecutorPublicState, 'role' | 'coordinationRequired'>;
  classificationStore: SharedModeClassificationStore;
  /** Whether this device has ever had a revision of that workspace's settings. */
  hasSharedHistory: (workspaceId: string) => boolean;
};

const MEMBERSHIP_PROBE_INTERVAL_MS = 60_000;

/** Whether this device shares its account. It takes evidence to say yes, and an owner without any is left pending. */
export function createSharedMode({
  deviceAuth,
  getExecutorState,
  classificationStore,
  hasSharedHistory,
}: SharedModeDeps) {
  const getWorkspaceId = () => deviceAuth.getWorkspaceIdentity()?.workspaceId ?? null;
  const getRole = () => getExecutorState().role ?? deviceAuth.getWorkspaceIdentity()?.role ?? null;
  const isSharedWhoeverJoined = () => getRole() === 'DUAL' || getExecutorState().coordinationRequired;
  let hasActiveDual: boolean | null = null;
  let lastProbeAtMs: number | null = null;
  /** The identity is gone by the time that a leave asks to forget its workspace. */
  let lastWorkspaceId: string | null = null;

  return {
    getWorkspaceId,
    getRole,
    isActive: () => getWorkspaceId() !== null && (hasActiveDual === true || isSharedWhoeverJoined()),
    isConfirmedSolo: () => hasActiveDual === false,
    isPending(): boolean {
      const identity = hasActiveDual === null ? deviceAuth.getWorkspaceIdentity() : null;
      return identity !== null && !isSharedWhoeverJoined() && !isRememberedSolo(identity);
    },
    /** Answers whether there is one. */
    noteWorkspace(): boolean {
      const workspaceId = getWorkspaceId();
      lastWorkspaceId = workspaceId ?? lastWorkspaceId;
      return workspaceId !== null;
    },
    /** Answers whether the members are to be read now, and counts that as an attempt. */
    beginProbe(): boolean {
      const isFresh = lastProbeAtMs !== null && Date.now() - lastProbeAtMs < MEMBERSHIP_PROBE_INTERVAL_MS;
      if (isSharedWhoeverJoined() || (isFresh && hasActiveDual !== null)) return false;
      lastProbeAtMs = Date.now();
      return true;
    },
    forceProbe(): void {
      lastProbeAtMs = null;
    },
    observe({ members, workspace }: Collaboration): void {
      hasActiveDual = members.some(({ role, status }) => role === 'DUAL' && status === 'ACTIVE');
      lastProbeAtMs = Date.now();
      if (workspace.id !== getWorkspaceId()) return;
      lastWorkspaceId = workspace.id;
      classificationStore.save(workspace.id, hasActiveDual ? 'SHARED' : 'SOLO');
    },
    forget(): void {
      if (lastWorkspaceId) classificationStore.clear(lastWorkspaceId);
      hasActiveDual = null;
      lastProbeAtMs = null;
      lastWorkspaceId = null;
    },
  };

  function isRememberedSolo({ workspaceId, lastObservedControlMode }: WorkspaceIdentity): boolean {
    const remembered = classificationStore.load(workspaceId);
    if (remembered) return remembered === 'SOLO';
    return !isCoordinatedControlMode(lastObservedControlMode) && !hasSharedHistory(workspaceId);
  }
}
