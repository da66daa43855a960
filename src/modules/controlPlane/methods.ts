/*
 * Describes, in types only, what each method of the control plane takes. The keys of
 * ControlPlaneInputs are the list of methods, and the client's type is mapped over them, so an
 * entry added here also needs a request before the client can offer it. The credential is not
 * among the fields: the client adds it to each input's type.
 */
import type { AutoDodgeMode } from '../../config/protection.ts';
import type { ControlMode, OperationalModule } from './answers/workspaceModel.ts';

export type ControlPlaneMethod = keyof ControlPlaneInputs;

/** What a caller may pass to a method: its own fields, and a shorter time-out than the client's. */
export type ControlPlaneInput<Method extends ControlPlaneMethod> = ControlPlaneInputs[Method] & {
  /**
   * In milliseconds. A value outside 1 up to the client's limit is replaced by that limit, not
   * refused, and a request with a time-out of its own ignores it.
   */
  requestTimeoutMs?: number;
};

/** Every method of the control plane, with what it takes. */
export type ControlPlaneInputs = {
  getCollaboration: Nothing;
  /**
   * A value out of range is left out of the query, not refused: limit 201 with cursor -1 sends the
   * bare path.
   */
  getAuditLog: { limit?: number | null; cursor?: number | null };
  getController: Nothing;
  acquireController: Nothing;
  heartbeatController: { leaseId: string };
  releaseController: { leaseId: string };
  forceReleaseController: OnRevision;
  forceTransferController: OnRevision & { targetDeviceId: string };
  /**
   * When no designated member is given, null is sent in its place.
   */
  setControlMode: { controlMode: ControlMode; designatedControllerMemberId?: string | null };
  setMemberControlEligibility: OfMember & { canBecomeExecutor: boolean };
  setMemberSettingsPermission: OfMember & { canEditSettings: boolean };
  revokeMember: OfMember;
  setSettingsPolicy: { allowAllDualsToEditSettings: boolean };
  getWorkspaceSettings: Nothing;
  updateWorkspaceSettings: OnRevision & { payload: object };
  getOperationalState: Nothing;
  /** With an action, the changes are not sent. */
  updateOperationalState: OnRevision & { changes?: OperationalChanges | null; action?: 'stop-all' | null };
  leaveWorkspaceMembership: Nothing;
  disableSharedAccess: Nothing;

  getWebAccess: Nothing;
  setWebAccessCredential: { username: string; password: string };
  disableWebAccessCredential: Nothing;
  setWebAccessSwitches: { viewEnabled: boolean; controlEnabled: boolean };
  getWebAccessApprovals: Nothing;
  approveWebAccessSignIn: { sessionId: string };
  denyWebAccessSignIn: { sessionId: string };
  getWebAccessSessions: Nothing;
  revokeWebAccessSessions: Nothing;
  getWebAccessMembers: Nothing;
  setWebAccessMember: OfMember & { enabled: boolean; grants: readonly string[] };
  getWebAccessMemberSessions: OfMember;
  revokeWebAccessMemberSessions: OfMember;
  getWebTotpStatus: Nothing;
  beginWebTotp: Nothing;
  confirmWebTotp: { code: string };
  disableWebTotp: Nothing;
  regenerateWebRecoveryCodes: Nothing;
  resetWebMemberTotp: OfMember;

  getWebRelayPolicy: Nothing;
  pollWebRelay: { capabilities?: readonly string[] };
  deliverWebRelay: { results?: readonly unknown[]; events?: readonly unknown[] };

  registerWorldInterest: { host: string };
  /**
   * With the tag of an earlier answer, an unchanged world comes back as not-modified and without a
   * body, so the caller must still have the old one.
   */
  getWorldInactivePlayers: { host: string; entityTag?: string | null };
};

export type OperationalChanges = {
  modules?: Partial<Record<OperationalModule, boolean>>;
  autoDodgeMode?: AutoDodgeMode;
};

/**
 * It has no fields of its own, so the time-out and the credential can still be intersected with
 * it.
 */
type Nothing = Record<never, never>;
type OfMember = { memberId: string };
/** The revision that the change was built on. */
type OnRevision = { expectedRevision: number };
