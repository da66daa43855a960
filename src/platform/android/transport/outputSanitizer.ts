/*
 * Replaces `write` on the given streams so that text is sanitised before the original `write` gets
 * it, and returns a function that puts the originals back. A symbol on the stream marks it as
 * wrapped.
 */
import { sanitizeAndroidLogText } from './logSanitizer.ts';

type OutputStream = Pick<NodeJS.WritableStream, 'write'>;
export type OutputSanitizerOptions = { streams?: readonly OutputStream[]; sanitize?: (text: string) => string };

const WRAPPED = Symbol('sanitized output');

/** The app copies all that the process prints into the system's log. Answers the way to undo this. */
export function installAndroidOutputSanitizer({
  streams = [process.stdout, process.stderr],
  sanitize = sanitizeAndroidLogText,
}: OutputSanitizerOptions = {}): () => void {
  // Streams already wrapped are skipped; a second install would otherwise sanitise twice, and its
  // undo does nothing to them.
  const undos = streams.filter((stream) => !(WRAPPED in stream)).map((stream) => wrap(stream, sanitize));
  return () => {
    // `splice(0)` empties the list, so a second call can't undo a later install.
    for (const undo of undos.splice(0)) undo();
  };
}

function wrap(stream: OutputStream, sanitize: (text: string) => string): () => void {
  const { write } = stream;
  stream.write = (chunk: string | Uint8Array, ...rest: unknown[]) => {
    // Bytes are decoded first, so `write(bytes, 'latin1', done)` goes on as `write(text, done)`.
    const whenWritten = rest.filter((argument) => typeof argument === 'function');
    return Reflect.apply(write, stream, [sanitize(textOf(chunk, rest[0])), ...whenWritten]);
  };
  Reflect.set(stream, WRAPPED, true);
  return () => {
    stream.write = write;
    Reflect.deleteProperty(stream, WRAPPED);
  };
}

function textOf(chunk: string | Uint8Array, encoding: unknown): string {
  if (typeof chunk === 'string') return chunk;
  return Buffer.from(chunk).toString(typeof encoding === 'string' && Buffer.isEncoding(encoding) ? encoding : 'utf8');
}
