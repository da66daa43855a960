import type { PageSpec } from '../src/platform/android/page/bridgeProtocol.ts';

/** What a function is given before its argument: nothing, one element, or all matches. */
type Subject = Element | Element[] | null;

/** Runs page functions among the page's own scripts, or beside them where its content policy forbids that. */
export type Worlds = {
  forJson(spec: PageSpec, subject: Subject): Promise<string | undefined>;
  forValue(spec: PageSpec, subject: Subject): Promise<unknown>;
  inUse(): { world: 'page' | 'content'; worldNote: string | null };
};

type Call = { shape: 'none' | 'one' | 'all'; argJson: string | undefined; wantsJson: boolean };

/** Gecko's own: the view of a page's object that the page can't disguise. */
declare const XPCNativeWrapper: (value: unknown) => unknown;

export function createWorlds(): Worlds {
  let worldNote: string | null = null;

  return {
    inUse: () => ({ world: worldNote ? 'content' : 'page', worldNote }),
    async forJson(spec, subject) {
      const json = await run(spec, subject, true);
      return typeof json === 'string' ? json : undefined;
    },
    async forValue(spec, subject) {
      const value = await run(spec, subject, false);
      return typeof value === 'object' && value !== null ? XPCNativeWrapper(value) : value;
    },
  };

  function run({ fn = '', argJson }: PageSpec, subject: Subject, wantsJson: boolean): Promise<unknown> {
    const call: Call = { shape: Array.isArray(subject) ? 'all' : subject ? 'one' : 'none', argJson, wantsJson };
    const invoke = compileInvoker();
    return invoke(fn, JSON.stringify(call), ...[subject ?? []].flat());
  }

  function compileInvoker(): typeof invoke {
    if (!worldNote) {
      try {
        // biome-ignore lint/security/noGlobalEval: the window's own, unlike ours, compiles among the page's scripts
        return window.eval(`(${invoke})`);
      } catch {
        worldNote = "the page's content policy forbids evaluation";
      }
    }
    return invoke;
  }
}

/** Also sent into the page as text. A page may read no object of the extension: only texts and elements go in. */
async function invoke(source: string, callJson: string, ...elements: Element[]): Promise<unknown> {
  const { shape, argJson, wantsJson }: Call = JSON.parse(callJson);
  const subject = { none: [], one: elements, all: [elements] }[shape];
  // biome-ignore lint/security/noGlobalEval: running the back end's page functions is what the bridge is for
  const made = globalThis.eval(source);
  const argument = argJson === undefined ? undefined : JSON.parse(argJson);
  const value = await (typeof made === 'function' ? made(...subject, argument) : made);
  return wantsJson ? JSON.stringify(value) : value;
}
