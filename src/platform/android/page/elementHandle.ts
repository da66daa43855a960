/*
 * Turns selectors into orders for the bridge, and the names it answers into handles. The page and
 * a held element share one query factory: without `refs` a query starts from the document, with
 * them from that element. Single reads go through `ask`, while waits go through `askUntil` with a
 * predicate that judges each answer. A handle carries only a name; the element itself is kept on
 * the bridge's side until `dispose` lets it go or its document goes away.
 */
import { CodedError } from '../../../utils/errors.ts';
import type { Box, ElementHandle, ElementState, ElementWait, ValueHandle } from '../../../utils/gamePage.ts';
import { type BridgeClient, script } from './bridgeClient.ts';
import type { PageSpec, Presence } from './bridgeProtocol.ts';

/** What can be looked for from somewhere: from the document, or from a held element. */
export type Queries = Pick<ElementHandle, '$' | '$$' | '$$eval' | 'waitForSelector'>;

type Place = Pick<PageSpec, 'target' | 'refs' | 'describe' | 'strict'>;

/**
 * The presences that satisfy each state. Where "absent" is among them, `waitForSelector` has no
 * element to promise and answers null.
 */
const FULFILLING: Readonly<Record<ElementState, readonly Presence[]>> = {
  attached: ['hidden', 'visible'],
  detached: ['absent'],
  visible: ['visible'],
  hidden: ['absent', 'hidden'],
};

const NO_ELEMENT: ValueHandle = { asElement: () => null, dispose: async () => {} };

export function createQueries(bridge: BridgeClient, refs?: string[]): Queries {
  const at = (css: string): Place => ({ target: [{ css }], refs, describe: css });

  return {
    $: (selector) => holdFirst(at(selector)),
    async $$(selector) {
      const held = await bridge.ask<string[]>({ ...at(selector), op: 'holdAll' });
      return held.map((ref) => createElementHandle(bridge, ref));
    },
    $$eval: (selector, read, argument) => bridge.ask({ ...at(selector), op: 'evaluateAll', ...script(read, argument) }),
    async waitForSelector(selector, { state = 'visible', timeout } = {}) {
      await waitForState(bridge, at(selector), { state, timeout });
      // For `hidden` this gives null even if a hidden match is still in the document. For the
      // other states, holding is a second order with a wait of its own, so the timeout counts
      // afresh from here.
      if (FULFILLING[state].includes('absent')) return null;
      return holdWhenThere(bridge, at(selector), timeout);
    },
  };

  async function holdFirst(place: Place): Promise<ElementHandle | null> {
    const ref = await bridge.ask<string | null>({ ...place, op: 'hold' });
    return ref === null ? null : createElementHandle(bridge, ref);
  }
}

export async function waitForState(bridge: BridgeClient, place: Place, { state = 'visible', timeout }: ElementWait) {
  const willDo = (presence: Presence) => FULFILLING[state].includes(presence);
  await bridge.askUntil({ ...place, op: 'presence' }, { timeout, willDo });
}

export async function holdWhenThere(bridge: BridgeClient, place: Place, timeout?: number): Promise<ElementHandle> {
  // The bridge answers null while nothing matches, and `Boolean` turns that into another look, so
  // `ref` is a real name once the wait ends.
  const ref = await bridge.askUntil<string>({ ...place, op: 'hold' }, { timeout, willDo: Boolean });
  return createElementHandle(bridge, ref);
}

export function valueHandleOf(bridge: BridgeClient, ref: string | null): ValueHandle {
  // Each caller gets a copy, so changing one empty handle leaves the shared constant as it was.
  return ref === null ? { ...NO_ELEMENT } : createElementHandle(bridge, ref);
}

/** The bridge keeps the element under a name that no other document knows. */
function createElementHandle(bridge: BridgeClient, ref: string): ElementHandle {
  // An empty list of steps from a held element means that element itself.
  const place: Place = { target: [], refs: [ref], describe: 'a held element' };
  const ask = <T>(spec: PageSpec) => bridge.ask<T>({ ...place, ...spec });

  const handle: ElementHandle = {
    ...createQueries(bridge, [ref]),
    asElement: () => handle,
    dispose: () => bridge.release(ref),
    evaluate: (read, argument) => ask({ op: 'evaluate', ...script(read, argument) }),
    evaluateHandle: async (read, argument) =>
      valueHandleOf(bridge, await ask({ op: 'evaluateHandle', ...script(read, argument) })),
    getAttribute: (name) => ask({ op: 'attribute', name }),
    isVisible: async () => (await ask<Presence>({ op: 'presence' })) === 'visible',
    isEnabled: () => ask({ op: 'isEnabled' }),
    isChecked: () => ask({ op: 'isChecked' }),
    boundingBox: () => ask({ op: 'boundingBox' }),
    waitForElementState: (state, { timeout } = {}) =>
      state === 'stable' ? waitUntilStill(timeout) : waitForPresence(state, timeout),
  };
  return handle;

  async function waitForPresence(state: 'visible' | 'hidden', timeout?: number): Promise<void> {
    const willDo = (presence: Presence) => {
      // A held element that is gone won't turn visible, so the wait fails now instead of running
      // out its time. The throw skips `notYet`, which sees only failures of the order itself. For
      // `hidden`, "absent" is simply a success.
      if (presence === 'absent' && state === 'visible') throw new CodedError('handle-stale', 'The element is gone');
      return FULFILLING[state].includes(presence);
    };
    await bridge.askUntil({ ...place, op: 'presence' }, { timeout, willDo });
  }

  async function waitUntilStill(timeout?: number): Promise<void> {
    // Still means the same box on two looks in a row: tops of 10, 14 and 14 end the wait at the
    // third look. No JSON text equals the empty start, so one look is never enough, and an element
    // without a box never counts as still.
    let last = '';
    const willDo = (box: Box | null) => {
      const before = last;
      last = JSON.stringify(box);
      return box !== null && last === before;
    };
    await bridge.askUntil({ ...place, op: 'boundingBox' }, { timeout, willDo });
  }
}
