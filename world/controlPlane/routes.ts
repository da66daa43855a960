import type { IncomingHttpHeaders } from 'node:http';
import type { Device } from './model.ts';

export type Body = Record<string, unknown>;

/** A request, as a method sees it. */
export type Call = {
  body: Body;
  /** What stood for `:name` in the route. */
  params: Readonly<Record<string, string | undefined>>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** Keeps the caller waiting so long by the plane's clock, or until the promise settles. False when he has hung up. */
  hold(ms: number, wake?: Promise<unknown>): Promise<boolean>;
};

export type DeviceCall = Call & { device: Device };

/** A body is answered with status 200 and `ok`. */
export type Answer = Body | Reply | Promise<Body | Reply>;

/** `route` is a verb and a path below /api/v1: `POST /workspace/members/:memberId/revoke`. */
export type Method =
  | { route: string; access: 'member' | 'owner'; answer(call: DeviceCall): Answer }
  | { route: string; access: 'anyone'; answer(call: Call): Answer };

/** By the names under which the ledger and the faults know them. */
export type Methods = Readonly<Record<string, Method>>;

/** An answer to the byte. A method may throw it. */
export class Reply {
  readonly status: number;
  readonly content: string | Buffer;
  readonly headers: Readonly<Record<string, string>>;
  readonly reason: string | null;

  constructor(status: number, content: string | Buffer, headers = {}, reason: string | null = null) {
    this.status = status;
    this.content = content;
    this.headers = { 'content-type': 'application/json', ...headers };
    this.reason = reason;
  }
}

export const forMembers = (route: string, answer: (call: DeviceCall) => Answer): Method => ({
  route,
  access: 'member',
  answer,
});

export const forOwner = (route: string, answer: (call: DeviceCall) => Answer): Method => ({
  route,
  access: 'owner',
  answer,
});

/** Without a device's credential: for a browser. */
export const forAnyone = (route: string, answer: (call: Call) => Answer): Method => ({
  route,
  access: 'anyone',
  answer,
});

export function refuse(status: number, reason: string, details?: Body): never {
  throw new Reply(status, JSON.stringify({ ok: false, reason, details }), {}, reason);
}

export function refuseField(field: string): never {
  refuse(400, 'validation-failed', { field });
}

export function readFlag(body: Body, field: string): boolean {
  const value = body[field];
  return typeof value === 'boolean' ? value : refuseField(field);
}

export function isBody(raw: unknown): raw is Body {
  return typeof raw === 'object' && raw !== null && !Array.isArray(raw);
}
