/*
 * Builds the gateway through which this device talks to the control plane, and keeps the local
 * records that belong to it. An authenticated call passes through deployment, credential and
 * request in turn; the first two can end it before anything is sent. The transport's outcome is
 * then turned into a gateway answer. Identity and credential live in two separate stores over the
 * same folder, and the files are read anew on each call.
 */
import { nowIso } from '../../utils/isoTime.ts';
import { readOr } from '../../utils/readOr.ts';
import type { CollaborationRole, ControlMode } from '../controlPlane/answers/workspaceModel.ts';
import type { ControlPlaneDeployment, TrustedLeaseKey } from '../controlPlane/deployment.ts';
import type { ControlPlaneHttpClient } from '../controlPlane/httpClient.ts';
import type { ControlPlaneInput, ControlPlaneMethod } from '../controlPlane/methods.ts';
import type { TransportResult } from '../controlPlane/transport.ts';
import type { CredentialCipher } from '../storage/sealedText.ts';
import {
  DEVICE_AUTH_DETAIL as DETAIL,
  type DeviceAuthCode,
  type DeviceAuthResult,
  type GatewayAnswer,
  type GatewayFailure,
  toDeviceAuthResult,
} from './deviceAuthContract.ts';
import { createDeviceCredentialStore } from './deviceCredentialStore.ts';
import { mapControlPlaneFailure } from './failureMapping.ts';
import type { WorkspaceFolder } from './recordFile.ts';
import { createWorkspaceIdentityStore, type StoredIdentity } from './workspaceIdentityStore.ts';

/** The one gateway for all that is asked of the control plane in this device's name. It keeps nothing between calls. */
export type DeviceAuthService = {
  /** Never rejects. No caller sees the credential, or brings one. */
  callAuthenticated<Method extends ControlPlaneMethod>(
    method: Method,
    input: ControlPlaneInput<Method>,
  ): Promise<GatewayAnswer>;
  /** Null also when it can't be read. */
  getWorkspaceIdentity(): WorkspaceIdentity | null;
  /** The device may then belong to a workspace, in a role that nobody knows. */
  isWorkspaceIdentityUnreadable(): boolean;
  /** Remembers what the control plane has just said of this device; answers whether that was news. */
  recordObservedCollaboration(observed: ObservedCollaboration): boolean;
  /** False only when there is certainly none. */
  hasCredentialFile(): boolean;
  getTrustedLeaseKeys(): readonly TrustedLeaseKey[];
  /** For when the control plane has confirmed that the membership has ended. */
  forgetDepartedMembership(): Promise<DeviceAuthResult>;
};

export type WorkspaceIdentity = Omit<StoredIdentity, 'updatedAt'>;

/**
 * An omitted or null role or mode means that nothing was said about it, so the stored value stays.
 */
type ObservedCollaboration = {
  memberId: string;
  deviceId: string;
  role?: CollaborationRole | null;
  controlMode?: ControlMode | null;
};

export type DeviceAuthDeps = WorkspaceFolder & {
  cipher: CredentialCipher;
  resolveDeployment: () => ControlPlaneDeployment;
  createControlPlaneClient: (endpoint: { baseUrl: string }) => ControlPlaneHttpClient;
};

export function createDeviceAuthService(deps: DeviceAuthDeps): DeviceAuthService {
  const { cipher, resolveDeployment, createControlPlaneClient } = deps;
  const credentials = createDeviceCredentialStore(deps, cipher);
  const identities = createWorkspaceIdentityStore(deps);

  return Object.freeze<DeviceAuthService>({
    async callAuthenticated(method, input) {
      // Resolved on every call, so a changed deployment takes effect without building the service
      // again.
      const { controlPlane, trust } = resolveDeployment();
      if (!controlPlane.ok) return failure('CONFIGURATION_ERROR', controlPlane.code);
      // Without lease keys no call is made at all, even one whose answer holds no lease.
      if (trust.empty) return failure('CONFIGURATION_ERROR', trust.code);
      const deviceCredential = unsealCredential();
      // Anything but a string is already the finished failure answer.
      if (typeof deviceCredential !== 'string') return deviceCredential;
      const call = createControlPlaneClient({ baseUrl: controlPlane.baseUrl })[method];
      // The credential is assigned last and so wins over one in the input, and the empty target
      // leaves the caller's object unchanged. The second handler turns a rejected request into an
      // answer.
      return call(Object.assign({}, input, { deviceCredential })).then(toGatewayAnswer, () =>
        failure('NETWORK_ERROR', 'network-error'),
      );
    },
    getWorkspaceIdentity() {
      const { identity } = identities.loadWorkspaceIdentity();
      if (!identity) return null;
      // Drops the time of the last write, which is bookkeeping of the store.
      const { updatedAt: _, ...projection } = identity;
      return Object.freeze(projection);
    },
    isWorkspaceIdentityUnreadable: () => !identities.loadWorkspaceIdentity().ok,
    recordObservedCollaboration(observed) {
      const { identity } = identities.loadWorkspaceIdentity();
      // A missing identity fails this test too, since undefined matches no member id. News of
      // another device must not alter this one's record.
      if (identity?.memberId !== observed.memberId || identity.deviceId !== observed.deviceId) return false;
      const role = observed.role ?? identity.role;
      const lastObservedControlMode = observed.controlMode ?? identity.lastObservedControlMode;
      // Nothing is written when the report repeats what is known. A stored SHARED and an observed
      // SHARED with no role give false.
      if (role === identity.role && lastObservedControlMode === identity.lastObservedControlMode) return false;
      const now = nowIso();
      identities.saveWorkspaceIdentity({
        ...identity,
        role,
        lastObservedControlMode,
        lastObservedAt: now,
        updatedAt: now,
      });
      return true;
    },
    hasCredentialFile() {
      const { ok, raw } = credentials.readSealedDeviceCredentialSnapshot();
      // A failed read counts as a file that exists, so that a device is not taken for one that
      // never joined.
      return !ok || raw !== null;
    },
    getTrustedLeaseKeys: () => resolveDeployment().trust.keys,
    // Both files go within one turn, so no second call can ever come between.
    async forgetDepartedMembership() {
      // Both removals run before either outcome is looked at, so a failure of the first does not
      // keep the second from being tried. The call can be repeated after a partial failure.
      const outcomes = [credentials.clearDeviceCredential(), identities.clearWorkspaceIdentity()];
      return outcomes.every(({ ok }) => ok)
        ? toDeviceAuthResult({ ok: true, code: 'CREDENTIAL_ABSENT', detail: DETAIL.CREDENTIAL_ABSENT })
        : toDeviceAuthResult(failure('LOCAL_STORAGE_ERROR', DETAIL.RETIRE_FAILED));
    },
  });

  // The order decides the answer: a device without a credential file is reported as such even
  // where the keychain is unavailable too. The cipher is asked only once there is something to
  // unseal.
  function unsealCredential(): string | GatewayFailure {
    if (!credentials.hasStoredDeviceCredential()) return failure('CREDENTIAL_ABSENT', DETAIL.CREDENTIAL_ABSENT);
    const storage = readOr(() => cipher.isAvailable(), null);
    if (!storage?.ok) return failure('SECURE_STORAGE_UNAVAILABLE', storage?.code ?? null);
    const loaded = credentials.loadDeviceCredential();
    // The store's finer codes are folded into one here; the caller learns only that the key can't
    // be read.
    return loaded.ok ? loaded.deviceCredential : failure('CREDENTIAL_UNREADABLE', DETAIL.CREDENTIAL_UNREADABLE);
  }
}

/**
 * There is no default case, so under strict checking a new transport outcome fails to compile
 * until it is given an answer.
 */
function toGatewayAnswer(result: TransportResult): GatewayAnswer {
  switch (result.outcome) {
    case 'response': {
      const { httpStatus, body, entityTag } = result;
      // A 2xx status is not enough: the body must say `ok: true` as well. A 200 with `ok: false`
      // goes to the failure mapping, and with an unknown reason it ends as SERVER_ERROR.
      const isSuccess = httpStatus >= 200 && httpStatus <= 299 && body.ok === true;
      // The tag is left out altogether when there is none, instead of being set to undefined.
      return isSuccess ? { ok: true, body, ...(entityTag && { entityTag }) } : mapControlPlaneFailure(result);
    }
    case 'not-modified':
      return { ok: true, notModified: true, body: null };
    case 'network-error':
    case 'timeout':
      return failure('NETWORK_ERROR', result.outcome);
    case 'not-configured':
    case 'request-invalid':
      return failure('CONFIGURATION_ERROR', result.outcome);
    case 'unreadable-response':
      // The status is known although the body could not be read, so it is kept.
      return { ...failure('SERVER_ERROR', DETAIL.RESPONSE_UNREADABLE), httpStatus: result.httpStatus };
  }
}

function failure(code: DeviceAuthCode, detail: string | null): GatewayFailure {
  return { ok: false, code, detail };
}
