/*
 * Replaces the globals and modules through which a program reaches disk, net, timers, date and
 * browsers, so that one switch cuts it off. They share the flag `isOn`: once `switchOff` clears
 * it, guarded disk calls throw, new fetches and browser launches stay pending for good, and timer
 * callbacks and console lines are dropped. `load` hands out the guarded modules before falling
 * back to the real `require`. Running fetches are counted for whoever waits on the net, and
 * browser processes are listed so they can be ended.
 */
import * as fs from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { format } from 'node:util';
import { chromium } from 'playwright-core';
import { type BrowserProcess, watchForBrowserProcess } from '../../src/application/browser/browserProcess.ts';
import { REPOSITORY_ROOT_DIR } from '../../src/modules/storage/appManifest.ts';
import { CodedError } from '../../src/utils/errors.ts';
import { letGo } from '../../src/utils/letGo.ts';
import { LEAN_BROWSER } from '../leanBrowser.ts';

/** What the program takes for its process: through these it reaches the date, the disk, the net and its browsers. */
export type Machine = {
  globals: Record<(typeof MACHINE_GLOBALS)[number], unknown>;
  isWaitingForNet(): boolean;
  killBrowsers(): Promise<unknown>;
  /** From this instant the program reaches nothing and no timer wakes it. Resolves when its browsers are gone. */
  switchOff(): Promise<void>;
};

export type MachineSetting = {
  env: NodeJS.ProcessEnv;
  now(): number;
  print(line: string): void;
  fetch: typeof fetch;
  countHeldRequests(): number;
  isWriteRefused(path: string): boolean;
};

/**
 * `Machine` takes its keys from this list, so a name added here must also be supplied in
 * `globals`.
 */
export const MACHINE_GLOBALS = ['load', 'process', 'console', 'Date', 'setTimeout', 'setInterval', 'fetch'] as const;

const WRITING = /^(write|append|rename|copy|cp|rm|unlink|truncate)/;

/**
 * Whoever awaits this stops there: no error handler and no `finally` of his runs.
 */
const never = () => new Promise<never>(() => {});

export function createMachine({ env, now, print, fetch, countHeldRequests, isWriteRefused }: MachineSetting): Machine {
  const require = createRequire(import.meta.url);
  const browsers: BrowserProcess[] = [];
  const timers = new Set<NodeJS.Timeout>();
  let requests = 0;
  let isOn = true;

  const say = (...parts: unknown[]) => isOn && print(format(...parts));
  const killBrowsers = () => Promise.all(browsers.map((browser) => browser.end()));
  const load = (name: string): unknown => modules[name] ?? require(name);
  const modules: Readonly<Record<string, unknown>> = {
    'node:fs': guardDisk(fs),
    'node:fs/promises': guardDisk(fs.promises),
    'node:module': {
      // `bind` makes a new function each time, so `resolve` is not set on the shared `load`. Paths
      // resolve from the caller's file.
      createRequire: (from: string) => Object.assign(load.bind(null), { resolve: createRequire(from).resolve }),
    },
    'playwright-core': { chromium: overlay(chromium, { launchPersistentContext }) },
  };

  return {
    globals: {
      load,
      // Started as the owner starts it, it lays its data folder out as the owner's.
      process: overlay(process, { env, argv: [process.execPath, join(REPOSITORY_ROOT_DIR, 'scripts', 'start.mjs')] }),
      console: { log: say, info: say, warn: say, error: say, debug: say },
      Date: new Proxy(overlay(Date, { now }), {
        construct: (_, args) => Reflect.construct(Date, args.length > 0 ? args : [now()]),
      }),
      setTimeout: (run: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) =>
        setTimeout(() => isOn && run(...args), ms).unref(),
      setInterval(run: () => void, ms?: number) {
        const timer = setInterval(() => isOn && run(), ms).unref();
        // An interval would go on firing after the switch-off, so it is kept for clearing.
        timers.add(timer);
        return timer;
      },
      async fetch(...request: Parameters<typeof fetch>) {
        if (!isOn) return never();
        requests += 1;
        try {
          return await fetch(...request);
        } finally {
          requests -= 1;
        }
      },
    },
    // With three requests out and two held this is true; with two and two it is false.
    isWaitingForNet: () => requests > countHeldRequests(),
    killBrowsers,
    async switchOff() {
      // The flag falls first, so no browser can be launched while the listed ones are being ended.
      isOn = false;
      timers.forEach(clearInterval);
      await killBrowsers();
    },
  };

  async function launchPersistentContext(...[profile, options]: Parameters<typeof chromium.launchPersistentContext>) {
    if (!isOn) return never();
    const browser = watchForBrowserProcess(profile);
    // Listed before the launch, so `killBrowsers` also covers a browser still starting.
    browsers.push(browser);
    // The number of a process that has ended may soon be another's.
    letGo(browser.exited.then(() => browsers.splice(browsers.indexOf(browser), 1)));
    const args = [...(options?.args ?? []), LEAN_BROWSER];
    return chromium.launchPersistentContext(profile, { ...options, args }).finally(browser.stopWatching);
  }

  function guardDisk(disk: object): object {
    const guarded = Object.entries(disk).map(([name, member]) => {
      // Constructors such as `Stats` pass unwrapped, because an arrow function can't be called
      // with `new`.
      if (typeof member !== 'function' || !/^[a-z]/.test(name)) return [name, member];
      const call = (...args: unknown[]) => {
        if (!isOn) throw new CodedError('EIO', 'The machine is off.');
        // `copyFile('a', 'b')` has both paths checked, `writeFile('a', data)` only the first.
        const paths = args.slice(0, /^(rename|copy|cp)/.test(name) ? 2 : 1).map(String);
        if (WRITING.test(name) && paths.some(isWriteRefused)) throw new CodedError('ENOSPC', 'No space left on device');
        return member(...args);
      };
      return [name, call];
    });
    return Object.fromEntries(guarded);
  }
}

/** The thing itself, but for some members. */
function overlay<T extends object>(thing: T, members: Partial<T>): T {
  // `hasOwn` keeps inherited names such as `toString` coming from the thing.
  return new Proxy(thing, { get: (_, name) => Reflect.get(Object.hasOwn(members, name) ? members : thing, name) });
}
