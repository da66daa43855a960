import { readFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { createLogger } from '../logging/logger.ts';
import { safeErrorMessage } from '../utils/errors.ts';
import { isRecord, type JsonRecord } from '../utils/readers.ts';
import { type Answer, jsonAnswer } from './answer.ts';
import {
  COMMAND_ROUTES,
  CONFLICT_REASONS,
  type ControlServerCommand,
  PAGE_ROUTES,
  STATUS_PATH,
  VILLAGE_SETTINGS_PATH,
} from './controlRoutes.ts';
import { addressOf, createLoopbackServer, type ListenOptions, type LoopbackServerState } from './loopbackServer.ts';
import { Refusal } from './refusal.ts';
import { isJsonRequest, MAX_COMMAND_BODY_BYTES, parseJsonBody, readBodyWithLimit } from './requestBody.ts';

/** Lets a page or a tool on this machine look at a bot that runs without a window, and switch its modules. */
export type ControlServer = {
  startControlServer(options: ControlServerOptions): Promise<LoopbackServerState>;
  stopControlServer(): Promise<void>;
  getControlServerState(): LoopbackServerState;
};

type ControlServerOptions = ListenOptions & {
  getStatusSnapshot: () => object;
  executeCommand: (command: ControlServerCommand) => Promise<CommandAnswer>;
  updateVillageSettingsCommand: (villageId: string, patch: JsonRecord) => CommandAnswer | Promise<CommandAnswer>;
};

/** Answered whole when the command succeeded. */
type CommandAnswer = { success: true } | { success: false; reason: string; message?: string | null };

const DEFAULT_CONTROL_PORT = 3_781;

/** No page of another origin can send it without asking first, and nobody answers that question. */
const CONTROL_HEADER = 'x-korvel-control';

const CONTENT_SECURITY_POLICY =
  "default-src 'none'; script-src 'self'; style-src 'self'; connect-src 'self'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'";

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
};

const VILLAGE_REFUSAL_STATUS: Readonly<Record<string, number>> = { 'bot-not-ready': 409, 'unknown-village': 404 };

const commands = new Map<string, ControlServerCommand>(Object.entries(COMMAND_ROUTES));
const pageFiles = new Map<string, string>(Object.entries(PAGE_ROUTES));

const log = createLogger('CONTROL UI', '🌐');

export function createControlServer(): ControlServer {
  const server = createLoopbackServer({
    name: 'Control server',
    starter: 'startControlServer',
    contentSecurityPolicy: CONTENT_SECURITY_POLICY,
    describeRefusal: ({ status, code }) => jsonAnswer(status, { error: code }),
    onError: (error) => log.error(`Unexpected server error: ${safeErrorMessage(error)}`),
  });

  return {
    async startControlServer({ port = DEFAULT_CONTROL_PORT, ...options }) {
      const running = server.getState();
      if (running.running) log.info(`Already running at ${addressOf(running)}`);
      try {
        return await server.start({ ...options, port, serve: (request, path) => serve(request, path, options) });
      } catch (error) {
        log.error(`${safeErrorMessage(error)}`);
        throw error;
      }
    },
    stopControlServer: server.stop,
    getControlServerState: server.getState,
  };
}

async function serve(request: IncomingMessage, path: string, options: ControlServerOptions): Promise<Answer> {
  const villageId = VILLAGE_SETTINGS_PATH.exec(path)?.[1];
  const command = commands.get(path);
  const pageFile = pageFiles.get(path);

  if (villageId !== undefined) {
    requireMethod(request, 'POST');
    if (!/^\d+$/.test(villageId)) throw new Refusal(400, 'invalid-village-id', 'A village id is a number.');
    return updateVillage(request, villageId, options);
  }
  if (command) {
    requireMethod(request, 'POST');
    return runCommand(request, command, options);
  }
  if (path !== STATUS_PATH && !pageFile) throw notFound();
  requireMethod(request, 'GET', 'HEAD');
  return pageFile ? readPageFile(pageFile) : readStatus(options);
}

function readStatus({ getStatusSnapshot }: ControlServerOptions): Answer {
  try {
    return jsonAnswer(200, getStatusSnapshot());
  } catch (error) {
    log.error(`status snapshot failed: ${safeErrorMessage(error)}`);
    throw new Refusal(500, 'status-unavailable', 'The status could not be read.');
  }
}

async function readPageFile(name: string): Promise<Answer> {
  const folder = fileURLToPath(new URL('../control-ui', import.meta.url));
  try {
    const body = await readFile(join(folder, name));
    return { status: 200, headers: { 'Content-Type': CONTENT_TYPES[extname(name)] ?? '' }, body };
  } catch {
    throw notFound();
  }
}

async function runCommand(
  request: IncomingMessage,
  command: ControlServerCommand,
  { executeCommand }: ControlServerOptions,
): Promise<Answer> {
  const body = await readCommandBody(request);
  if (!isRecord(body) || Object.keys(body).length > 0) throw unexpectedBody();
  return answerCommand(
    `command "${command}"`,
    () => executeCommand(command),
    ({ reason }) => jsonAnswer(CONFLICT_REASONS.includes(reason) ? 409 : 400, { error: 'command-rejected', reason }),
  );
}

async function updateVillage(
  request: IncomingMessage,
  villageId: string,
  { updateVillageSettingsCommand }: ControlServerOptions,
): Promise<Answer> {
  const patch = await readCommandBody(request);
  if (!isRecord(patch)) throw unexpectedBody();
  return answerCommand(
    'village settings update',
    () => updateVillageSettingsCommand(villageId, patch),
    ({ reason, message = null }) =>
      jsonAnswer(VILLAGE_REFUSAL_STATUS[reason] ?? 400, { error: 'update-rejected', reason, message }),
  );
}

async function answerCommand(
  name: string,
  run: () => CommandAnswer | Promise<CommandAnswer>,
  refuse: (refusal: CommandAnswer & { success: false }) => Answer,
): Promise<Answer> {
  try {
    const answer = await run();
    return answer.success ? jsonAnswer(200, answer) : refuse(answer);
  } catch (error) {
    log.error(`${name} threw: ${safeErrorMessage(error)}`);
    throw new Refusal(500, 'command-failed', 'The command failed.');
  }
}

/** A command without a body is as good as one with an empty record. */
async function readCommandBody(request: IncomingMessage): Promise<unknown> {
  if (request.headers[CONTROL_HEADER] !== '1') {
    throw new Refusal(403, 'missing-control-header', `Commands carry the header ${CONTROL_HEADER}.`);
  }
  if (!isJsonRequest(request)) throw new Refusal(400, 'invalid-content-type', 'Commands are sent as JSON.');
  const text = await readBodyWithLimit(request, MAX_COMMAND_BODY_BYTES);
  return text.trim() === '' ? {} : parseJsonBody(text);
}

function requireMethod({ method = '' }: IncomingMessage, ...allowed: string[]): void {
  if (!allowed.includes(method)) throw new Refusal(405, 'method-not-allowed', 'This path is not for that method.');
}

function notFound(): Refusal {
  return new Refusal(404, 'not-found', 'There is nothing at this path.');
}

function unexpectedBody(): Refusal {
  return new Refusal(400, 'unexpected-body', 'The body holds what this path does not take.');
}
