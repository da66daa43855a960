/*
 * Describes elements as a list of steps and asks the bridge only when something is read. Narrowing
 * builds a new locator with a longer list and leaves the old one unchanged, so one locator can be
 * the base of several. Reads of a single element poll with `strict` set, whereas `count` and
 * `evaluateAll` ask without it, as several matches are normal there.
 */
import type { Locator } from '../../../utils/gamePage.ts';
import { type BridgeClient, script } from './bridgeClient.ts';
import type { PageSpec, Presence, TargetStep } from './bridgeProtocol.ts';
import { holdWhenThere, waitForState } from './elementHandle.ts';
import { unsupported } from './pageErrors.ts';

/**
 * Lets `filter` read the steps off another locator without adding a named member to it.
 */
const STEPS = Symbol('steps of a locator');

/** Nothing is read until it is used; what asks for one element waits for it, and refuses several. */
export function createLocator(bridge: BridgeClient, steps: TargetStep[]): Locator {
  const all = { target: steps, describe: describe(steps) };
  const one = { ...all, strict: true };
  const further = (...more: TargetStep[]) => createLocator(bridge, [...steps, ...more]);
  const read = <T>(spec: PageSpec, { timeout }: { timeout?: number } = {}) =>
    bridge.askUntil<T>({ ...one, ...spec }, { timeout });

  const locator: Locator = {
    first: () => further({ nth: 0 }),
    nth: (nth) => further({ nth }),
    filter: ({ has } = {}) => (has ? further({ has: stepsOf(has) }) : further()),
    locator: (css) => further({ css }),
    count: () => bridge.ask({ ...all, op: 'count' }),
    waitFor: (options = {}) => waitForState(bridge, one, options),
    elementHandle: ({ timeout } = {}) => holdWhenThere(bridge, one, timeout),
    evaluate: (fn, argument, options) => read({ op: 'evaluate', ...script(fn, argument) }, options),
    evaluateAll: (fn, argument) => bridge.ask({ ...all, op: 'evaluateAll', ...script(fn, argument) }),
    getAttribute: (name, options) => read({ op: 'attribute', name }, options),
    textContent: (options) => read({ op: 'textContent' }, options),
    inputValue: (options) => read({ op: 'inputValue' }, options),
    // Doesn't wait for the element: a missing one is "absent" and gives false, not a time-out.
    // Several matches are still refused.
    isVisible: async () => (await bridge.ask<Presence>({ ...one, op: 'presence' })) === 'visible',
    isEnabled: (options) => read({ op: 'isEnabled' }, options),
    isDisabled: async (options) => !(await read({ op: 'isEnabled' }, options)),
    isChecked: (options) => read({ op: 'isChecked' }, options),
    boundingBox: (options) => read({ op: 'boundingBox' }, options),
  };
  return Object.assign(locator, { [STEPS]: steps });
}

function stepsOf(locator: Locator): TargetStep[] {
  const steps: TargetStep[] | undefined = Reflect.get(locator, STEPS);
  // A locator that `createLocator` didn't make carries no steps, so there is nothing to send to
  // the bridge.
  if (!steps) throw unsupported("another page's locator");
  return steps;
}

/**
 * Nested steps are described by recursion: `ul` filtered by the first `a` reads `ul >> has=(a >>
 * nth=0)`.
 */
function describe(steps: readonly TargetStep[]): string {
  const words = (step: TargetStep) => {
    if ('css' in step) return step.css;
    return 'nth' in step ? `nth=${step.nth}` : `has=(${describe(step.has)})`;
  };
  return steps.map(words).join(' >> ');
}
