import type { Page } from 'playwright-core';

/**
 * What the bot uses of the page that shows the game. The desktop browser's page has all of it; other hosts offer it
 * through an adapter. Functions passed in run inside the page: they see nothing but the document and their argument.
 */
export type GamePage = {
  url(): string;
  goto(url: string, options?: NavigationOptions): Promise<unknown>;
  reload(options?: NavigationOptions): Promise<unknown>;
  evaluate<R, A = undefined>(read: PageFunction<A, R> | string, argument?: A): Promise<R>;
  evaluateHandle<A = undefined>(read: PageFunction<A, unknown>, argument?: A): Promise<ValueHandle>;
  $(selector: string): Promise<ElementHandle | null>;
  $$(selector: string): Promise<ElementHandle[]>;
  $eval<R, A = undefined>(selector: string, read: (element: PageElement, argument: A) => R, argument?: A): Promise<R>;
  $$eval<R, A = undefined>(
    selector: string,
    read: (elements: PageElement[], argument: A) => R,
    argument?: A,
  ): Promise<R>;
  locator(selector: string): Locator;
  /** Resolves once it is so, and fails when it isn't in time. */
  waitForSelector(selector: string, options?: ElementWait): Promise<unknown>;
  waitForFunction<A = undefined>(
    test: PageFunction<A, unknown>,
    argument?: A,
    options?: { timeout?: number; polling?: number },
  ): Promise<unknown>;
  waitForLoadState(state?: LoadState, options?: { timeout?: number }): Promise<void>;
  waitForNavigation(options?: NavigationOptions): Promise<unknown>;
  waitForURL(accepts: (url: URL) => boolean, options?: NavigationOptions): Promise<void>;
  waitForResponse(accepts: (response: PageResponse) => boolean, options?: { timeout?: number }): Promise<PageResponse>;
  /** Sets a field's value at once, where the page can. */
  fill?(selector: string, text: string, options?: { timeout?: number }): Promise<void>;
  /** The address that shows an error page, or a strange one, which can't be read; else null. */
  failedAddress?(): string | null;
  viewportSize(): Size | null;
  mainFrame(): { url(): string };
  isClosed(): boolean;
  on(event: PageEvent, listener: (subject: PageEventSubject) => void): unknown;
  off(event: PageEvent, listener: (subject: PageEventSubject) => void): unknown;
  readonly keyboard: Keyboard;
  readonly mouse: Mouse;
  /** What this page cannot do; a page without it can do everything. */
  readonly capabilities?: PageCapabilities;
};

type PageFunction<A, R> = (argument: A) => R | Promise<R>;
export type PageElement = HTMLElement | SVGElement;
export type LoadState = 'load' | 'domcontentloaded' | 'networkidle';
export type NavigationOptions = { waitUntil?: LoadState; timeout?: number };
export type ElementState = 'attached' | 'detached' | 'visible' | 'hidden';
export type ElementWait = { state?: ElementState; timeout?: number };
export type PageEvent = 'domcontentloaded' | 'load' | 'request' | 'requestfailed' | 'framenavigated' | 'close';
export type PageEventSubject = { url(): string };
export type PageResponse = { url(): string; status(): number; json(): Promise<unknown> };
export type PageCapabilities = {
  networkResponses?: boolean;
  hover?: boolean;
  mouseDrag?: boolean;
  wheelNotchPx?: number;
};

export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
export type Box = Point & Size;

export type Keyboard = {
  press(key: string): Promise<void>;
  type(text: string, options?: { delay?: number }): Promise<void>;
};

export type Mouse = {
  move(x: number, y: number): Promise<void>;
  down(): Promise<void>;
  up(): Promise<void>;
  wheel(deltaX: number, deltaY: number): Promise<void>;
};

type Timeout = { timeout?: number };

/** The elements that a selector matches, looked up again at every use. */
export type Locator = {
  first(): Locator;
  nth(index: number): Locator;
  filter(options?: { has?: Locator }): Locator;
  locator(selector: string): Locator;
  count(): Promise<number>;
  waitFor(options?: ElementWait): Promise<void>;
  elementHandle(options?: Timeout): Promise<ElementHandle | null>;
  evaluate<R, A = undefined>(
    read: (element: PageElement, argument: A) => R | Promise<R>,
    argument?: A,
    options?: Timeout,
  ): Promise<R>;
  evaluateAll<R, A = undefined>(read: (elements: PageElement[], argument: A) => R, argument?: A): Promise<R>;
  getAttribute(name: string, options?: Timeout): Promise<string | null>;
  textContent(options?: Timeout): Promise<string | null>;
  inputValue(options?: Timeout): Promise<string>;
  isVisible(): Promise<boolean>;
  isEnabled(options?: Timeout): Promise<boolean>;
  isDisabled(options?: Timeout): Promise<boolean>;
  isChecked(options?: Timeout): Promise<boolean>;
  boundingBox(options?: Timeout): Promise<Box | null>;
};

export type ValueHandle = {
  asElement(): ElementHandle | null;
  dispose(): Promise<void>;
};

/** One element of the document as it is now; every use fails once the page has drawn it anew. */
export type ElementHandle = ValueHandle & {
  $(selector: string): Promise<ElementHandle | null>;
  $$(selector: string): Promise<ElementHandle[]>;
  $$eval<R, A = undefined>(
    selector: string,
    read: (elements: PageElement[], argument: A) => R,
    argument?: A,
  ): Promise<R>;
  evaluate<R, A = undefined>(read: (element: PageElement, argument: A) => R | Promise<R>, argument?: A): Promise<R>;
  evaluateHandle<A = undefined>(
    read: (element: PageElement, argument: A) => unknown,
    argument?: A,
  ): Promise<ValueHandle>;
  waitForSelector(selector: string, options?: ElementWait): Promise<ElementHandle | null>;
  waitForElementState(state: 'visible' | 'hidden' | 'stable', options?: Timeout): Promise<void>;
  getAttribute(name: string): Promise<string | null>;
  isVisible(): Promise<boolean>;
  isEnabled(): Promise<boolean>;
  isChecked(): Promise<boolean>;
  boundingBox(): Promise<Box | null>;
};

/** The desktop browser's page as the bot sees it: its own types also take handles as arguments, ours only plain data. */
export function asGamePage(page: Page): GamePage {
  return page as unknown as GamePage;
}
