import { AsyncLocalStorage } from 'node:async_hooks';
import type { GamePage, ValueHandle } from './gamePage.ts';
import { isRecord } from './readers.ts';

type Scope = { handles: ValueHandle[]; isOver: boolean };

/** What a page, a locator or a handle can be asked that answers handles, and what answers another locator. */
const FINDERS = ['$', '$$', 'evaluateHandle', 'waitForSelector', 'waitForFunction', 'elementHandle'];
const LOCATORS = ['locator', 'first', 'nth', 'filter'];

const scopes = new AsyncLocalStorage<Scope>();

/** Runs work on the page, and gives back every handle that it got from a tracked page: nothing else ever would. */
export async function withHandleScope<T>(work: () => T | Promise<T>): Promise<T> {
  const scope: Scope = { handles: [], isOver: false };
  try {
    return await scopes.run(scope, work);
  } finally {
    scope.isOver = true;
    scope.handles.splice(0).forEach(dispose);
  }
}

/** From now on, every handle that comes of this page belongs to the scope that asked for it. Once for a page. */
export function trackHandles(page: GamePage): void {
  track(page);
}

function track<T extends object>(source: T): T {
  for (const name of FINDERS) {
    passAnswers(source, name, async (answer: Promise<unknown>) => {
      const scope = scopes.getStore();
      const found = await answer;
      for (const handle of [found].flat().filter(isHandle)) keep(track(handle), scope);
      return found;
    });
  }
  for (const name of LOCATORS) passAnswers<object>(source, name, track);
  return source;
}

/** The object stays the one it is: others know a page by its identity. */
function passAnswers<Answer>(source: object, name: string, through: (answer: Answer) => Answer): void {
  const method: unknown = Reflect.get(source, name);
  if (typeof method !== 'function') return;
  Reflect.set(source, name, (...args: unknown[]) => through(Reflect.apply(method, source, args)));
}

function keep(handle: ValueHandle, scope: Scope | undefined): void {
  if (scope?.isOver) dispose(handle);
  else scope?.handles.push(handle);
}

/** Nobody waits for it: a page that hangs must not keep the next holder out, and one that is gone has no handles. */
function dispose(handle: ValueHandle): void {
  handle.dispose().catch(() => {});
}

function isHandle(value: unknown): value is ValueHandle {
  return isRecord(value) && typeof value.dispose === 'function';
}
