/*
 * Speaks HTTP over a plain socket, so that a test can send headers and request lines which an
 * ordinary client would correct or reject. A described request is turned into text and handed on
 * to the function that writes the parts, reads until the connection ends and splits the answer.
 */
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';

export type RawRequest = {
  method?: string;
  path?: string;
  /** Beside the right Host; null leaves one out. */
  headers?: Readonly<Record<string, string | null>>;
  body?: string | Buffer;
};

export type RawAnswer = { status: number; headers: Headers; body: string };

/** Sends exactly what it is given, over a connection of its own. */
export async function sendRaw(port: number, { method = 'GET', path = '/', headers, body = '' }: RawRequest) {
  // Given headers replace defaults only when spelled alike: 'host' would be sent beside 'Host',
  // not instead of it.
  const all = {
    Host: `127.0.0.1:${port}`,
    Connection: 'close',
    'Content-Length': `${Buffer.byteLength(body)}`,
    ...headers,
  };
  const lines = Object.entries(all).flatMap(([name, value]) => (value === null ? [] : `${name}: ${value}\r\n`));
  return sendText(port, `${method} ${path} HTTP/1.1\r\n${lines.join('')}\r\n`, body);
}

export async function sendText(port: number, ...parts: (string | Buffer)[]): Promise<RawAnswer> {
  const socket = connect(port, '127.0.0.1');
  for (const part of parts) socket.write(part);
  // Waits for the server to end the connection, which the default 'Connection: close' asks for.
  const answer = await text(socket);
  // The first blank line ends the head; later ones belong to the body and are put back below.
  const [head = '', ...rest] = answer.split('\r\n\r\n');
  const [first = '', ...lines] = head.split('\r\n');
  const headers = new Headers(
    lines.map((line): [string, string] => [line.slice(0, line.indexOf(':')), line.slice(line.indexOf(':') + 1)]),
  );
  return { status: Number(first.split(' ')[1]), headers, body: rest.join('\r\n\r\n') };
}
