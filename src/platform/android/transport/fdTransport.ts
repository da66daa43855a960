import { writeSync } from 'node:fs';
import { Socket } from 'node:net';
import { errorCode } from '../../../utils/errors.ts';
import { BridgeClosedError, createLineTransport, type LineTransport } from './lineTransport.ts';

export type FdTransportOptions = { inFd: number; outFd: number; callTimeoutMs?: number };

const FULL_PIPE_PAUSE_MS = 2;

/** The transport over the two pipes of the app. It closes when either of them does. */
export function createFdTransport({ inFd, outFd, callTimeoutMs }: FdTransportOptions): LineTransport {
  if (![inFd, outFd].every((fd) => Number.isInteger(fd) && fd >= 0)) {
    throw new TypeError('createFdTransport needs the two bridge pipe descriptors');
  }
  const transport = createLineTransport({ callTimeoutMs, writeLine });
  // A file stream would sit in a blocking read, and keep the process from ever ending.
  const input = new Socket({ fd: inFd, readable: true, writable: false }).setEncoding('utf8');
  input.on('data', transport.receive).on('end', transport.close).on('error', transport.close);
  transport.onClose(() => input.destroy());
  return transport;

  function writeLine(line: string): void {
    try {
      writeWhole(outFd, Buffer.from(line));
    } catch {
      // Half a line may be out: nothing after it could be read.
      transport.close();
      throw new BridgeClosedError();
    }
  }
}

function writeWhole(fd: number, bytes: Buffer): void {
  for (let written = 0; written < bytes.length; ) {
    try {
      written += writeSync(fd, bytes, written);
    } catch (error) {
      if (errorCode(error) !== 'EAGAIN') throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, FULL_PIPE_PAUSE_MS);
    }
  }
}
