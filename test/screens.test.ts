/*
 * Opens the control page of a built preview in a real browser and expects to find no flaws, once
 * for each chosen look. The browser and the preview are shared by the whole run, while each look
 * gets its own context, page and list of errors. A test goes to a screen through `open`, presses
 * its way further in where needed, and compares the flaws found, together with the errors
 * collected meanwhile, with an empty list. The tests of one look share its page, so a dialog left
 * open by one would stand in the way of the next.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { buildPreview, openControlPage, type Preview } from '../ui/preview/openControlPage.mjs';
import { VIEWS, type ViewName } from '../ui/shell/views.ts';
import { launchBrowser } from './browser.fixture.ts';
import { findFlaws, installAxe } from './screens.fixture.ts';

/**
 * Two widths, schemes, languages and states make 2 × 2 × 2 × 2 = 16 looks. The name joins them in
 * this fixed order, and `USUAL_LOOKS` picks by the exact text, so both must change together.
 */
const ALL_LOOKS = ([390, 1280] as const).flatMap((width) =>
  (['light', 'dark'] as const).flatMap((colorScheme) =>
    (['uk', 'de'] as const).flatMap((language) =>
      (['unknown', 'calm'] as const).map((state) => {
        return { name: `${width} ${colorScheme} ${language} ${state}`, width, colorScheme, language, state };
      }),
    ),
  ),
);
/** Each width, scheme, language and state is among them. `EVERY_LOOK=1` takes all sixteen. */
const USUAL_LOOKS = ['390 dark de calm', '1280 light uk calm', '390 light uk unknown'];
/**
 * Any non-empty value takes all sixteen, even `0`.
 */
const LOOKS = ALL_LOOKS.filter(({ name }) => process.env.EVERY_LOOK || USUAL_LOOKS.includes(name));

const SCREEN = '.view.active';
/**
 * An overlay that carries `modal-hidden` doesn't match, so a count of 0 means closed, whether the
 * overlay is hidden or removed.
 */
const DIALOG = '.tl-overlay:not(.modal-hidden)';

type Opening = [name: string, screen: ViewName, presses: string[]];

/** What only a press brings to light. */
const CARDS: Opening[] = [
  ['a candidate', 'farm', ['#farmTabCandidates', '.tl-candidate-opener']],
  ['a direct plan', 'build', ['#buildPageSlotGrid button', '#buildDirectPanelActions button']],
  [
    'a template plan',
    'build',
    ['#buildPageOpenTemplates', '#buildTemplateEditorList button', '#buildTemplateEditorQueueTemplate'],
  ],
  ['a change that waits to be saved', 'attackProtection', ['#attackProtectionCardDetectionToggle']],
  ['the diagnostics', 'build', ['#buildPageAdvanced > summary']],
];
/**
 * The opener is the element that must have the focus after Escape. Left out, it is the last press;
 * the template editor names its own, because its last press is a button in a list.
 */
const DIALOGS: [...Opening, opener?: string][] = [
  ['the slot panel', 'build', ['#buildPageSlotGrid button']],
  ['the chooser', 'build', ['#buildPageSlotGrid .is-empty']],
  ['the slot map', 'build', ['#buildPageOpenSlotMap']],
  ['a step', 'queue', ['#queueTabActive', '.queue-step-row']],
  [
    'the template editor',
    'build',
    ['#buildPageOpenTemplates', '#buildTemplateEditorList button'],
    '#buildPageOpenTemplates',
  ],
];
/** These wait for an answer, so only a button closes them. */
const INSISTENT_DIALOGS: [...Opening, closer: string][] = [
  ['a question', 'queue', ['#queueClearButton'], '#modalCancel'],
];

let browser: Browser;
let preview: Preview;

beforeAll(async () => {
  [browser, preview] = await Promise.all([launchBrowser(), buildPreview()]);
});
afterAll(async () => {
  await browser.close();
  preview.remove();
});

describe.each(LOOKS)('$name', ({ width, colorScheme, language, state }) => {
  const errors: string[] = [];
  let page: Page;

  beforeAll(async () => {
    // Without motion no colour is measured halfway.
    const context = await browser.newContext({
      viewport: { width, height: 800 },
      colorScheme,
      reducedMotion: 'reduce',
    });
    // Both listeners are set before the page opens, so errors thrown while it loads are caught
    // too.
    context.on('weberror', (thrown) => errors.push(String(thrown.error())));
    context.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
    page = await openControlPage(context, preview, { state, language });
    await installAxe(page);
    // Vitest runs a function returned from `beforeAll` once the tests of this look are done.
    return () => context.close();
  });

  test('frame is fit to be seen', async () => {
    // `splice(0)` empties the list as it reads it, so an error is reported by one test and not
    // again by those after it.
    expect([...(await findFlaws(page, 'html')), ...errors.splice(0)]).toEqual([]);
  });

  test.each(Object.keys(VIEWS))('%s is fit to be seen', async (screen) => {
    await open(page, screen);
    expect([...(await flawsOfEveryTab(page)), ...errors.splice(0)]).toEqual([]);
  });

  // For this state no dialog or card test is even registered; only the frame and the screens are
  // looked at.
  if (state === 'unknown') return;

  test.each(DIALOGS)(
    '%s is fit to be seen, and Escape leads back',
    async (_, screen, presses, opener = presses.at(-1)) => {
      await open(page, screen, presses);
      // Escape goes to whatever has the focus, so it must have moved into the dialog first.
      await page.locator(`${DIALOG}:focus-within`).waitFor();
      const flaws = await findFlaws(page, DIALOG);
      // The flaws are gathered while the dialog is open but judged after the key, so a flaw alone
      // doesn't leave the dialog open for the next test.
      await page.keyboard.press('Escape');
      expect([...flaws, ...errors.splice(0)]).toEqual([]);
      expect(await page.locator(DIALOG).count()).toBe(0);
      expect(await page.locator(`${opener}:focus`).count()).toBe(1);
    },
  );

  test.each(INSISTENT_DIALOGS)(
    '%s is fit to be seen, and Escape leaves it open',
    async (_, screen, presses, closer) => {
      await open(page, screen, presses);
      await page.locator(`${DIALOG}:focus-within`).waitFor();
      const flaws = await findFlaws(page, DIALOG);
      await page.keyboard.press('Escape');
      // This also proves that Escape closed nothing: a click on a hidden button would wait in
      // vain.
      await page.locator(closer).click();
      expect([...flaws, ...errors.splice(0)]).toEqual([]);
      expect(await page.locator(DIALOG).count()).toBe(0);
    },
  );

  test.each(CARDS)('%s is fit to be seen', async (_, screen, presses) => {
    await open(page, screen, presses);
    expect([...(await findFlaws(page, SCREEN)), ...errors.splice(0)]).toEqual([]);
  });
});

async function open(page: Page, screen: string, presses: readonly string[] = []): Promise<void> {
  // In a narrow window the sidebar is shut.
  await page.locator(`.nav-item[data-view="${screen}"]`).dispatchEvent('click');
  // A click waits for its target, so a later selector may name what an earlier press brings up.
  for (const selector of presses) await page.locator(selector).first().click();
}

/** A tab may bring tabs of its own, which stand after it: the last unseen one is the innermost. */
async function flawsOfEveryTab(page: Page): Promise<string[]> {
  const flaws = new Set<string>();
  const seen = new Set<string>();
  for (;;) {
    for (const flaw of await findFlaws(page, SCREEN)) flaws.add(flaw);
    const tabs = await page
      .locator(`${SCREEN} [role="tab"]:visible:enabled`)
      .evaluateAll((buttons) => buttons.map(({ id, ariaSelected }) => ({ id, isShown: ariaSelected === 'true' })));
    // A shown tab needs no click, as its flaws were collected just above.
    for (const { id, isShown } of tabs) if (isShown) seen.add(id);
    // The tabs are read anew in each round. With A shown and B beside it, B is clicked; if B
    // brings B1, already shown, and B2, then B2 is next, and after it none is left.
    const next = tabs.findLast(({ id }) => !seen.has(id));
    if (!next) return [...flaws];
    // Marked before the click, so that a tab that never reports itself as shown isn't chosen again
    // and the loop ends.
    seen.add(next.id);
    await page.locator(`#${next.id}`).dispatchEvent('click');
  }
}
