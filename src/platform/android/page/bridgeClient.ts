import { CodedError, errorCode } from '../../../utils/errors.ts';
import type { Size } from '../../../utils/gamePage.ts';
import { inTime } from '../../../utils/inTime.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { asFiniteNumber, asText, type JsonRecord, recordOf } from '../../../utils/readers.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import type { BridgeFailure, PageSpec } from './bridgeProtocol.ts';
import type { DocumentWatch } from './documentWatch.ts';
import { limitOf, PAGE_ERROR_CODE, pageClosed, timedOut } from './pageErrors.ts';

/** Gives orders to the bridge script in the page. What it answers has the type that the order asks for. */
export type BridgeClient = {
  /** Asks once, whether or not a bridge is there. */
  askNow<T>(spec: PageSpec): Promise<T>;
  /** Gives a new document a moment to connect; an order that its document took with it is never given again. */
  ask<T>(spec: PageSpec): Promise<T>;
  /** Asks again, across documents, until the element is there and the answer will do. */
  askUntil<T>(spec: PageSpec, options?: BridgeWait<T>): Promise<T>;
  /** Lets a held element go; never fails, since a document that is gone holds nothing. */
  release(ref: string): Promise<void>;
  viewport(): Size | null;
  readonly stats: Readonly<PageStats>;
};

type BridgeWait<T> = { timeout?: number; polling?: number; willDo?: (answer: T) => boolean };

/** How many orders were answered, in all and by the world that ran them, and why that is not the page's own. */
export type PageStats = { evals: number; worlds: Record<string, number>; worldNote: string | null };

const CONNECT_LIMIT_MS = 5_000;
const POLL_MS = 50;
/** What the last look of a wait may take beyond its limit. */
const LAST_LOOK_MS = 1_000;
const NO_BRIDGE: readonly unknown[] = ['bridge-unavailable', 'bridge-gone'] satisfies BridgeFailure[];

const asSize = recordOf<Size>({ width: asFiniteNumber, height: asFiniteNumber });

export const isBridgeMissing = (error: unknown): boolean => NO_BRIDGE.includes(errorCode(error));

export function createBridgeClient(transport: Pick<LineTransport, 'request'>, watch: DocumentWatch): BridgeClient {
  const stats: PageStats = { evals: 0, worlds: {}, worldNote: null };
  const released: string[] = [];
  let viewport: Size | null = null;

  return {
    stats,
    viewport: () => viewport,
    askNow,
    async release(ref) {
      // A hold gives back all its handles in one go: the first of them takes the others along.
      if (released.push(ref) > 1) return;
      await Promise.resolve();
      await askNow({ op: 'release', refs: released.splice(0) }).catch(() => {});
    },
    async ask<T>(spec: PageSpec) {
      const { bridges } = watch.now();
      try {
        return await askNow<T>(spec);
      } catch (error) {
        const { isErrorPage, isLeaving } = watch.now();
        if (errorCode(error) !== 'bridge-unavailable' || (isErrorPage && !isLeaving)) throw error;
        await watch.until((shown) => shown.bridges > bridges, 'the page bridge', CONNECT_LIMIT_MS);
        return askNow<T>(spec);
      }
    },
    async askUntil<T>(spec: PageSpec, { timeout, polling = POLL_MS, willDo = () => true }: BridgeWait<T> = {}) {
      const timeoutMs = limitOf(timeout);
      const tooLate = () => timedOut(spec.describe ?? 'a function', timeoutMs);
      const look = () => askNow<T>(spec).then((answer) => (willDo(answer) ? { answer } : null), notYet);
      const looking = pollUntil(look, Boolean, { timeoutMs, pauseMs: [polling, polling] });
      const found = await inTime(looking, timeoutMs + LAST_LOOK_MS, tooLate);
      if (!found) throw tooLate();
      return found.answer;
    },
  };

  async function askNow<T>(spec: PageSpec): Promise<T> {
    if (watch.now().isClosed) throw pageClosed();
    const answer = await transport.request('eval', { spec });
    const content = contentOf<T>(answer);
    const world = asText(answer.world) ?? 'unknown';
    stats.evals += 1;
    stats.worlds[world] = (stats.worlds[world] ?? 0) + 1;
    stats.worldNote = asText(answer.worldNote) ?? stats.worldNote;
    viewport = asSize(content.viewport) ?? viewport;
    return content.value;
  }
}

function contentOf<T>({ json }: JsonRecord): { value: T; viewport: unknown } {
  try {
    const { value, viewport } = JSON.parse(asText(json) ?? '');
    return { value, viewport };
  } catch {
    throw new CodedError(PAGE_ERROR_CODE.BAD_ANSWER, 'The page bridge answered no JSON');
  }
}

function notYet(error: unknown): null {
  if (isBridgeMissing(error) || errorCode(error) === 'no-element') return null;
  throw error;
}

/** A page function, or a script text, and its argument as they travel. */
export function script(read: string | ((...args: never[]) => unknown), argument: unknown) {
  return { fn: typeof read === 'string' ? read : `(${read})`, argJson: JSON.stringify(argument) };
}
