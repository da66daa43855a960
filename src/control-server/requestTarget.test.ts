/*
 * Checks the refusal of strangers by the address they connect from. Requests are built around a
 * socket that was never connected, so addresses of other machines can be tried without a network.
 */
import { IncomingMessage } from 'node:http';
import { Socket } from 'node:net';
import { expect, test } from 'vitest';
import { refuseStranger } from './requestTarget.ts';

function requestFrom(remoteAddress: string): IncomingMessage {
  // Socket offers both properties through getters, so plain assignment would not set them; own
  // properties hide the getters.
  const socket = Object.defineProperties(new Socket(), {
    remoteAddress: { value: remoteAddress },
    localPort: { value: 3782 },
  });
  const request = new IncomingMessage(socket);
  // Matches the local port and comes without an origin, so the remote address alone decides.
  request.headers.host = '127.0.0.1:3782';
  return request;
}

test.each(['127.0.0.1', '::1', '::ffff:127.0.0.1'])('a client at %s is on this machine', (address) => {
  expect(() => refuseStranger(requestFrom(address))).not.toThrow();
});

test('a client on another machine is refused, whatever host it names', () => {
  const refusal = { status: 403, code: 'forbidden-remote-address' };
  expect(() => refuseStranger(requestFrom('192.168.0.7'))).toThrow(expect.objectContaining(refusal));
});
