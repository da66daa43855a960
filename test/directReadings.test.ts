/*
 * Holds the direct readings of a game page to the answers of the Playwright library. The same
 * document is open in two tabs: `library` stays as it is, while `direct` is changed by
 * `shareTrips` and `readDirectly` to read over its own DevTools line. For each selector, `lookUp`
 * learns from the library what holds, and `askAll` then puts the same questions to both tabs,
 * whose answers must be equal. The remaining tests look at the bundling of readings, at values
 * that are hard to transport and at the line itself. The tabs serve the whole file, so a test that
 * alters the page must not disturb the others.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type DevTools, directLine } from '../src/application/browser/directLine.ts';
import { readDirectly } from '../src/application/browser/directReadings.ts';
import { shareTrips } from '../src/application/browser/sharedTrips.ts';
import { asGamePage, type GamePage } from '../src/utils/gamePage.ts';
import { launchBrowser } from './browser.fixture.ts';

/**
 * The document gathers awkward cases: a list 900 pixels down, several ways of being unseen, a link
 * that wraps over lines, controls disabled through a parent, and a title with a comma in it. Its
 * policy forbids scripts, and the readings have to work under it.
 */
const PAGE = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="script-src 'none'">
<ul style="margin-top: 900px"><li title="one,two">One</li><li title="two" hidden>Two</li><li>Three</li></ul>
<p id="unseen" style="visibility: hidden">Unseen</p><p id="empty"></p>
<details><summary>Folded</summary><p id="folded">Folded away</p></details>
<div style="width: 60px"><a id="wrapped">a link over several lines</a></div>
<fieldset disabled><input value="off"></fieldset>
<div aria-disabled="true"><button>Off</button></div>
<label>Name <input value="typed"></label><textarea>written</textarea><select><option>first<option selected>second</select>
<input type="checkbox" checked><input type="radio" value="r" aria-checked="true">
<svg width="80" height="80"><path d="M10 10h40v40z"/></svg>`;

const STATES = ['attached', 'visible', 'hidden', 'detached'] as const;
/** What holds is answered however busy the machine is; what doesn't is not waited for. */
const patience = (holds: boolean) => ({ timeout: holds ? 60_000 : 500 });

let browser: Browser;
let library: GamePage;
let direct: GamePage;
let devTools: DevTools;

beforeAll(async () => {
  browser = await launchBrowser();
  const open = async (): Promise<Page> => {
    const tab = await browser.newPage();
    await tab.setContent(PAGE);
    return tab;
  };
  library = asGamePage(await open());
  const tab = await open();
  direct = asGamePage(tab);
  devTools = directLine(await tab.context().newCDPSession(tab));
  // Both calls change `direct` in place, so the tests go on using the same object.
  shareTrips(direct, devTools);
  readDirectly(direct);
});
afterAll(() => browser.close());

/**
 * A number picks one of the matches and a string searches within them: `'ul'` with the steps
 * `'li', 2` ends at the third item, "Three". As with `nth`, -1 means the last match.
 */
const find = (page: GamePage, selector: string, steps: readonly (string | number)[]) =>
  steps.reduce(
    (found, step) => (typeof step === 'number' ? found.nth(step) : found.locator(step)),
    page.locator(selector),
  );

/** What holds at this moment, by the library's word. */
async function lookUp(selector: string, steps: readonly (string | number)[]) {
  // `first` looks at the bare selector, as `waitForSelector` does later, while `found` follows the
  // steps for the questions put to the locator.
  const first = library.locator(selector).first();
  const found = find(library, selector, steps);
  const answers = [first.count(), first.isVisible(), found.count(), found.isVisible()];
  // An answer that fails counts as false. The broken selector `li[` thus comes out as hidden and
  // detached. Plain `li` has three matches, so `isVisible` rejects as ambiguous and `isSeen` is
  // false.
  const [attached = false, visible = false, isThere = false, isSeen = false] = await Promise.all(
    answers.map((answer: Promise<number | boolean>) => answer.then(Boolean, () => false)),
  );
  return { attached, visible, hidden: !visible, detached: !attached, isThere, isSeen };
}

function askAll(
  page: GamePage,
  selector: string,
  steps: readonly (string | number)[],
  holds: Awaited<ReturnType<typeof lookUp>>,
) {
  const locator = find(page, selector, steps);
  const whenThere = patience(holds.isThere);
  // The mark is passed as an argument and comes back in front of the text, which shows that
  // arguments reach the page and which of the three calls has answered.
  const label = (elements: Element[], mark: string) => elements.map(({ textContent }) => mark + textContent);
  const answers = [
    page.$$eval(selector, label, '$'),
    locator.evaluateAll(label, '#'),
    locator.evaluate(({ textContent }, mark) => mark + textContent, '=', whenThere),
    locator.count(),
    locator.isVisible(),
    locator.boundingBox(whenThere),
    locator.getAttribute('title', whenThere),
    locator.inputValue(whenThere),
    locator.isChecked(whenThere),
    locator.isEnabled(whenThere),
    locator.waitFor({ state: 'visible', ...patience(holds.isSeen) }),
    ...STATES.map((state) =>
      page.waitForSelector(selector, { state, ...patience(holds[state]) }).then(() => 'as awaited'),
    ),
  ];
  // Failures are reduced to one word: both sides must fail at the same questions, but their
  // messages may differ.
  return Promise.all(answers.map((answer) => answer.catch(() => 'fails')));
}

test.concurrent.for<[string, ...(string | number)[]]>([
  ['li'],
  ['li', 0],
  ['li', 1],
  ['li', -1],
  ['li', 7],
  ['li:visible', 1],
  ['li:has-text("two")'],
  ['#unseen'],
  ['#empty'],
  ['#folded'],
  ['#wrapped'],
  ['path'],
  ['li['],
  ['input', 0],
  ['input', 1],
  ['input', 2],
  ['input', 3],
  ['label'],
  ['textarea'],
  ['select'],
  ['button'],
  ['ul', 'li', 2],
  ['ul', 'ul li, body li'],
  ['body', 'details p, ul > [title="one,two"]'],
  ['body', 'li:not([hidden], [title])'],
  ['ul', ':scope > li', 0],
])('answers for %$, %s, as the library does', async ([selector, ...steps], { expect }) => {
  const holds = await lookUp(selector, steps);
  const [expected, answered] = await Promise.all([library, direct].map((page) => askAll(page, selector, steps, holds)));
  expect(answered).toEqual(expected);
});

test('a plain selector is answered by the page itself, and what comes late is still waited for', async () => {
  // A call of `evaluate` is the sign that the reading took the direct way. Its result is 1,
  // although the list has three items, because `first()` narrows the count.
  const evaluate = vi.spyOn(direct, 'evaluate');
  await direct.locator('li').first().count();
  await expect(evaluate.mock.results[0]?.value).resolves.toBe(1);

  // The wait begins before the element exists and must not settle on the first look.
  const late = direct.locator('#late').waitFor({ state: 'visible' });
  await direct.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<p id="late">Late</p>'));
  await late;
});

test('readings asked for in one turn go to the page together, and none spoils another', async () => {
  const trips = vi.spyOn(devTools, 'send');
  // One reading gives `undefined`, one has an invalid selector, one is asynchronous and starts a
  // microtask later than its neighbours. Each has to get its own outcome, and the six together may
  // cost a single `send`.
  const answers = await Promise.allSettled([
    direct.evaluate('document.querySelectorAll("li").length'),
    direct.evaluate(() => document.querySelector('#nowhere')?.attributes.length),
    direct.evaluate((text: string) => document.querySelector(text)?.id, 'li['),
    Promise.resolve().then(() => direct.evaluate(async (number: number) => number + 1, 1)),
    direct.locator('li').first().textContent(),
    direct.locator('li').count(),
  ]);
  expect(answers).toMatchObject([
    { value: 3 },
    { value: undefined },
    { reason: { message: expect.stringContaining("'li['") } },
    { value: 2 },
    { value: 'One' },
    { value: 3 },
  ]);
  expect(trips).toHaveBeenCalledOnce();
});

test('an answer arrives whole, whatever the page has made of its own types', async () => {
  // Plain JSON would lose much of this: it turns `NaN` and infinity into `null` and drops
  // properties that are `undefined`.
  const data = [undefined, Number.NaN, { height: Number.POSITIVE_INFINITY, name: undefined }, ['"$is"', null]];
  // With this method on the prototype, `JSON.stringify` in the page would write each array as
  // "spoiled".
  await direct.evaluate(() => Object.assign(Array.prototype, { toJSON: () => 'spoiled' }));
  const answer = direct.evaluate((given: unknown) => given, data);
  // The prototype is restored whether the answer succeeds or fails, as later readings use the same
  // tab. The strict comparison also tells a property that is `undefined` from one that is missing.
  await expect(answer.finally(() => direct.evaluate('delete Array.prototype.toJSON'))).resolves.toStrictEqual(data);
});

test('the line goes past the library, which still puts a closed page in words', async () => {
  const tab = await browser.newPage();
  // Inside this test `library` is a DevTools session of a new tab and hides the page of that name
  // used above. The separate tab can be closed without harm to the others.
  const library = await tab.context().newCDPSession(tab);
  const line = directLine(library);
  const libraryTrips = vi.spyOn(library, 'send');
  const request = { expression: '6 * 7' };
  await expect(line.send('Runtime.evaluate', request)).resolves.toMatchObject({ result: { value: 42 } });
  // The number in place of a text is there to make the browser itself refuse, which shows that
  // protocol errors come back as rejections. The cast gets it past the type check.
  await expect(line.send('Runtime.evaluate', { expression: 7 } as never)).rejects.toThrow('Invalid parameters');
  expect(libraryTrips).not.toHaveBeenCalled();

  await tab.close();
  await expect(line.send('Runtime.evaluate', request)).rejects.toThrow('has been closed');
});
