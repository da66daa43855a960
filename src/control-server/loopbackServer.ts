import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerOptions } from 'node:http';
import { errorCode, safeErrorMessage } from '../utils/errors.ts';
import { letGo } from '../utils/letGo.ts';
import { type Answer, sendAnswer, setSecurityHeaders } from './answer.ts';
import { Refusal } from './refusal.ts';
import { refuseStranger, resolvePathname } from './requestTarget.ts';

export type LoopbackServerState =
  { running: true; host: string; port: number } | { running: false; host: null; port: null };

type ServerTimeouts = Pick<
  ServerOptions,
  'headersTimeout' | 'requestTimeout' | 'keepAliveTimeout' | 'connectionsCheckingInterval'
>;

export type ListenOptions = ServerTimeouts & { host?: string; port?: number };

/** An HTTP server that only this machine reaches, and of its web pages only its own. */
export type LoopbackServer = {
  /** Answers once it listens; one that listens already goes on as it is. */
  start(options: ListenOptions & { port: number; serve: Serve }): Promise<LoopbackServerState>;
  /** Cuts every connection and answers when nobody listens any more. */
  stop(): Promise<void>;
  getState(): LoopbackServerState;
};

/**
 * Answers one request by its decoded path, which is empty when it can't be told. A refusal may be thrown; when anything
 * else is, the client has gone.
 */
type Serve = (request: IncomingMessage, path: string) => Promise<Answer>;

export type LoopbackServerTraits = {
  name: string;
  /** The operation that starts it, as its errors name it. */
  starter: string;
  contentSecurityPolicy: string;
  describeRefusal: (refusal: Refusal) => Answer;
  /** Hears of failures of a server that listens; it goes on. */
  onError: (error: Error) => void;
};

const LOOPBACK_HOST = '127.0.0.1';

const HTTP_SERVER_OPTIONS = {
  headersTimeout: 10_000,
  requestTimeout: 30_000,
  keepAliveTimeout: 5_000,
  connectionsCheckingInterval: 1_000,
} as const satisfies ServerTimeouts;

export function createLoopbackServer(traits: LoopbackServerTraits): LoopbackServer {
  let current: { server: Server; listening: Promise<unknown> } | null = null;

  return {
    async start({ host = LOOPBACK_HOST, port, serve, ...timeouts }) {
      if (host !== LOOPBACK_HOST) throw new Error(`${traits.starter} must bind to ${LOOPBACK_HOST} only.`);
      current ??= listen(port, serve, timeouts);
      try {
        await current.listening;
      } catch (error) {
        current = null;
        const cause = errorCode(error) ?? safeErrorMessage(error);
        throw new Error(`${traits.name} failed to start on ${addressOf({ host, port })} (${cause}).`);
      }
      return getState();
    },
    async stop() {
      const stopped = current;
      current = null;
      await Promise.allSettled([stopped?.listening]);
      if (!stopped?.server.listening) return;
      const closed = once(stopped.server.close(), 'close');
      stopped.server.closeAllConnections();
      await closed;
    },
    getState,
  };

  function listen(port: number, serve: Serve, timeouts: ServerTimeouts) {
    // The host is checked with every request, and a missing one is answered like a wrong one.
    const options = { ...HTTP_SERVER_OPTIONS, ...timeouts, requireHostHeader: false };
    const server = createServer(options, (request, response) => {
      setSecurityHeaders(response, traits.contentSecurityPolicy);
      letGo(
        answerTo(request, serve).then((answer) => sendAnswer(request, response, answer)),
        () => request.destroy(),
      );
    });
    const listening = once(server.listen(port, LOOPBACK_HOST), 'listening').then(() =>
      server.on('error', traits.onError),
    );
    return { server, listening };
  }

  async function answerTo(request: IncomingMessage, serve: Serve): Promise<Answer> {
    try {
      refuseStranger(request);
      return await serve(request, resolvePathname(request.url) ?? '');
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      const answer = traits.describeRefusal(error);
      return { ...answer, headers: { ...answer.headers, ...error.headers } };
    }
  }

  function getState(): LoopbackServerState {
    const address = current?.server.address();
    if (!address || typeof address === 'string') return { running: false, host: null, port: null };
    return { running: true, host: address.address, port: address.port };
  }
}

export function addressOf({ host, port }: { host: string | null; port: number | null }): string {
  return `http://${host}:${port}`;
}
