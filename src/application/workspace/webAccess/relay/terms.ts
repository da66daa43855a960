import { NEW_ATTACK_EVENT } from '../../../../core/newAttackEvents.ts';
import type { RelayPolicy } from '../../../../modules/controlPlane/answers/webRelay.ts';
import { WEB_RELAY_MAX_BODY_BYTES } from '../../../../modules/controlPlane/requests.ts';
import type { NotifyWebAction } from '../headsUp.ts';

export type RelayPhase = 'stopped' | 'idle' | 'polling' | 'backoff';

/** The only failures that the control plane passes on to a browser. */
export type WireResultCode =
  | 'web-relay-handler-failed'
  | 'web-relay-unserializable'
  | 'web-relay-response-too-large'
  | 'web-relay-channel-refused'
  | 'web-relay-timeout'
  | 'web-relay-args-refused'
  | 'web-relay-control-disabled'
  | 'web-relay-confirmation-required'
  | 'web-relay-outcome-pending'
  | 'web-relay-idempotency-mismatch'
  | 'web-relay-busy'
  | 'web-relay-permission-denied';

/** A value is plain JSON data. */
export type RelayAnswer = { ok: true; value: unknown } | { ok: false; code: WireResultCode };
export type RelayResult = RelayAnswer & { id: string };
export type RelayEvent = { kind: string; payload: unknown };

/** Whom the control plane has stamped on a request; no policy when none as new as that stamp could be had. */
export type RelayCaller = { actor?: unknown; policy?: RelayPolicy | null };
type ReadRequest = RelayCaller & { channel: unknown; args: unknown };
export type WriteRequest = ReadRequest & {
  write: unknown;
  controlEnabled: boolean;
  /** Only for a member. */
  notifyMemberAction?: NotifyWebAction;
};

export type RelayDispatcher = {
  dispatch(request: ReadRequest): Promise<RelayAnswer>;
  dispatchWrite(request: WriteRequest): Promise<RelayAnswer>;
};

export type EventSource = { kind: string; subscribe(listener: (payload: unknown) => void): () => void };

/** Why the panel is not served. One that will last is tried again after a fixed time, any other ever more seldom. */
export type RelayRefusal = { code: string; recheckMs: number | null };

export const WEB_RELAY_CLIENT_TIMING = {
  idleRecheckMs: 60_000,
  localGateRecheckMs: 5_000,
  policyMaxAgeMs: 60_000,
  backoffMs: [1_000, 2_000, 5_000, 10_000, 30_000],
  quickPollFloorMs: 1_000,
  unsubscribeAfterNoViewersMs: 30_000,
  eventBatchMs: 250,
} as const;

export const WEB_RELAY_CLIENT_LIMITS = {
  eventBatchEntries: 50,
  maxRequestsPerReply: 64,
  maxResultsPerDeliver: 64,
  maxEventsPerDeliver: 500,
  maxOutboxEvents: 500,
  maxEventPayloadBytes: 262_144,
  maxDeliverBodyBytes: WEB_RELAY_MAX_BODY_BYTES,
} as const;

export const WEB_RELAY_CLIENT_CODE = {
  ROLE_UNKNOWN: 'web-relay-role-unknown',
  NOT_EXECUTOR: 'web-relay-not-executor',
  VIEW_OFF: 'web-relay-view-off',
  NO_SESSIONS: 'web-relay-no-sessions',
  SUPERSEDED: 'web-relay-superseded',
  TRANSPORT_FAILED: 'web-relay-transport-failed',
  STOPPED: 'web-relay-stopped',
} as const;

export const RELAY_EVENT_KIND = {
  LOG: 'bot:log',
  ACTIVITY: 'activity:changed',
  NEW_ATTACK: NEW_ATTACK_EVENT,
  WORKSPACE: 'workspace:state-changed',
} as const;

export const refuseRequest = (code: WireResultCode): RelayAnswer => ({ ok: false, code });
