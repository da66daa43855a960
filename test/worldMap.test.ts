/*
 * Checks the map and the adventure list of the practice world with real pointer moves, drags and
 * presses. openMap() builds on open() and hands a test its tools, which turn fields into screen
 * points, drag, read the coordinate inputs and count the requests for tiles. The map's position is
 * read in two independent ways, from the inputs and from the pictures on the screen, so that one
 * cannot hide an error in the other. The last tests switch on awkward behaviour, such as a drag
 * that opens a dialog.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { mapId } from '../world/model/map.ts';
import type { Point } from '../world/model/types.ts';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeWorld, type PracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

const MAP_DATA = '/api/v1/map/position';
/**
 * Width and height of one field on the screen; at() relies on it, so a drag of 60 pixels stands
 * for one field.
 */
const FIELD_PX = 60;
/** Longer than the map waits before it takes the pointer for resting. */
const REST_MS = 600;
/**
 * Where at(1, 3) points when the map opens at -12|7: one to the right and three up.
 */
const BOARS_AND_BEARS = { x: -11, y: 10 };

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/** Enters the world and presses a link of its header. */
async function open(link: string, scenario: Scenario = {}): Promise<{ world: PracticeWorld; page: Page }> {
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario } });
  const page = await openSignedIn(browser, world);
  await page.click(link);
  return { world, page };
}

async function openMap(scenario: Scenario = {}) {
  const opened = await open('#navigation a.map', scenario);
  const { world, page } = opened;
  await page.waitForSelector('#mapContainer img.image');
  // Measured once and kept by at(), so its points hold only while the map's box stays in place.
  const area = await page.locator('#mapContainer').boundingBox();
  if (!area) throw new Error('no map');
  /** The screen point so many fields right of and above the map's middle. */
  const at = (right: number, up: number): Point => ({
    x: area.x + area.width / 2 + right * FIELD_PX,
    y: area.y + area.height / 2 - up * FIELD_PX,
  });
  const drag = async (from: Point, to: Point) => {
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    // The steps in between make it a real drag rather than one jump.
    await page.mouse.move(to.x, to.y, { steps: 12 });
    await page.mouse.up();
  };
  const middle = async () => [await page.inputValue('#xCoordInputMap'), await page.inputValue('#yCoordInputMap')];
  // Counted from the world's ledger and by address, so loading pictures does not raise the number.
  const requests = () => world.ledger.of('request').filter(({ address }) => address === MAP_DATA).length;
  return { ...opened, at, drag, middle, requests };
}

/** The tile that the pictures show under the map's middle, as a reader of the page reckons it. */
const pictureUnderMiddle = (page: Page) =>
  page.evaluate(() => {
    const area = document.querySelector('#mapContainer')?.getBoundingClientRect();
    if (!area) return null;
    const [x, y] = [area.left + area.width / 2, area.top + area.height / 2];
    // Returns a list on purpose: one entry means exactly one picture there, none means a gap, two
    // mean an overlap.
    const found = [...document.querySelectorAll<HTMLImageElement>('#mapContainer img.image')].flatMap((picture) => {
      // The last part of the picture's address holds its outermost tiles, in the order left,
      // bottom, right, top; minus signs count.
      const [left = 0, bottom = 0, right = 0, top = 0] = (picture.src.split('/').at(-1)?.match(/-?\d+/g) ?? []).map(
        Number,
      );
      const box = picture.getBoundingClientRect();
      // The left and top edges belong to a picture, the right and bottom ones do not, so a point
      // on a shared edge is counted once.
      const isUnder = x >= box.left && x < box.right && y >= box.top && y < box.bottom;
      // A picture still loading or broken shows no tile, so it is left out and a polling test
      // keeps waiting.
      if (!isUnder || !picture.complete || picture.naturalWidth === 0) return [];
      // Tile n reaches from n - 0.5 to n + 0.5. For a picture of tiles -20 to -11 that is 600
      // pixels wide, a point 510 pixels in gives -20.5 + 0.85 * 10 = -12. Downwards y falls, so it
      // is taken from the top.
      return [
        {
          x: left - 0.5 + ((x - box.left) / box.width) * (right - left + 1),
          y: top + 0.5 - ((y - box.top) / box.height) * (top - bottom + 1),
        },
      ];
    });
    // Hundredths remove floating-point noise but still show a shift of one pixel, about 0.017 of a
    // field.
    return found.map((place) => [Math.round(place.x * 100) / 100, Math.round(place.y * 100) / 100]);
  });

test('the map follows the hand, and asks for tiles once while the pointer rests', async () => {
  const { page, at, drag, middle, requests } = await openMap();
  await expect.poll(() => pictureUnderMiddle(page)).toEqual([[-12, 7]]);
  expect(await middle()).toEqual(['-12', '7']);
  await page.waitForTimeout(REST_MS);
  // The pointer has not been on the map yet, so waiting alone must not ask for tiles.
  expect(requests()).toBe(0);

  // Listening starts before the move, or a quick answer could be missed.
  const answered = page.waitForResponse((response) => new URL(response.url()).pathname === MAP_DATA);
  await page.mouse.move(at(1, 3).x, at(1, 3).y);
  const { tiles } = await (await answered).json();
  expect(tiles).toHaveLength(99);
  // A tenth of a field is six pixels and stays on the same tile, so the tip must come from data
  // already there, without a second request.
  await page.mouse.move(at(1, 2.9).x, at(1, 2.9).y);
  expect(await page.locator('#mapTip').innerText()).toContain('Unoccupied oasis');
  await page.waitForTimeout(REST_MS);
  expect(requests()).toBe(1);

  // The hand goes three fields right and one down, so the middle goes three left and one up: from
  // -12|7 to -15|8.
  await drag(at(-2, -1), at(1, -2));
  await expect.poll(() => pictureUnderMiddle(page)).toEqual([[-15, 8]]);
  expect(await middle()).toEqual(['-15', '8']);
  await page.waitForTimeout(REST_MS);
  expect(requests()).toBe(2);
  // Letting go after a drag must not count as a press on a tile.
  expect(await page.locator('#tileDetails').count()).toBe(0);
  await page.context().close();
});

test('a tile leads to the send form, and the hero goes where it says', async () => {
  const { world, page, at } = await openMap();
  await page.mouse.click(at(1, 3).x, at(1, 3).y);
  await page.waitForSelector('#tileDetails');
  await page.click('.dialogCancelButton');
  // Counted without waiting, so the dialog must be gone as soon as the press returns.
  expect(await page.locator('.dialogOverlay').count()).toBe(0);

  await page.mouse.click(at(1, 3).x, at(1, 3).y);
  await page.click('.options a[href*="eventType=4"]');
  // The form must carry the id of the tile that was pressed, which ties at(1, 3) to the place in
  // the constant.
  expect(new URL(page.url()).searchParams.get('targetMapId')).toBe(String(mapId(BOARS_AND_BEARS)));
  await page.click('td:has(.uhero) a');
  await page.click('#ok');
  await page.click('#confirmSendTroops');
  await page.waitForSelector('.outRaid');
  expect(await page.locator('.heroStatus i').getAttribute('class')).toBe('heroRunning');

  await page.click('#heroImageButton');
  await page.click('.tabItem:nth-child(2)');
  await page.waitForURL(`${world.worldUrl}/hero/attributes`);
  expect(await page.locator('.heroState a').first().getAttribute('href')).toBe('/karte.php?x=-11&y=10');
  const before = await page.locator('.timerReact').innerText();
  // Any change of the text will do: it proves that the countdown runs on the open page.
  await page.waitForFunction((text) => document.querySelector('.timerReact')?.textContent !== text, before);
  await page.context().close();
});

test('typed coordinates and drags cross the edges of the world', async () => {
  const { page, at, drag, middle } = await openMap();
  await page.fill('#xCoordInputMap', '200');
  await page.fill('#yCoordInputMap', '-200');
  await page.click('#mapCoordEnter button');
  await expect.poll(() => pictureUnderMiddle(page)).toEqual([[200, -200]]);
  expect(await middle()).toEqual(['200', '-200']);
  // Two fields left and two up move the middle to 202|-202. Coordinates run from -200 to 200, 401
  // in all, so this wraps to -199|199.
  await drag(at(1, -1), at(-1, 1));
  expect(await middle()).toEqual(['-199', '199']);
  await expect.poll(() => pictureUnderMiddle(page)).toEqual([[-199, 199]]);
  await page.context().close();
});

test('an adventure starts in place, and the list knows the hero is away', async () => {
  const { world, page } = await open('a.layoutButton.adventure');
  await page.waitForSelector('.adventureList');
  await page.locator('.explore').nth(2).click();
  await page.waitForSelector('#heroAdventure > .adventureStarted.cave');
  expect(await page.locator('.adventureList').count()).toBe(0);
  expect(world.state().adventures.map(({ place }) => place)).not.toContain('cave');

  await page.reload();
  await page.waitForSelector('.adventureList');
  // The list is back after the reload, but with the hero away none of its buttons may be pressed.
  expect(await page.locator('.explore:enabled').count()).toBe(0);
  await page.context().close();
});

test('a drag may be taken for a press, a dialog may miss its first press, and data may be scarce', async () => {
  const switches = { map: { drag: 'opensDialog', data: 'scarce' }, tileDialog: { closing: 'missesOnce' } } as const;
  const { page, at, drag, requests } = await openMap({ switches });
  await page.mouse.move(at(1, 1).x, at(1, 1).y);
  // The first request must be in before the drag, or it could arrive later and blur the count
  // below.
  await expect.poll(requests).toBe(1);
  await drag(at(1, 1), at(-1, 1));
  await page.click('.dialogCancelButton');
  await page.waitForTimeout(REST_MS);
  // The first press on the cancel button was missed, so the dialog is still open, and resting has
  // asked for nothing more.
  expect([await page.locator('#tileDetails').count(), requests()]).toEqual([1, 1]);
  await page.click('.dialogCancelButton');
  await page.waitForSelector('.dialogOverlay', { state: 'detached' });
  await page.context().close();
});

test('an adventure may move away under the pointer', async () => {
  const { page } = await open('a.layoutButton.adventure', { switches: { adventures: { rows: 'moving' } } });
  const places = () => page.locator('td.place').allInnerTexts();
  await page.waitForSelector('.adventureList');
  const [first, ...others] = await places();
  await page.locator('.explore').first().hover();
  // Hovering alone sends the first row to the end: a, b, c becomes b, c, a, and another adventure
  // now lies under the pointer.
  await expect.poll(places).toEqual([...others, first]);
  await page.context().close();
});
