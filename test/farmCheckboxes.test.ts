/*
 * Checks in a real browser that `setCheckboxStateWithMouse` ticks exactly the box it is given,
 * however the markup hides, covers or displaces it. Each case is drawn into one shared tab, and
 * the result is read back from the page itself: which boxes are ticked and, for boxes in rows, how
 * many mouse presses it took.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { setCheckboxStateWithMouse } from '../src/modules/farm/page/checkbox.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';

let browser: Browser;
let tab: Page;

beforeAll(async () => {
  for (const method of ['log', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  // The pace outlives these tests' own variables, so `afterAll` puts it back to 1.
  setHumanPace(50);
  browser = await launchBrowser();
  tab = await browser.newPage();
});
afterAll(async () => {
  setHumanPace(1);
  vi.restoreAllMocks();
  await browser.close();
});

/**
 * The handler ticks `firstChild`, so the input must follow the opening tag without a space. It
 * only sets the tick and never takes it back, so a needless second press shows in the press count
 * alone.
 */
const DRESS = `class="checkboxDress" onclick="if (event.target.type !== 'checkbox') this.firstChild.checked = true"`;

test.each([
  { cell: '<input type="checkbox">', why: 'in a wide cell that is named for it' },
  { cell: '<input type="checkbox" id="same"><label for="same">Tick</label>', why: 'with the id and label of another' },
  { cell: '<label><input type="checkbox" hidden>Tick</label>', why: 'hidden in its label' },
  { cell: `<p ${DRESS}><input type="checkbox" hidden>Tick</p>`, why: 'hidden in what dresses it' },
  {
    cell: `<p ${DRESS} style="position: relative"><input type="checkbox"><i style="position: absolute; inset: 0"></i></p>`,
    why: 'covered by what dresses it',
  },
  ...['position: absolute; left: -9999px', 'position: absolute; clip: rect(0 0 0 0)', 'pointer-events: none'].map(
    (style) => ({
      cell: `<p ${DRESS}><input type="checkbox" style="${style}">Tick</p>`,
      why: `out of reach by ${style}`,
    }),
  ),
])('ticks a box $why with one press', async ({ cell }) => {
  // The middle of three equal rows is the target. With the id `same` in each row, a press on the
  // label would tick the first box, and the expected false, true, false rules that out.
  const row = `<tr class="slot"><td class="checkbox" style="width: 900px; height: 90px">${cell}</td></tr>`;
  await tab.setContent(`<table>${row.repeat(3)}</table>`);
  // Counts presses anywhere in the window, including those that miss the box.
  await tab.evaluate("presses = 0; addEventListener('mousedown', () => { presses += 1 })");
  const page = asGamePage(tab);
  const [, box] = await page.$$('input');
  expect(box && (await setCheckboxStateWithMouse(page, box, true))).toMatchObject({ success: true });
  const ticks = await tab.locator('input').evaluateAll((boxes) => boxes.map((one) => one.matches(':checked')));
  expect(ticks).toEqual([false, true, false]);
  expect(await tab.evaluate('presses')).toBe(1);
});

test('ticks a covered box in the header of a list', async () => {
  // The cover lies over the whole paragraph, so the press lands on it and the handler around it
  // does the ticking. Here no table row or `td.checkbox` surrounds the box.
  const cover = '<i style="position: absolute; inset: 0"></i>';
  await tab.setContent(
    `<div class="farmListHeader"><p ${DRESS} style="position: relative"><input type="checkbox">${cover}</p></div>`,
  );
  const page = asGamePage(tab);
  const box = await page.$('input');
  expect(box && (await setCheckboxStateWithMouse(page, box, true))).toMatchObject({ success: true });
});
