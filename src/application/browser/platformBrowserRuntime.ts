import { isRecord } from '../../utils/readers.ts';
import type { BrowserRuntime } from './browserRuntime.ts';

export type PlatformRuntimeRegistration = Readonly<{
  ok: boolean;
  code:
    | 'platform-browser-runtime-registered'
    | 'platform-browser-runtime-invalid'
    | 'platform-browser-runtime-composition-already-loaded'
    | 'platform-browser-runtime-already-registered';
}>;

/** Where a host that shows the game itself leaves its browser runtime, before the bot is composed. */
export type PlatformBrowserRuntimes = {
  register(runtime: unknown): PlatformRuntimeRegistration;
  /** For the composition, once: the runtime to use instead of a desktop browser. Later registrations are refused. */
  adopt(): BrowserRuntime | null;
  /** Whether the composition took a platform runtime; with an argument, that very one. */
  isAdopted(runtime?: unknown): boolean;
};

const REQUIRED = ['start', 'stop', 'getTravianPage', 'isStarted', 'getContext'] as const;

export function createPlatformBrowserRuntimes(): PlatformBrowserRuntimes {
  let registered: BrowserRuntime | null = null;
  let isComposed = false;

  return {
    register(runtime) {
      if (!isBrowserRuntime(runtime)) return answer('platform-browser-runtime-invalid');
      if (isComposed) return answer('platform-browser-runtime-composition-already-loaded');
      if (registered) return answer('platform-browser-runtime-already-registered');
      registered = runtime;
      return answer('platform-browser-runtime-registered');
    },
    adopt() {
      isComposed = true;
      return registered;
    },
    isAdopted: (runtime = registered) => isComposed && registered !== null && runtime === registered,
  };
}

const ofThisProcess = createPlatformBrowserRuntimes();

export const registerPlatformBrowserRuntime = ofThisProcess.register;
export const adoptPlatformBrowserRuntime = ofThisProcess.adopt;
export const isPlatformBrowserRuntimeAdopted = ofThisProcess.isAdopted;

function answer(code: PlatformRuntimeRegistration['code']): PlatformRuntimeRegistration {
  return Object.freeze({ ok: code === 'platform-browser-runtime-registered', code });
}

function isBrowserRuntime(runtime: unknown): runtime is BrowserRuntime {
  return isRecord(runtime) && REQUIRED.every((operation) => typeof runtime[operation] === 'function');
}
