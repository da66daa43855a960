/*
 * Runs the methods behind a local HTTP server, with faults injected on request and a ledger line
 * for each request whose body could be parsed. A request is matched to a method and a device,
 * entered in the ledger, and then either spoiled by a fault or decided. Refusals are thrown as
 * Reply objects and become ordinary answers in one place. Methods can keep a caller waiting
 * through `hold`, which runs on the plane's clock.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text as readText } from 'node:stream/consumers';
import type { Core } from './core.ts';
import { type Fault, type Faults, LEASE_FAULTS } from './faults.ts';
import type { Device } from './model.ts';
import { type Body, type Call, isBody, type Method, type Methods, Reply, refuse, refuseField } from './routes.ts';

export type LedgerLine = {
  /** When it arrived, in true time. */
  at: number;
  /** The method's name; the path, where there is no such method. */
  method: string;
  /** Whose credential came with it. */
  device: Device | undefined;
  body: Body;
  /** Null until it is decided, and when it never was. */
  status: number | null;
  reason: string | null;
  fault: Fault['kind'] | null;
};

const PREFIX = '/api/v1';
/** Longer than a device waits. */
const SLOW_MS = 60_000;

/** The frame around the methods: who asks, what goes wrong on the way, and the ledger of it all. */
export async function startServer({ workspace, clock, signer }: Core, methods: Methods, faults: Faults) {
  const ledger: LedgerLine[] = [];
  // Holds ledger lines, so a request counts once however often it is held.
  const held = new Set<LedgerLine>();
  // Whatever serve throws, such as a parse error for a body that is not JSON, ends in a dropped
  // connection.
  const server = createServer((request, response) => void serve(request, response).catch(() => response.destroy()));
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    ledger,
    countHeldRequests: (device: Device) => [...held].filter((line) => line.device === device).length,
    // Closing alone would wait for requests still being held, so their connections are cut as
    // well.
    close: () => server.close().closeAllConnections(),
  };

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<unknown> {
    const { headers, method: verb, url = '' } = request;
    const { pathname, searchParams: query } = new URL(url, 'http://plane');
    // For an unknown route the path serves as the name, and decide answers 404.
    const { name = pathname, method, params = {} } = findMethod(methods, `${verb} ${pathname}`) ?? {};
    const device = workspace.devices.find(({ credential }) => headers.authorization === `Bearer ${credential}`);
    const body = JSON.parse((await readText(request)) || '{}');
    const fault = faults.take(name, device);
    const line: LedgerLine = {
      at: clock.now(),
      method: name,
      device,
      body,
      status: null,
      reason: null,
      fault: fault?.kind ?? null,
    };
    // Entered before any fault acts, so a request cut off below stays visible with a null status.
    ledger.push(line);

    if (fault?.kind === 'down') return response.destroy();
    if (fault?.kind === 'broken') return response.writeHead(502).end('<h1>Bad Gateway</h1>');
    if (fault?.kind === 'redirect' && method) return response.writeHead(307, { location: '/elsewhere' }).end();
    if (fault?.kind === 'oversize') return flood(response);

    const hold = holdOf(line, response);
    const reply = await decide(method, { body, params, query, headers, hold }, device, fault);
    Object.assign(line, { status: reply.status, reason: reply.reason });
    // The method has already run: its changes stand and the ledger has the status, but the caller
    // learns neither.
    if (fault?.kind === 'lostAnswer') return response.destroy();
    if (fault?.kind === 'slow') await hold(fault.ms ?? SLOW_MS);
    const length = { 'content-length': Buffer.byteLength(reply.content) };
    return response.writeHead(reply.status, { ...length, ...reply.headers }).end(reply.content);
  }

  async function decide(
    method: Method | undefined,
    call: Call,
    device: Device | undefined,
    fault?: Fault,
  ): Promise<Reply> {
    try {
      if (!method) refuse(404, 'not-found');
      // Arrays, null and plain values are refused before the credential is looked at, so such a
      // body gets 400 even from an unknown device.
      if (!isBody(call.body)) refuseField('body');
      const answer = await (method.access === 'anyone'
        ? method.answer(call)
        : method.answer({ ...call, device: admit(device, method.access) }));
      if (answer instanceof Reply) return answer;
      const spoiled = LEASE_FAULTS.find((kind) => kind === fault?.kind);
      // Placed last in the answer, this replaces the method's own lease; when undefined, JSON
      // leaves it out.
      const lease = spoiled ? signer.spoil(answer.lease, spoiled) : answer.lease;
      return new Reply(200, JSON.stringify({ ok: true, ...answer, lease }));
    } catch (error) {
      if (error instanceof Reply) return error;
      // The error's text goes to the ledger only, as the caller is told just `internal-error`.
      return new Reply(500, JSON.stringify({ ok: false, reason: 'internal-error' }), {}, String(error));
    }
  }

  function admit(device: Device | undefined, access: 'member' | 'owner'): Device {
    if (!device) refuse(401, 'unauthorized');
    if (device.member.isRevoked) refuse(403, 'member-revoked');
    if (workspace.isSuspended) refuse(403, 'workspace-suspended');
    if (access === 'owner' && device.member.role !== 'OWNER') refuse(403, 'forbidden');
    // Reached only when every check has passed, so refused requests do not count as a sign of
    // life.
    device.lastSeenAt = clock.now();
    return device;
  }

  function holdOf(line: LedgerLine, response: ServerResponse): Call['hold'] {
    return (ms, wake) =>
      new Promise((resolve) => {
        let isOver = false;
        // The timer, a hang-up and `wake` can each call this; the first one wins and the rest do
        // nothing.
        const end = () => {
          if (isOver) return;
          isOver = true;
          held.delete(line);
          clock.clearTimer(timer);
          resolve(!response.closed);
        };
        const timer = clock.setTimer(end, ms);
        held.add(line);
        response.once('close', end);
        // A rejected promise ends the hold just as a fulfilled one does.
        wake?.then(end, end);
      });
  }
}

function findMethod(methods: Methods, asked: string) {
  for (const [name, method] of Object.entries(methods)) {
    // `POST /workspace/members/:memberId/revoke` becomes `POST
    // /api/v1/workspace/members/(?<memberId>[^/]+)/revoke`. A parameter cannot span a slash, and
    // the first matching method wins.
    const pattern = method.route.replace(' ', ` ${PREFIX}`).replace(/:(\w+)/g, '(?<$1>[^/]+)');
    const match = new RegExp(`^${pattern}$`).exec(asked);
    if (match) return { name, method, params: { ...match.groups } };
  }
  return null;
}

/** Writes for as long as anybody reads. */
function flood(response: ServerResponse): void {
  const blanks = Buffer.alloc(65_536, ' ');
  // Blanks after the closing brace are still valid JSON, so only the size is wrong. Writing again
  // on `drain` keeps pace with the reader.
  const pour = () => response.write(blanks);
  response.on('drain', pour).write('{"ok":true}');
  pour();
}
