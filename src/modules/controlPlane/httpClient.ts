/*
 * Builds one async function for each entry of CONTROL_PLANE_REQUESTS and freezes them into the
 * client. A call turns its input into a request, checks that and the credential, and only then
 * hands both to exchange; a check that fails earlier comes back as an outcome without a body.
 */
import { asInteger, within } from '../../utils/readers.ts';
import { isWellFormedDeviceCredential } from './deviceCredential.ts';
import type { ControlPlaneInput, ControlPlaneMethod } from './methods.ts';
import { CONTROL_PLANE_REQUESTS } from './requests.ts';
import {
  exchange,
  CONTROL_PLANE_TRANSPORT_OUTCOME as OUTCOME,
  type TransportResult,
  withoutBody,
} from './transport.ts';

/** The only road to the control plane. It judges no answer, and no method rejects. */
export type ControlPlaneHttpClient = {
  readonly [Method in ControlPlaneMethod]: (input: AuthenticatedInput<Method>) => Promise<TransportResult>;
};

/**
 * Here timeoutMs is the ceiling for callers. A null baseUrl is allowed: well-formed calls then end
 * as NOT_CONFIGURED.
 */
export type ControlPlaneClientOptions = { baseUrl: string | null; fetchImpl: typeof fetch; timeoutMs?: number };

type AuthenticatedInput<Method extends ControlPlaneMethod> = ControlPlaneInput<Method> & { deviceCredential: string };

const DEFAULT_REQUEST_TIMEOUT_MS = 15_000;

/** The closed list of what may be asked with a device's credential: there is no generic request. */
export const COLLABORATION_CLIENT_METHODS = Object.freeze(Object.keys(CONTROL_PLANE_REQUESTS) as ControlPlaneMethod[]);

export function createControlPlaneHttpClient(options: ControlPlaneClientOptions): ControlPlaneHttpClient {
  const { baseUrl, fetchImpl, timeoutMs: longestMs = DEFAULT_REQUEST_TIMEOUT_MS } = options;
  const methods = COLLABORATION_CLIENT_METHODS.map((method) => [method, callerOf(method)]);
  return Object.freeze(Object.fromEntries(methods));

  function callerOf<Method extends ControlPlaneMethod>(method: Method) {
    return async (input: AuthenticatedInput<Method>): Promise<TransportResult> => {
      const { deviceCredential, requestTimeoutMs } = input;
      const request = CONTROL_PLANE_REQUESTS[method](input);
      // The input is judged before the address, so a request that can't be built is called invalid
      // even when no baseUrl is set.
      if (!request || !isWellFormedDeviceCredential(deviceCredential)) return withoutBody(OUTCOME.REQUEST_INVALID);
      if (!baseUrl) return withoutBody(OUTCOME.NOT_CONFIGURED);
      if (!request.path) return withoutBody(OUTCOME.REQUEST_INVALID);
      // The request's own time-out comes first, then the caller's if it is a whole number from 1
      // to longestMs, else longestMs: with 15,000 as the longest, 10,000 stands and 20,000 becomes
      // 15,000.
      const timeoutMs = request.timeoutMs ?? within(1, longestMs, asInteger)(requestTimeoutMs) ?? longestMs;
      return exchange(request, { url: baseUrl + request.path, deviceCredential, timeoutMs, fetchImpl });
    };
  }
}
