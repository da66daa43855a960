import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { DICTIONARIES } from '../ui/i18n/dictionaries.ts';

const KEY_FAMILIES = [...new Set(Object.keys(DICTIONARIES.en).map((key) => key.split('.')[0]))];

/** What only a programmer should ever read. */
const RAW_TEXTS = {
  key: new RegExp(`(?<![\\w./])(?:${KEY_FAMILIES.join('|')})(?:\\.[a-z][\\w-]*)+(?<!\\.jsonl?)(?![\\w.-])`, 'g'),
  placeholder: /\{\w+\}/g,
  value: /\b(?:undefined|NaN|Infinity|Invalid Date)\b|\[object/g,
  code: /(?<![\p{L}\d./-])[a-z]{2,}(?:-[a-z]+)+(?![\p{L}\d/-]|\.\w)/gu,
};

/** The modes of dodging go by these names in every language; the last is a sample address. */
const NAMES = /prepare-only|confirm-dry-run|proxy\.example\.com/g;

/** The page's policy admits no script from outside, but it doesn't bind the debugger. */
export const installAxe = (page: Page): Promise<unknown> => page.evaluate(axe.source);

/** Everything that is wrong with what `part` of the page shows now, a line each. */
export async function findFlaws(page: Page, part: string): Promise<string[]> {
  const { texts, tooltips, tooWide, tooLong, violations } = await page.evaluate(inspect, part);
  // A tooltip is where the code behind a sentence is kept.
  const { code: _, ...rawInTooltips } = RAW_TEXTS;
  return [
    ...findRaw(texts, RAW_TEXTS),
    ...findRaw(tooltips, rawInTooltips),
    ...(tooWide > 0 ? [`the page is ${tooWide} px too wide`] : []),
    ...(tooLong > 0 ? [`the screen spills ${tooLong} px over its foot`] : []),
    ...violations,
  ];
}

function findRaw(texts: readonly string[], patterns: Record<string, RegExp>): string[] {
  return Object.entries(patterns).flatMap(([kind, pattern]) =>
    texts.filter((text) => text.replace(NAMES, '').match(pattern)).map((text) => `raw ${kind} in "${text}"`),
  );
}

/** Runs in the page. */
async function inspect(part: string) {
  const shown = [...document.querySelectorAll(`:is(${part}), :is(${part}) *`)].filter(
    // What is set as code is meant as code.
    (element) => element.checkVisibility() && !element.closest('code, pre'),
  );
  const texts = shown.flatMap((element) => [
    ...[...element.childNodes].map((node) => (node instanceof Text ? node.data : '')),
    ...['aria-label', 'placeholder', 'data-label'].map((name) => element.getAttribute(name) ?? ''),
    ...(element instanceof HTMLSelectElement ? [...element.options].map(({ text }) => text) : []),
    element instanceof HTMLInputElement && element.type === 'text' ? element.value : '',
  ]);
  const screen = document.querySelector('.view.active') ?? document.body;
  const checker: typeof axe = Reflect.get(globalThis, 'axe');
  const { violations } = await checker.run(part, { resultTypes: ['violations'], preload: false });
  return {
    texts: [...new Set(texts)],
    tooltips: [...new Set(shown.map((element) => element.getAttribute('title') ?? ''))],
    tooLong: screen.scrollHeight - screen.clientHeight,
    tooWide: document.documentElement.scrollWidth - document.documentElement.clientWidth,
    violations: violations.map(({ id, nodes }) => {
      const places = nodes.slice(0, 3).map(({ target }) => target.join(' '));
      return `${id} at ${places.join(', ')} (${nodes.length} in all): ${nodes[0]?.failureSummary?.split('\n')[1]?.trim()}`;
    }),
  };
}
