/*
 * Carries requests, commands, events and logs over a pair of line-based pipes. Outgoing messages
 * go through `send`, which cleans log texts and writes one JSON line; incoming chunks go through
 * the line reader to `dispatch`, which sorts them by `type`. Requests wait in a map under their id
 * until an answer, the time-out or the close removes them. Closing is final, and the `isClosed`
 * flag guards both directions.
 */
import { CodedError, safeErrorMessage } from '../../../utils/errors.ts';
import { inTime } from '../../../utils/inTime.ts';
import { letGo } from '../../../utils/letGo.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { quietly } from '../../../utils/quietly.ts';
import { asFilledText, asText, type JsonRecord } from '../../../utils/readers.ts';
import { createLineReader, MAX_LINE_LENGTH } from './lineReader.ts';
import { sanitizeAndroidLogText } from './logSanitizer.ts';

/** The one way to the app's native side: JSON objects, one a line. */
export type LineTransport = {
  /** Takes text as it comes off the pipe. */
  receive(chunk: string): void;
  /** Answers the whole `res` message; fails on a failure answer, a time-out, a failed write or a close. */
  request(cmd: string, payload?: JsonRecord, timeoutMs?: number): Promise<JsonRecord>;
  /** Writes at once; throws `BridgeClosedError` once closed. */
  send(message: OutgoingMessage): void;
  /** Never throws. */
  log(text: unknown): void;
  /** One handler a name; handlers may overlap. */
  onCommand(name: string, handler: CommandHandler): void;
  /**
   * Listeners also get a made-up `close` event when the transport itself closes.
   */
  onEvent(listener: (event: JsonRecord) => void): () => void;
  /** Hears once that the native side is gone for good, at once if it already is. A `close` event may be the page's. */
  onClose(listener: () => void): () => void;
  close(): void;
  isClosed(): boolean;
  pendingCount(): number;
};

type OutgoingMessage = Readonly<JsonRecord> & { type: string };
/**
 * The command is not answered from here; a handler that owes an answer must send it itself.
 */
type CommandHandler = (command: JsonRecord) => unknown;
export type LineTransportOptions = {
  writeLine(line: string): void;
  callTimeoutMs?: number;
  sanitizeLogText?: (text: string) => string;
};

/**
 * `cmd` is kept to name the request when a failure answer brings no text.
 */
type Waiting = { cmd: string; resolve(answer: JsonRecord): void; reject(error: unknown): void };

const DEFAULT_CALL_TIMEOUT_MS = 20_000;

export class BridgeClosedError extends Error {
  override name = 'BridgeClosedError';

  constructor() {
    super('the Android page bridge is closed');
  }
}

export function createLineTransport({
  writeLine,
  callTimeoutMs = DEFAULT_CALL_TIMEOUT_MS,
  sanitizeLogText = sanitizeAndroidLogText,
}: LineTransportOptions): LineTransport {
  const waiting = new Map<unknown, Waiting>();
  const handlers = new Map<unknown, CommandHandler>();
  const eventListeners = createListeners<[JsonRecord]>();
  const closeListeners = createListeners<[]>();
  let nextId = 1;
  let isClosed = false;

  // After the close `send` throws; `quietly` is what keeps that from the caller.
  const log = quietly((text: unknown) => send({ type: 'log', text: String(text) }));

  return {
    receive: createLineReader({
      onMessage: dispatch,
      onOversized: () => log(`a line of more than ${MAX_LINE_LENGTH} characters was refused`),
    }),
    send,
    log,
    async request(cmd, payload = {}, timeoutMs = callTimeoutMs) {
      if (isClosed) throw new BridgeClosedError();
      const id = nextId++;
      const answer = new Promise<JsonRecord>((resolve, reject) => {
        // Registered before the write, so even an answer that arrives during `send` finds its
        // request. If `send` throws, the promise rejects and the `finally` below removes the
        // entry.
        waiting.set(id, { cmd, resolve, reject });
        // The payload is spread first, so an `id` or `type` of its own can't replace the real
        // ones.
        send({ ...payload, type: 'req', id, cmd });
      });
      const unanswered = () => new Error(`${cmd} #${id}: no answer from the Android host within ${timeoutMs} ms`);
      // After a time-out the entry is gone, and a late answer finds nobody.
      return inTime(answer, timeoutMs, unanswered).finally(() => waiting.delete(id));
    },
    onCommand: (name, handler) => void handlers.set(name, handler),
    onEvent: eventListeners.add,
    onClose(listener) {
      // A late listener is called here and won't hear it twice, because `close` notifies only
      // once.
      if (isClosed) listener();
      return closeListeners.add(listener);
    },
    close() {
      if (isClosed) return;
      // Set before anyone is told: a listener that calls `close` again returns at once, and one
      // that calls `send` gets BridgeClosedError.
      isClosed = true;
      for (const { reject } of waiting.values()) reject(new BridgeClosedError());
      waiting.clear();
      eventListeners.notify({ type: 'event', name: 'close' });
      closeListeners.notify();
    },
    isClosed: () => isClosed,
    pendingCount: () => waiting.size,
  };

  function send(message: OutgoingMessage): void {
    if (isClosed) throw new BridgeClosedError();
    writeLine(`${JSON.stringify(sanitized(message))}\n`);
  }

  /** The native side copies these two kinds into its own logs. */
  function sanitized(message: OutgoingMessage): OutgoingMessage {
    // Items that aren't strings pass unchanged, such as a 7 among the lines of a report.
    const clean = (text: unknown) => (typeof text === 'string' ? sanitizeLogText(text) : text);
    if (message.type === 'log') return { ...message, text: clean(message.text) };
    if (message.type !== 'report' || !Array.isArray(message.lines)) return message;
    return { ...message, lines: message.lines.map(clean) };
  }

  function dispatch(message: JsonRecord): void {
    // One chunk can hold several lines; those after a line that led to the close are dropped.
    if (isClosed) return;
    if (message.type === 'command') start(message);
    else if (message.type === 'event') eventListeners.notify(message);
    else if (message.type === 'res') settle(message);
  }

  function start(command: JsonRecord): void {
    const handler = handlers.get(command.name);
    if (!handler) return;
    // The handler starts in a microtask, after the dispatch, and its synchronous throw becomes a
    // rejection that is logged below.
    const handled = Promise.resolve().then(() => handler(command));
    letGo(handled, (error) => log(`command ${command.name} failed: ${safeErrorMessage(error)}`));
  }

  function settle(answer: JsonRecord): void {
    const request = waiting.get(answer.id);
    waiting.delete(answer.id);
    // Only an exact `false` is a failure; an answer without `ok` resolves. An unknown id does
    // nothing.
    if (answer.ok === false) request?.reject(failureOf(request.cmd, answer));
    else request?.resolve(answer);
  }
}

function failureOf(cmd: string, answer: JsonRecord): Error {
  const message = asFilledText(answer.error) ?? `${cmd} failed on the Java side`;
  const code = asText(answer.code);
  // The code travels on the error only if the answer brought one, so callers can tell failures
  // apart without reading the message.
  return code ? new CodedError(code, message) : new Error(message);
}
