import type { IncomingMessage } from 'node:http';
import { createLogger } from '../logging/logger.ts';
import { type Answer, jsonAnswer } from './answer.ts';
import {
  LIFECYCLE_CONTROL_ACTION,
  type LifecycleControlAction,
  type LifecycleControlErrorCode,
  type LifecycleControlService,
} from './lifecycleControlService.ts';
import { isStrongLifecycleControlToken, verifyLifecycleControlToken } from './lifecycleControlToken.ts';
import { createLoopbackServer, type ListenOptions, type LoopbackServerState } from './loopbackServer.ts';
import { createFixedWindowRateLimiter, type RateLimiter } from './rateLimiter.ts';
import { Refusal } from './refusal.ts';
import { isJsonRequest, MAX_COMMAND_BODY_BYTES, parseJsonBody, readBodyWithLimit } from './requestBody.ts';

/** Lets another program of the same owner start and stop the bot, with nothing more. */
export type LifecycleControlServer = {
  startLifecycleControlServer(options: LifecycleControlServerOptions): Promise<LoopbackServerState>;
  stopLifecycleControlServer(): Promise<void>;
  getLifecycleControlServerState(): LoopbackServerState;
};

type LifecycleControlServerOptions = ListenOptions & {
  /** Shown with every request. */
  token: string;
  service: LifecycleControlService;
  rateLimit?: { windowMs?: number; maxRequests?: number };
  now?: () => number;
};

type Access = { token: string; service: LifecycleControlService; changes: RateLimiter };

const DEFAULT_LIFECYCLE_CONTROL_PORT = 3_782;

const ROUTE_ACTIONS: readonly { method: string; path: string; action: LifecycleControlAction }[] = [
  { method: 'GET', path: '/api/v1/status', action: LIFECYCLE_CONTROL_ACTION.STATUS_READ },
  { method: 'POST', path: '/api/v1/lifecycle/start', action: LIFECYCLE_CONTROL_ACTION.LIFECYCLE_START },
  { method: 'POST', path: '/api/v1/lifecycle/stop', action: LIFECYCLE_CONTROL_ACTION.LIFECYCLE_STOP },
  { method: 'POST', path: '/api/v1/inspection/enable', action: LIFECYCLE_CONTROL_ACTION.INSPECTION_ENABLE },
  { method: 'POST', path: '/api/v1/inspection/disable', action: LIFECYCLE_CONTROL_ACTION.INSPECTION_DISABLE },
];

const STATUS_BY_CODE: Readonly<Record<LifecycleControlErrorCode, number>> = {
  'unknown-action': 400,
  'invalid-params': 400,
  'lifecycle-busy': 409,
  'already-running': 409,
  'transition-in-progress': 409,
  'invalid-lifecycle-state': 409,
  'inspection-mode-active': 409,
  'start-failed': 500,
  'stop-failed': 500,
  'status-unavailable': 500,
};

const RATE_LIMIT = { windowMs: 60_000, maxRequests: 20 };
const BEARER = /^Bearer ([A-Za-z0-9._-]+)$/;
const CONTENT_SECURITY_POLICY = "default-src 'none'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";

const log = createLogger('REMOTE CONTROL', '🌐');

export function createLifecycleControlServer(): LifecycleControlServer {
  const server = createLoopbackServer({
    name: 'Lifecycle control server',
    starter: 'startLifecycleControlServer',
    contentSecurityPolicy: CONTENT_SECURITY_POLICY,
    describeRefusal: ({ status, code, message }) => errorAnswer(status, { code, message }),
    onError: () => log.error('Unexpected server error.'),
  });

  return {
    async startLifecycleControlServer({ token, service, rateLimit, now, port, ...options }) {
      if (!isStrongLifecycleControlToken(token)) {
        throw new Error('startLifecycleControlServer requires a strong 64-character hex bearer token.');
      }
      const changes = createFixedWindowRateLimiter({ ...RATE_LIMIT, ...rateLimit, now });
      return server.start({
        ...options,
        port: port ?? DEFAULT_LIFECYCLE_CONTROL_PORT,
        serve: (request, path) => serve(request, path, { token, service, changes }),
      });
    },
    stopLifecycleControlServer: server.stop,
    getLifecycleControlServerState: server.getState,
  };
}

async function serve(request: IncomingMessage, path: string, { token, service, changes }: Access): Promise<Answer> {
  const action = findAction(request.method, path);
  requireToken(request, token);
  if (request.method !== 'POST') return execute(service, action);
  takeChange(changes);
  return execute(service, action, await readParams(request));
}

function findAction(method: string | undefined, path: string): LifecycleControlAction {
  const routes = ROUTE_ACTIONS.filter((route) => route.path === path);
  if (routes.length === 0) throw new Refusal(404, 'not-found', 'Unknown route.');
  const route = routes.find((candidate) => candidate.method === method);
  if (!route) throw new Refusal(405, 'method-not-allowed', 'Unsupported method for this route.');
  return route.action;
}

function requireToken({ headers }: IncomingMessage, token: string): void {
  const presented = BEARER.exec(headers.authorization?.trim() ?? '')?.[1];
  if (presented !== undefined && verifyLifecycleControlToken(token, presented)) return;
  throw new Refusal(401, 'unauthorized', 'A valid bearer token is required.', { 'WWW-Authenticate': 'Bearer' });
}

function takeChange(changes: RateLimiter): void {
  const turn = changes.take();
  if (turn.allowed) return;
  throw new Refusal(429, 'rate-limited', 'Too many state-changing requests.', {
    'Retry-After': String(Math.ceil(turn.retryAfterMs / 1_000)),
  });
}

/** The service judges what they hold. */
async function readParams(request: IncomingMessage): Promise<unknown> {
  const text = await readBodyWithLimit(request, MAX_COMMAND_BODY_BYTES);
  if (text.trim() === '') return undefined;
  if (!isJsonRequest(request)) {
    throw new Refusal(415, 'invalid-content-type', 'Request bodies must be application/json.');
  }
  return parseJsonBody(text);
}

async function execute(
  service: LifecycleControlService,
  action: LifecycleControlAction,
  params?: unknown,
): Promise<Answer> {
  try {
    const result = await service.execute(action, params);
    return result.ok ? jsonAnswer(200, result) : errorAnswer(STATUS_BY_CODE[result.error.code], result.error);
  } catch {
    log.error(`action "${action}" threw unexpectedly.`);
    throw new Refusal(500, 'action-failed', 'The action failed unexpectedly.');
  }
}

function errorAnswer(status: number, error: { code: string; message: string }): Answer {
  return jsonAnswer(status, { ok: false, error });
}
