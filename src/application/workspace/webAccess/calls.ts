/*
 * Wraps each web access operation in the same checks and turns gateway failures into web access
 * codes. A step made with forAnyRole or forOwner runs only once the gate lets it through, and the
 * role is read anew at each call. Inside the step, refuseUnconfirmed may ask the user, and send
 * makes the authenticated call and has the body read. A refusal comes back as an answer rather
 * than as an exception, so steps can be chained with "??".
 */
import type { CollaborationRole } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { ControlPlaneInput, ControlPlaneMethod } from '../../../modules/controlPlane/methods.ts';
import type { GatewayFailure } from '../../../modules/workspace/deviceAuthContract.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import {
  WEB_ACCESS_CODE as CODE,
  refuseWebAccess,
  type WebAccessCode,
  type WebAccessConfirmation,
  type WebAccessFailure,
  type WebAnswer,
} from './terms.ts';

export type WebCalls = ReturnType<typeof createWebCalls>;

export type WebCallsDeps = {
  deviceAuth: Pick<DeviceAuthService, 'callAuthenticated' | 'hasCredentialFile'>;
  getRole(): CollaborationRole | null;
  confirm(request: WebAccessConfirmation): Promise<boolean>;
};

type Step<Input, Fields extends object> = (input: Input) => WebAnswer<Fields> | Promise<WebAnswer<Fields>>;

/**
 * Keyed by unknown so that a missing or unfamiliar reason can be looked up as it is; it finds
 * nothing, and the gateway's own code is used.
 */
const SERVER_REASON_CODES = new Map<unknown, WebAccessCode>([
  ['forbidden', CODE.OWNER_ONLY],
  ['web-username-taken', CODE.USERNAME_TAKEN],
  ['web-approval-not-pending', CODE.APPROVAL_NOT_PENDING],
  ['web-view-disabled', CODE.VIEW_DISABLED],
  ['web-member-access-disabled', CODE.MEMBER_ACCESS_DISABLED],
  ['web-totp-unavailable', CODE.TOTP_UNAVAILABLE],
  ['web-totp-already-enabled', CODE.TOTP_ALREADY_ENABLED],
  ['web-totp-not-pending', CODE.TOTP_NOT_PENDING],
  ['web-totp-not-enabled', CODE.TOTP_NOT_ENABLED],
  ['web-totp-credential-required', CODE.TOTP_CREDENTIAL_REQUIRED],
  ['web-totp-code-failed', CODE.TOTP_CODE_FAILED],
]);

/**
 * Consulted only when the server rejects the input, by the name of the field it complains about.
 */
const VALIDATION_FIELD_CODES = new Map<unknown, WebAccessCode>([
  ['username', CODE.USERNAME_INVALID],
  ['password', CODE.PASSWORD_INVALID],
  ['viewEnabled', CODE.SWITCHES_INVALID],
  ['controlEnabled', CODE.CONTROL_REQUIRES_VIEW],
  ['grants', CODE.GRANTS_INVALID],
  ['code', CODE.TOTP_CODE_INVALID],
]);

/** To any other method, only a control plane without web access answers "not found". */
const NOT_FOUND_CODES: { readonly [Method in ControlPlaneMethod]?: WebAccessCode } = {
  setWebAccessMember: CODE.MEMBER_NOT_FOUND,
  getWebAccessMemberSessions: CODE.MEMBER_NOT_FOUND,
  revokeWebAccessMemberSessions: CODE.MEMBER_NOT_FOUND,
  resetWebMemberTotp: CODE.MEMBER_NOT_FOUND,
  approveWebAccessSignIn: CODE.APPROVAL_NOT_FOUND,
  denyWebAccessSignIn: CODE.APPROVAL_NOT_FOUND,
};

/** The steps that every operation of web access is made of: the gate, the question, the call. */
export function createWebCalls({ deviceAuth, getRole, confirm }: WebCallsDeps) {
  return {
    // Input defaults to void, so an operation that needs none is called without an argument.
    forAnyRole:
      <Fields extends object, Input = void>(step: Step<Input, Fields>) =>
      async (input: Input) =>
        gate() ?? step(input),
    // The gate comes first: a device without any role gets the gate's more exact answer instead of
    // the one about owners.
    forOwner:
      <Fields extends object, Input = void>(step: Step<Input, Fields>) =>
      async (input: Input) =>
        gate() ?? (getRole() === 'OWNER' ? step(input) : refuseWebAccess(CODE.OWNER_ONLY)),

    /** Null to go on. The device may have left its workspace while the dialog stood open. */
    async refuseUnconfirmed(request: WebAccessConfirmation): Promise<WebAccessFailure | null> {
      // A dialog that fails counts as a no. After a yes the gate is asked again, since its first
      // answer may be out of date.
      return (await confirm(request).catch(() => false)) ? gate() : refuseWebAccess(CODE.CANCELLED);
    },

    /** `read` answers null for a body that is not what it must be. */
    async send<Method extends ControlPlaneMethod, Fields extends object>(
      method: Method,
      input: ControlPlaneInput<Method>,
      read: (body: JsonRecord) => Fields | null,
    ): Promise<WebAnswer<Fields>> {
      const answer = await deviceAuth.callAuthenticated(method, input);
      if (!answer.ok) return refuseWebAccess(failureFrom(answer, method));
      // A missing body is read as an empty record, so the reader alone decides whether that will
      // do.
      const fields = read(answer.body ?? {});
      // Null from the reader becomes an invalid response, so half-read data never reaches the
      // caller as a success.
      return fields ? Object.freeze({ ok: true as const, ...fields }) : refuseWebAccess(CODE.RESPONSE_INVALID);
    },
  };

  function gate(): WebAccessFailure | null {
    if (getRole()) return null;
    // Without a role, a credential file tells a device that has been set up from one that has not.
    return refuseWebAccess(deviceAuth.hasCredentialFile() ? CODE.OWNER_ONLY : CODE.NOT_CONFIGURED);
  }
}

function failureFrom({ code, serverReason, details }: GatewayFailure, method: ControlPlaneMethod): WebAccessCode {
  // For setWebAccessMember this gives MEMBER_NOT_FOUND; for a method absent from the table, such
  // as getWebAccessMembers, it gives SERVER_UNSUPPORTED.
  if (serverReason === 'not-found') return NOT_FOUND_CODES[method] ?? CODE.SERVER_UNSUPPORTED;
  // A field that is missing or not in the table falls back to the gateway's code.
  if (serverReason === 'validation-failed') return VALIDATION_FIELD_CODES.get(details?.field) ?? code;
  return SERVER_REASON_CODES.get(serverReason) ?? code;
}
