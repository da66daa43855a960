/*
 * Turns each order into one answer and never rejects: a thrown error becomes a coded refusal.
 * Orders that run a script go to the worlds, the rest are read directly. Both find their elements
 * through the same few helpers, which start at the document or at an element held under a ref.
 * Refs live in one map per call of createOperations and stay valid until they are released.
 */
import type { BridgeAnswer, PageSpec } from '../src/platform/android/page/bridgeProtocol.ts';
import { ELEMENT_READS, isVisible } from './elementReads.ts';
import { Failure } from './failure.ts';
import { follow } from './query.ts';
import { createWorlds } from './worlds.ts';

/** Carries out the back end's orders in one document. None of them changes it. */
export function createOperations(): (spec: PageSpec) => Promise<BridgeAnswer> {
  const worlds = createWorlds();
  const held = new Map<string, Element>();
  // Random for each document, so a ref handed out by an earlier one finds nothing in this map and
  // is refused as stale.
  const documentName = crypto.getRandomValues(new Uint32Array(2)).join('-');
  let holds = 0;

  return async (spec) => {
    try {
      const value = await answerTo(spec);
      const viewport = JSON.stringify({ width: window.innerWidth, height: window.innerHeight });
      // value is JSON text already and is spliced in as it is; stringifying it again would turn 3
      // into "3". With undefined the key is left out.
      const json = value === undefined ? `{"viewport":${viewport}}` : `{"viewport":${viewport},"value":${value}}`;
      return { ok: true, json, ...worlds.inUse() };
    } catch (error) {
      // Only a Failure brings a code of its own; whatever else is thrown counts as the script's
      // fault.
      if (error instanceof Failure) return { ok: false, code: error.code, error: error.message };
      return { ok: false, code: 'script-failed', error: String(error) };
    }
  };

  /** The answer as JSON. */
  async function answerTo(spec: PageSpec): Promise<string | undefined> {
    // Looked up only by the operations that want it. An empty target still counts as one: together
    // with a ref it means the held element itself.
    const subject = () => (spec.target ? only(spec) : null);
    switch (spec.op) {
      case 'evaluate':
        return worlds.forJson(spec, subject());
      case 'evaluateAll':
        return worlds.forJson(spec, all(spec));
      case 'test':
        return JSON.stringify(Boolean(await worlds.forValue(spec, subject())));
      case 'evaluateHandle': {
        const value = await worlds.forValue(spec, subject());
        // Only elements can be held; for any other value the answer is null.
        return JSON.stringify(value instanceof Element ? hold(value) : null);
      }
      default:
        return JSON.stringify(read(spec, spec.op));
    }
  }

  function read(spec: PageSpec, op: Exclude<PageSpec['op'], `evaluate${string}` | 'test'>): unknown {
    switch (op) {
      case 'location':
        return location.href;
      case 'count':
        return all(spec).length;
      case 'holdAll':
        return all(spec).map(hold);
      case 'hold': {
        const element = first(spec);
        return element && hold(element);
      }
      case 'release':
        // Counts the refs that were really held, so giving one back twice adds nothing the second
        // time.
        return spec.refs?.filter((ref) => held.delete(ref)).length;
      case 'presence': {
        const element = first(spec);
        // A held element that has been removed is still found through its ref, hence the look at
        // isConnected.
        if (!element?.isConnected) return 'absent';
        return isVisible(element) ? 'visible' : 'hidden';
      }
      default:
        return ELEMENT_READS[op](only(spec), spec.name ?? '');
    }
  }

  function hold(element: Element): string {
    // The counter only rises, so a ref is not used again after its release. Holding the same
    // element twice gives two refs.
    const ref = `${documentName}:${++holds}`;
    held.set(ref, element);
    return ref;
  }

  function all({ target = [], refs: [ref] = [] }: PageSpec): Element[] {
    // Only the first ref serves as a starting point; without one the search covers the document.
    const root = ref === undefined ? document : held.get(ref);
    if (!root) throw new Failure('handle-stale', 'The element was given back, or belongs to a document that is gone');
    return follow(target, root);
  }

  function first(spec: PageSpec): Element | null {
    const found = all(spec);
    // Without strict, the first of several matches is taken silently.
    if (spec.strict && found.length > 1) {
      throw new Failure('several-elements', `${spec.describe} matches ${found.length} elements`);
    }
    return found[0] ?? null;
  }

  function only(spec: PageSpec): Element {
    const element = first(spec);
    if (!element) throw new Failure('no-element', `No element matches ${spec.describe}`);
    return element;
  }
}
