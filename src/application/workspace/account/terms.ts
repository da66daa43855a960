/*
 * Gives the operations on a shared account their answers, refusal codes and dialog requests. Most
 * answers are a union told apart by `ok`: a success carries its own fields, a refusal a code and
 * perhaps the control plane's reason. The code and step unions are derived from the two constant
 * tables below, so a new entry there widens the types by itself. What a screen sees is cut down
 * from the control plane's types by picking and omitting fields.
 */
import type { AuditPage } from '../../../modules/controlPlane/answers/audit.ts';
import type { Collaboration } from '../../../modules/controlPlane/answers/collaboration.ts';
import type { Controller } from '../../../modules/controlPlane/answers/controller.ts';
import type { CollaborationRole } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { DeviceAuthCode, FailureDetails } from '../../../modules/workspace/deviceAuthContract.ts';
import type { WorkspaceIdentity } from '../../../modules/workspace/deviceAuthService.ts';
import type { ExecutorCode, ExecutorPublicState } from '../executor/terms.ts';

/**
 * Two sources share one field: a caller may meet 'dual-cancelled' as well as 'PERMISSION_DENIED'.
 */
export type DualCode = DeviceAuthCode | (typeof DUAL_OPERATION_CODE)[keyof typeof DUAL_OPERATION_CODE];
export type DualTransferStep = (typeof DUAL_TRANSFER_STEP)[keyof typeof DUAL_TRANSFER_STEP];

/** With the control plane's own reason, when the refusal is its. */
export type DualFailure = Readonly<{
  ok: false;
  code: DualCode;
  serverReason?: string | null;
  details?: FailureDetails | null;
}>;

/**
 * Left at `unknown`, a parameter adds nothing, so plain `DualAnswer` is `{ ok: true }` or a bare
 * failure. Testing `ok` narrows to the fields of that side.
 */
export type DualAnswer<Success = unknown, Failure = unknown> =
  Readonly<{ ok: true } & Success> | (DualFailure & Readonly<Failure>);

/**
 * Omit works on the type alone; whoever builds the value has to leave both fields out.
 */
export type DualIdentity = Omit<WorkspaceIdentity, 'lastObservedControlMode' | 'lastObservedAt'>;

/** The id of a lease never reaches a screen. */
export type DualController = Omit<Controller, 'leaseId' | 'releasedAt' | 'serverNow'>;

export type DualOverview = Pick<Collaboration, 'viewer' | 'workspace' | 'settings' | 'members' | 'sharedAccess'> &
  ThisDevice & { controller: DualController | null };

/**
 * A refusal also carries this device's executor state and identity, so a screen can still show
 * them when the workspace could not be read.
 */
export type DualOverviewAnswer = DualAnswer<DualOverview, ThisDevice>;
export type DualAuditAnswer = DualAnswer<AuditPage>;
/**
 * Not a `DualAnswer`: `ok` is a plain boolean and `code` is there on success too, so testing `ok`
 * narrows nothing.
 */
export type TakeControlAnswer = Readonly<
  { ok: boolean; code: ExecutorCode; details: FailureDetails | null } & WithExecutor
>;
/** Without `released` when the bot had to be stopped, which gives control back by itself. */
export type ReleaseControlAnswer = Readonly<{ ok: true; released?: boolean } & WithExecutor>;
export type ForceReleaseAnswer = DualAnswer<WithExecutor>;
/** A failure names steps once the owner has confirmed; those that were done stay in force. */
export type ForceTransferAnswer = DualAnswer<
  WithExecutor & { completedSteps: readonly DualTransferStep[] },
  { failedStep?: DualTransferStep; completedSteps?: readonly DualTransferStep[] }
>;
/** A failure has `left` once the leave was asked for, and `cause` when control could not be read. */
export type LeaveAnswer = DualAnswer<{ left: true }, { left?: boolean; cause?: DualCode }>;
export type DisableSharedAccessAnswer = DualAnswer<
  WithExecutor & {
    changed: boolean;
    sharedAccess: NonNullable<Collaboration['sharedAccess']>;
    revokedMemberCount: number | null;
    displacedExecutor: boolean;
  }
>;

/** What the host's dialog is asked to show. */
export type DualConfirmation =
  | { kind: 'revoke-member'; member: MemberDescription; isActiveExecutor: boolean }
  | { kind: 'force-release'; current: DeviceDescription }
  | {
      kind: 'force-transfer';
      /**
       * Null is allowed here but not for 'force-release': a transfer can also start from a free
       * lease, a release cannot.
       */
      current: DeviceDescription | null;
      target: DeviceDescription;
      preparation: { controlMode: 'SHARED' | null; grantEligibility: boolean };
    }
  | { kind: 'leave-workspace' | 'disable-shared-access'; workspaceName: string | null };

export type DeviceDescription = MemberDescription & { deviceId: string; deviceName: string | null };

type MemberDescription = { memberId: string | null; memberName: string | null; role: CollaborationRole | null };
type WithExecutor = { executor: ExecutorPublicState };
type ThisDevice = WithExecutor & { identity: DualIdentity | null };

/**
 * `as const` keeps the literal texts; without it `DualCode` would widen to `string`.
 */
export const DUAL_OPERATION_CODE = {
  INPUT_INVALID: 'dual-input-invalid',
  CANCELLED: 'dual-cancelled',
  NOTHING_TO_RELEASE: 'dual-nothing-to-release',
  TARGET_IS_HOLDER: 'dual-target-already-holds-control',
  TARGET_UNKNOWN: 'dual-target-unknown',
  TARGET_NOT_ELIGIBLE: 'dual-target-not-eligible',
  RESPONSE_MALFORMED: 'dual-response-malformed',
  OWNER_CANNOT_LEAVE: 'dual-owner-cannot-leave',
  STOP_FAILED: 'dual-stop-failed',
  RELEASE_UNCONFIRMED: 'dual-release-unconfirmed',
  LEAVE_CLEANUP_FAILED: 'dual-leave-cleanup-failed',
} as const;

/**
 * Listed in the order in which a transfer completes them.
 */
export const DUAL_TRANSFER_STEP = {
  CONTROL_MODE: 'control-mode',
  ELIGIBILITY: 'eligibility',
  TRANSFER: 'transfer',
} as const;

/**
 * For refusals decided on this device: no `serverReason` and no `details`.
 */
export const refuse = (code: DualCode): DualFailure => ({ ok: false, code });
