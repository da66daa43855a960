import type { GamePage, Locator, PageElement } from '../../utils/gamePage.ts';
import { describeOnlyMatch, followSteps, isAsAwaited, type Step } from './directReadings.page.ts';

/** What can't be tied to a scope by cutting it at its commas. */
const HARD_TO_SCOPE = /:scope|\(.*,|\\/;
const COMMA_OUTSIDE_BRACKETS = /,(?![^[]*\])/;

type ElementRead<R, A> = (element: PageElement, argument: A) => R | Promise<R>;
type ElementsRead<R, A> = (elements: PageElement[], argument: A) => R;

/**
 * For a question by selector the automation library goes to the page three times or more, and first loads its own
 * script into every new document, twice. From now on the page is asked once, directly. Whatever it can't answer at
 * once still goes the library's way: selectors beyond CSS, waiting, and every failure.
 */
export function readDirectly(page: GamePage): void {
  const locate = page.locator.bind(page);
  const readAll = page.$$eval.bind(page);
  const awaitElement = page.waitForSelector.bind(page);

  page.locator = (...asked) => (asked.length > 1 ? locate(...asked) : quicken(() => locate(...asked), asked));
  page.$$eval = (selector, read, argument) =>
    ask([selector], read, argument).catch(() => readAll(selector, read, argument));
  page.waitForSelector = async (selector, options) => {
    const { state = 'visible' } = options ?? {};
    if (!(await page.evaluate(isAsAwaited, { selector, state }).catch(() => false)))
      await awaitElement(selector, options);
  };

  function ask<R, A>(steps: readonly Step[], read: ElementsRead<R, A> | string, argument?: A) {
    const inPage = new Function('[steps, argument]', `return (${read})((${followSteps})(steps), argument)`);
    return page.evaluate(inPage as (asked: unknown[]) => R, [steps, argument]);
  }

  function quicken(makeLocator: () => Locator, steps: readonly Step[]): Locator {
    const library = makeLocator();
    const only = (attribute = '') => ask(steps, describeOnlyMatch, attribute).catch(() => null);
    const isVisibleNow = async () => Boolean((await only())?.visibleBox);
    const nth = (index: number) => quicken(() => library.nth(index), [...steps, index]);

    return Object.assign(makeLocator(), {
      nth,
      first: () => nth(0),
      locator(...asked) {
        const within = () => library.locator(...asked);
        return asked.length > 1 || HARD_TO_SCOPE.test(asked[0])
          ? within()
          : quicken(within, [...steps, scoped(asked[0])]);
      },
      count: () => ask(steps, ({ length }) => length).catch(() => library.count()),
      async evaluate<R, A>(read: ElementRead<R, A>, argument?: A, options?: object) {
        const only = await ask<{ answer: R } | null, A>(steps, readOnlyMatch(read), argument).catch(() => null);
        return only ? only.answer : library.evaluate(read, argument, options);
      },
      evaluateAll: (read, argument) => ask(steps, read, argument).catch(() => library.evaluateAll(read, argument)),
      isVisible: async () => (await isVisibleNow()) || library.isVisible(),
      boundingBox: async (options) => (await only())?.visibleBox ?? library.boundingBox(options),
      getAttribute: async (name, options) => (await only(name))?.attribute ?? library.getAttribute(name, options),
      inputValue: async (options) => (await only())?.value ?? library.inputValue(options),
      isChecked: async (options) => (await only())?.isChecked ?? library.isChecked(options),
      isEnabled: async (options) => (await only())?.isEnabled ?? library.isEnabled(options),
      async waitFor(options) {
        if (options?.state !== 'visible' || !(await isVisibleNow())) await library.waitFor(options);
      },
    } satisfies Partial<Locator>);
  }
}

/** Null in the page unless exactly one element matches. */
function readOnlyMatch(read: unknown): string {
  return `async (found, argument) => (found.length === 1 ? { answer: await (${read})(found[0], argument) } : null)`;
}

/** For the library, unlike for the page, no part of a selector matches above the element that it starts from. */
function scoped(selector: string): string {
  return selector
    .split(COMMA_OUTSIDE_BRACKETS)
    .map((part) => `:scope ${part}`)
    .join();
}
