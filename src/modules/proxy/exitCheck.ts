import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { connect, isIP, type Socket } from 'node:net';
import { json } from 'node:stream/consumers';
import { connect as connectTls, type TLSSocket } from 'node:tls';
import { errorCode } from '../../utils/errors.ts';
import { asFilledText, asRecord, type Reader } from '../../utils/readers.ts';
import type { ProxyAccess } from './proxySettings.ts';
import { openTunnel } from './proxyTunnel.ts';

/** How the world sees whoever comes through a proxy. */
export type ExitAddress = { ip: string; country: string | null; city: string | null; org: string | null };

export type ExitCheckCode =
  | 'proxy-unreachable'
  | 'proxy-auth-failed'
  | 'proxy-timeout'
  | 'proxy-tunnel-refused'
  | 'proxy-tls-failed'
  | 'proxy-bad-response';

export type ExitCheckResult =
  | { ok: true; exit: ExitAddress }
  /** With the tunnel established, the proxy works and only its exit address stays unknown. */
  | { ok: false; code: ExitCheckCode; tunnelEstablished: boolean };

/** Asks an IP look-up service through a proxy; throws only when aborted. */
export type CheckExit = (proxy: ProxyAccess, signal?: AbortSignal) => Promise<ExitCheckResult>;

export type ExitCheckOptions = {
  /** The address of the look-up service, which answers JSON with `ip`, `country`, `city` and `org`. */
  lookupUrl: () => string;
  timeoutMs?: number;
  /** A certificate to trust instead of the public authorities. */
  trustedCertificate?: string;
};

const LONGEST_DETAIL = 200;

export function createExitCheck({ lookupUrl, timeoutMs = 10_000, trustedCertificate }: ExitCheckOptions): CheckExit {
  return async (access, signal) => {
    const timeout = AbortSignal.timeout(timeoutMs);
    const lookup = new URL(lookupUrl());
    const proxy = connect({
      host: access.host,
      port: access.port,
      signal: signal ? AbortSignal.any([signal, timeout]) : timeout,
    });
    proxy.on('error', () => {});
    let failure: ExitCheckCode = 'proxy-unreachable';
    let tunnelEstablished = false;

    try {
      await once(proxy, 'connect');
      failure = 'proxy-tunnel-refused';
      await openTunnel[access.type](proxy, { host: lookup.hostname, port: Number(lookup.port || 443) }, access);
      tunnelEstablished = true;
      failure = 'proxy-tls-failed';
      const secured = await secure(proxy, lookup.hostname);
      failure = 'proxy-bad-response';
      const exit = asExitAddress(await ask(secured, lookup));
      return exit ? { ok: true, exit } : { ok: false, code: failure, tunnelEstablished };
    } catch (error) {
      signal?.throwIfAborted();
      if (timeout.aborted) failure = 'proxy-timeout';
      else if (errorCode(error) === 'proxy-auth-failed') failure = 'proxy-auth-failed';
      return { ok: false, code: failure, tunnelEstablished };
    } finally {
      proxy.destroy();
    }
  };

  async function secure(socket: Socket, servername: string): Promise<TLSSocket> {
    const secured = connectTls({ socket, servername, ...(trustedCertificate && { ca: trustedCertificate }) });
    secured.on('error', () => {});
    await once(secured, 'secureConnect');
    return secured;
  }
}

async function ask(socket: Socket, { host, pathname, search }: URL): Promise<unknown> {
  const headers = { Host: host, Accept: 'application/json' };
  const answer = await new Promise<IncomingMessage>((resolve, reject) => {
    request({ path: pathname + search, headers, createConnection: () => socket })
      .once('response', resolve)
      .once('error', reject)
      .end();
  });
  return answer.statusCode === 200 ? json(answer) : null;
}

const asDetail: Reader<string> = (raw) => asFilledText(raw)?.slice(0, LONGEST_DETAIL) ?? null;

const asExitAddress: Reader<ExitAddress> = (raw) => {
  const answer = asRecord(raw);
  const ip = asFilledText(answer?.ip);
  if (!answer || !ip || !isIP(ip)) return null;
  return { ip, country: asDetail(answer.country), city: asDetail(answer.city), org: asDetail(answer.org) };
};
