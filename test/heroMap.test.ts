/*
 * Checks how oases on the game map are discovered, refreshed by hovering and read from a single
 * tile, in a practice world shown in a real browser. The checks compare the result a run returns,
 * the knowledge it left in the store, and the presses and requests the world itself recorded. One
 * browser serves all tests, while each map test opens its own world and store. The last test needs
 * no world and feeds hand-written dialog markup to the parser. Pace and input gate outlive a test,
 * so they are reset after each one.
 */
import type { Browser } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { createPageLock } from '../src/core/pageLock.ts';
import { COORDINATES } from '../src/game/frame.ts';
import { tileAt } from '../src/modules/hero/map/map.fixture.ts';
import { extractTileDetailsInPage } from '../src/modules/hero/map/parsers/tileDialog.page.ts';
import { parseTileDetails } from '../src/modules/hero/map/parsers/tileDialog.ts';
import type { TileSourceEvent } from '../src/modules/hero/map/tileSource.ts';
import { closeHeldDialog } from '../src/modules/hero/oases/freshRead.ts';
import { refreshOasesByHover } from '../src/modules/hero/oases/hoverRefresh.ts';
import { OASIS_SETTINGS } from '../src/modules/hero/oases/oases.fixture.ts';
import { TIMING } from '../src/modules/hero/state/hero.fixture.ts';
import type { HeroTiming } from '../src/modules/hero/timing/heroTiming.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { installPageInputGate } from '../src/utils/pageInputGate.ts';
import { distance, mapId, tileAt as worldTileAt } from '../world/model/map.ts';
import { launchBrowser } from './browser.fixture.ts';
import { type MapSetting, openMapWorld } from './heroMap.fixture.ts';

const QUICK = 50;
const EDGES = 'world/scenarios/acrossTheEdges.json';
/** One drag away from home. */
const BOARS_AND_BEARS = { x: -11, y: 10 };
const ON_A_FARM_LIST = { x: -16, y: 5 };
/** Where the map sends no data, the wait for them is cut. */
const NO_DATA: MapSetting = { states: { map: { data: 'never' } }, timings: { passiveResponseTimeoutMs: 50 } };

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());
beforeEach(() => {
  setHumanPace(QUICK);
  for (const level of ['log', 'warn', 'debug'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  setHumanPace(1);
  installPageInputGate(null);
  vi.restoreAllMocks();
});

describe('discovery', () => {
  test.each<MapSetting & { why: string; radiusFields: number; mostClicks: number }>([
    { why: 'from the map’s own data', radiusFields: 7, mostClicks: 40 },
    { why: 'across the edges of the world', scenario: EDGES, radiusFields: 7, mostClicks: 40 },
    { why: 'across the edges without any data', ...NO_DATA, scenario: EDGES, radiusFields: 5, mostClicks: 78 },
    { why: 'on a phone', isPhone: true, radiusFields: 4, mostClicks: 46 },
  ])(
    'finds every oasis $why, and counts what the world saw',
    { timeout: 240_000 },
    async ({ radiusFields, mostClicks, ...setting }) => {
      await using map = await openMapWorld(browser, setting);
      const oasisSettings = { ...OASIS_SETTINGS, radiusFields };
      // The starting value only lets the loop begin. A session that runs out of its own budget
      // returns this code, and the next call resumes from the store; any other code ends the loop,
      // and the expectation after it then rejects all but completion.
      let code = 'OASIS_BUDGET_SESSION';
      while (code === 'OASIS_BUDGET_SESSION') {
        const session = await map.discover({ oasisSettings });
        expect(session.moves).toBeLessThanOrEqual(oasisSettings.movesPerSession);
        expect(session.clicks).toBeLessThanOrEqual(oasisSettings.clicksPerSession);
        code = session.code;
      }
      expect(code).toBe('OASIS_DISCOVERY_COMPLETE');

      const { oasesState, discovery } = map.known();
      const oases = map.world
        .state()
        .tiles.flatMap((tile) => (tile.kind === 'oasis' && distance(map.home, tile) <= radiusFields ? [tile] : []));
      expect(oases.length).toBeGreaterThan(1);
      for (const oasis of oases) {
        // World units are numbered t1 onwards, stored ones u31 onwards, so t7 becomes u37. Units
        // with a count of zero are dropped, because the stored herd is expected to name just the
        // animals present.
        const herd = Object.entries(oasis.animals).flatMap(([unit, count]) =>
          count ? [[`u${30 + Number(unit.slice(1))}`, count]] : [],
        );
        const { kind, animals } = oasesState.oases[mapId(oasis)] ?? {};
        expect([kind, animals]).toEqual(
          oasis.owner ? ['occupied-oasis', null] : ['unoccupied-oasis', Object.fromEntries(herd)],
        );
      }
      expect(discovery.world?.mapIdProven).toBe(true);
      expect(discovery.scans[map.home.id]?.completedAt).toBeTruthy();

      // Compares the counters the code keeps of itself with what the world recorded. It is polled,
      // so a ledger line that arrives just after the run still counts.
      await expect.poll(map.seen).toMatchObject(map.counted());
      expect(map.seen().clicks).toBeLessThanOrEqual(mostClicks);
      expect(map.seen().drags > 0).toBe(!setting.isPhone);
      expect(map.world.ledger.of('press').every(({ trusted }) => trusted)).toBe(true);
    },
  );

  test('sets a map right that opens beside the home', async () => {
    await using map = await openMapWorld(browser, {
      ...NO_DATA,
      states: { map: { data: 'never', middle: 'besideTile' } },
    });
    // A radius of one field keeps the pass short enough to state its moves and clicks exactly, so
    // an extra correction of the map would show.
    const session = await map.discover({ oasisSettings: { ...OASIS_SETTINGS, radiusFields: 1 } });
    expect(session).toMatchObject({ code: 'OASIS_DISCOVERY_COMPLETE', moves: 2, clicks: 4 });
  });

  test('at a person’s pace gives the page to an urgent waiter without sitting out its pause', async () => {
    // The pause after a tile is a full minute. The waiter must get the page within fifteen
    // seconds, so the test fails if the session sleeps the pause out.
    const tilePauseMs: [number, number] = [60_000, 60_000];
    await using map = await openMapWorld(browser, {
      ...NO_DATA,
      pagePace: 1,
      timings: { ...TIMING, ...NO_DATA.timings, tilePauseMs },
    });
    setHumanPace(1);
    const lock = createPageLock();
    const shouldStop = () => (lock.hasWaiterAbove('NORMAL') ? 'OASIS_YIELDED' : null);
    // Started without await, since the session must still hold the lock when the urgent waiter
    // arrives.
    const session = lock.withPageLock(() => map.discover({ shouldStop }), { priority: 'NORMAL' });
    // Waits for the first tile click, so that the request for the page falls after it and not
    // while the map is still opening.
    await expect.poll(() => map.seen().clicks, { timeout: 30_000 }).toBe(1);

    const askedAt = performance.now();
    // The callback runs once the session has let go of the lock. Finding no dialog then shows that
    // the session closed it before yielding.
    expect(await lock.withPageLock(() => map.tab.locator('#tileDetails').count(), { priority: 'CRITICAL' })).toBe(0);
    expect(performance.now() - askedAt).toBeLessThan(15_000);
    expect(await session).toMatchObject({ code: 'OASIS_YIELDED', moves: 1, clicks: 1, observed: 1 });
  });
});

describe('stale counts', () => {
  test('are renewed by hovering, without a press', async () => {
    await using map = await openMapWorld(browser);
    const oasisSettings = { ...OASIS_SETTINGS, radiusFields: 4 };
    expect(await map.discover({ oasisSettings })).toMatchObject({ code: 'OASIS_DISCOVERY_COMPLETE' });
    // Changes the herd behind the code's back. The store still holds the old count, so u37 with 30
    // can get there solely through a new read.
    Object.assign(worldTileAt(map.world.state(), BOARS_AND_BEARS) ?? {}, { animals: { t7: 30 } });
    const { clicks } = map.seen();

    const { oasesState } = map.known();
    // Moves both times of each stored oasis four hours back, which is enough for the two oases in
    // range to count as stale.
    const longAgo = new Date(Date.now() - 4 * 3_600_000).toISOString();
    for (const oasis of Object.values(oasesState.oases))
      Object.assign(oasis, { animalsAt: longAgo, lastCheckedAt: longAgo });
    map.look().store.writeOases(oasesState);

    const session = await map.discover({ oasisSettings });
    expect(session).toMatchObject({
      code: 'OASIS_DISCOVERY_COMPLETE',
      phase: 'hover-refresh',
      staleTargets: 2,
      stillStale: 0,
    });
    expect(map.known().oasesState.oases[mapId(BOARS_AND_BEARS)]?.animals).toEqual({ u37: 30 });
    expect(map.seen().clicks).toBe(clicks);
  });

  test.each<MapSetting & { why: string; end: object }>([
    { why: 'pictures that come late', states: { map: { pictures: 'late' } }, end: { unresolved: 0, moves: 2 } },
    { why: 'no data', ...NO_DATA, end: { code: 'OASIS_TILES_DONE', hovers: 1, unresolved: 1 } },
    {
      why: 'data that contradict themselves',
      states: { map: { data: 'otherCoordinates' } },
      timings: { passiveResponseTimeoutMs: 500 },
      end: { observed: 0, unresolved: 1 },
    },
    { why: 'a phone', isPhone: true, end: { code: 'OASIS_STALE_NO_HOVER', moves: 0 } },
  ])('a hover refresh with $why', async ({ end, ...setting }) => {
    await using map = await openMapWorld(browser, setting);
    // The first read puts the oasis into the store, so the hover refresh has an entry on which to
    // record its attempt.
    await map.readFresh(BOARS_AND_BEARS);
    const target = tileAt(BOARS_AND_BEARS.x, BOARS_AND_BEARS.y);
    const result = await refreshOasesByHover({
      ...map.look(),
      hoverSource: map.tileSources.hoverRefresh,
      targets: [target],
    });
    expect(result).toMatchObject(end);
    // An attempt is stored exactly when a hover took place. The phone returns before hovering and
    // must leave no such mark.
    expect(map.known().oasesState.oases[target.mapId]?.hoverAttemptedAt !== undefined).toBe(result.hovers > 0);
  });
});

describe('a fresh read', () => {
  const READ = {
    fresh: { ok: true, observation: { animals: { u35: 10, u37: 9 }, farmListed: false, distanceFields: 3.2 } },
  };
  // Builds the expectation for a read that failed. halted is null unless given; the two mismatch
  // cases pass their code twice, because there it must appear as the reason for a halt as well.
  const failed = (sourceCode: string, halted: string | null = null) => ({ fresh: { ok: false }, sourceCode, halted });
  /** What comes of a drag must be there when it is looked for. */
  const PATIENT = { recentrePollMs: [1_000, 1_000] } satisfies Partial<HeroTiming>;

  // Each row names just the fields that matter to it. drags 0 with typed 1 means the map was
  // centred by entering coordinates, which is expected where zoom, field size or middle make a
  // drag unfit. Where the drag does not settle in time, clicks must be 0, since a click could then
  // land on another tile.
  test.each<MapSetting & { why: string; result: object; seen: object }>([
    { why: 'the plain map', result: READ, seen: { drags: 1, typed: 0, clicks: 1 } },
    { why: 'late pictures', states: { map: { pictures: 'late' } }, pagePace: 3, result: READ, seen: { clicks: 1 } },
    { why: 'another zoom', states: { map: { zoom: 'far' } }, result: READ, seen: { drags: 0, typed: 1 } },
    { why: 'uneven fields', states: { map: { zoom: 'uneven' } }, result: READ, seen: { drags: 0, typed: 1 } },
    {
      why: 'a middle beside its tile',
      states: { map: { middle: 'besideTile' } },
      result: READ,
      seen: { drags: 0, typed: 1 },
    },
    {
      why: 'a map that sticks',
      states: { map: { drag: 'stuck' } },
      timings: { recentreTimeoutMs: 200 },
      result: { fresh: { code: 'OASIS_FRESHNESS_BUDGET' } },
      seen: { drags: 1, clicks: 0 },
    },
    {
      why: 'a map that glides on',
      states: { map: { drag: 'gliding' } },
      pagePace: 1,
      timings: { ...PATIENT, recentreTimeoutMs: 1 },
      result: { fresh: { code: 'OASIS_FRESHNESS_BUDGET' } },
      seen: { drags: 1, clicks: 0 },
    },
    {
      why: 'a drag taken for a press',
      states: { map: { drag: 'opensDialog' } },
      timings: PATIENT,
      result: failed('OASIS_HOVER_DIALOG_OPENED'),
      seen: { clicks: 1 },
    },
    {
      why: 'two links to the map',
      states: { frame: { heroAndMapLinks: 'twice' } },
      result: failed('OASIS_MAP_NOT_OPENED'),
      seen: { moves: 0 },
    },
    { why: 'a slow dialog', states: { tileDialog: { opening: 'slow' } }, result: READ, seen: { clicks: 1 } },
    {
      why: 'a close that misses',
      states: { tileDialog: { closing: 'missesOnce' } },
      timings: { dialogCloseTimeoutMs: 200 },
      result: { ...READ, sourceCode: 'OASIS_TILES_DONE' },
      seen: { clicks: 1 },
    },
    {
      why: 'no word of farm lists',
      states: { tileDialog: { farmList: 'hidden' } },
      result: { fresh: { observation: { farmListed: null } } },
      seen: { clicks: 1 },
    },
    {
      why: 'another tile’s dialog',
      states: { tileDialog: { tile: 'other' } },
      result: failed('OASIS_GEOMETRY_MISMATCH', 'OASIS_GEOMETRY_MISMATCH'),
      seen: { clicks: 1 },
    },
    {
      why: 'a link to another tile',
      states: { tileDialog: { tile: 'otherInLink' } },
      result: failed('OASIS_MAPID_MISMATCH', 'OASIS_MAPID_MISMATCH'),
      seen: { clicks: 1 },
    },
  ])('on $why leaves no dialog, and only a good one proves the world', async ({ result, seen, ...setting }) => {
    await using map = await openMapWorld(browser, setting);
    const answer = await map.readFresh(BOARS_AND_BEARS);
    expect(answer).toMatchObject(result);
    await expect.poll(map.seen).toMatchObject(seen);
    expect(await map.tab.locator('#tileDetails').count()).toBe(0);
    // Strict equality: a good read must set the flag to true, and a failed one must leave it at
    // false, not merely absent.
    expect(map.known().discovery.world?.mapIdProven).toBe(answer.fresh?.ok);
  });

  test('holds the dialog for a send, and presses nothing while input is refused', async () => {
    await using map = await openMapWorld(browser);
    const held = await map.readFresh(ON_A_FARM_LIST, { keepDialogOpen: () => true });
    expect(held).toMatchObject({ dialogHeld: true, fresh: { observation: { farmListed: true } } });
    expect(await map.tab.locator('#tileDetails').count()).toBe(1);

    // Refuses all input but the closing of an identified dialog. So the held dialog can still be
    // closed, while the next read cannot even open the map.
    installPageInputGate({ isBlocked: ({ identifiedDialogClose }) => !identifiedDialogClose });
    await closeHeldDialog(map.tileSource, held);
    expect(await map.tab.locator('#tileDetails').count()).toBe(0);
    expect(await map.readFresh(BOARS_AND_BEARS)).toMatchObject(failed('OASIS_MAP_NOT_OPENED'));
    await expect.poll(map.seen).toMatchObject({ moves: 2, clicks: 1 });
  });

  test('presses no other tile while a dialog is held', async () => {
    await using map = await openMapWorld(browser);
    const { x, y } = BOARS_AND_BEARS;
    // Two clicks are allowed for two neighbouring tiles, so it cannot be the budget that stops the
    // pass after the first one.
    const request = { center: { x, y }, tiles: [tileAt(x, y), tileAt(x + 1, y)], budget: { moves: 3, clicks: 2 } };
    const events: TileSourceEvent[] = [];
    const pass = map.tileSource.describeTiles({ ...request, shouldStop: () => null, keepDialogOpen: () => true });
    for await (const event of pass) events.push(event);
    expect(events.slice(-2)).toMatchObject([{ dialogHeld: true }, { code: 'OASIS_DIALOG_STATE_UNPROVEN' }]);
    expect(map.seen().clicks).toBe(1);
  });

  test('drags no control that lies over the map', async () => {
    await using map = await openMapWorld(browser);
    // An init script runs in documents loaded later, so it must be added before the read opens the
    // map. The timer lays a full-size element over the map once its picture is there, and again
    // whenever that element is gone.
    await map.tab.addInitScript(() => {
      const outline = '<div id="outline" style="position:absolute;inset:0"></div>';
      setInterval(() => {
        if (!document.querySelector('#outline')) {
          document.querySelector('#mapContainer:has(img.image)')?.insertAdjacentHTML('beforeend', outline);
        }
      }, 5);
    });
    expect(await map.readFresh(BOARS_AND_BEARS)).toMatchObject({ fresh: { ok: false } });
    expect(map.world.ledger.of('press').filter(({ element }) => element.includes('outline'))).toEqual([]);
  });

  test('does not press a control that lies over its tile', async () => {
    await using map = await openMapWorld(browser, { isPhone: true });
    // A phone cannot drag, so it centres the map through the form. The submit event lays the cover
    // over the map at that moment: the map has been moved, yet the tile must not be clicked.
    await map.tab.addInitScript(() =>
      document.addEventListener('submit', () => {
        const outline = '<div id="outline" style="position:absolute;inset:0"></div>';
        document.querySelector('#mapContainer')?.insertAdjacentHTML('beforeend', outline);
      }),
    );
    expect(await map.readFresh(BOARS_AND_BEARS)).toMatchObject(failed('OASIS_CLICK_FAILED'));
    expect(map.counted()).toEqual({ moves: 2, clicks: 0 });
  });
});

test('the tile dialog is read by its markup, in any language', async () => {
  const RAID = '<div class="options"><a href="build.php?targetMapId=94047&eventType=4&tt=2&gid=16#x">Raubzug</a></div>';
  const OWNER = '<table id="village_info"><tr><th>Besitzer</th></tr><tr><td>7 Felder</td></tr></table>';
  const NONE = '<tr><td colspan="3">keine</td></tr>';
  const animal = (unit: string, count: string) =>
    `<tr><td class="ico"><img class="unit ${unit}"></td><td class="val">${count}</td></tr>`;
  const troops = (rows: string, more = '') => `<table id="troop_info" ${more}>${rows}</table>`;
  // The percentage is wrapped in invisible direction marks, and another icon stands before the
  // real one, so the parser has to strip the marks and find the class that names a resource.
  const bonus = (icon: string) =>
    `<table id="distribution"><tr><td><i class="x"></i><i class="${icon}"></i></td><td class="val">\u202d50\u202c %</td></tr></table>`;
  const away = (text: string) => `<table><tr><td class="bold">${text}</td></tr></table>`;
  const list = (...handlers: string[]) =>
    handlers.map((handler) => `<a id="crud-raidlist-button" onclick="${handler}"></a>`).join('');
  // animals tells two things apart: an empty object is a proven empty oasis, null a table that
  // could not be read with certainty. Contradictions give null or unknown, such as one unit listed
  // twice, or an owner beside a raid link. Two distances that agree, 7 Felder and 7.0 fields, give
  // 7, whereas 7 beside 8 gives null.
  const cases: [classes: string, head: string, tables: string, seen: object][] = [
    [
      'oasis oasis-2',
      RAID,
      troops(animal('u40', '\u202d3\u202c')) + bonus('r4'),
      {
        y: -34,
        linkMapId: 94_047,
        typeClass: 'oasis-2',
        animals: { u40: 3 },
        bonus: [{ resource: 'crop', percent: 50 }],
      },
    ],
    ['oasis', RAID, troops(animal('u31', '9'), 'class="rep"') + troops(animal('u32', '1')), { animals: { u32: 1 } }],
    ['oasis', RAID, troops(`${NONE}<tr><td><a href="?screen=combatSimulator"></a></td></tr>`), { animals: {} }],
    ['oasis', RAID, troops(NONE + animal('u31', '1')), { animals: null }],
    ['oasis', RAID, troops('<tr><td><b>?</b></td></tr>'), { animals: null }],
    ['oasis', RAID, troops(animal('u31', '1,200')), { animals: { u31: 1_200 } }],
    ['oasis', RAID, troops(animal('u31', '1') + animal('u31', '1')), { animals: null }],
    ['oasis', RAID, `<div>${troops(NONE)}</div>${bonus('r5')}`, { animals: null, bonus: null }],
    ['oasis', '', OWNER, { kind: 'occupied-oasis', distanceFields: 7 }],
    ['oasis', RAID, OWNER, { kind: 'unknown' }],
    ['oasis', RAID.replace('eventType=4', 'eventType=40'), '', { kind: 'unknown', linkMapId: null }],
    ['village', '', bonus('r1'), { kind: 'abandoned-valley', bonus: null }],
    ['village', '', bonus('r1') + troops(NONE), { kind: 'unknown' }],
    ['village', '', OWNER + away('7.0 fields') + away('3 alte Felder'), { kind: 'village', distanceFields: 7 }],
    ['village', '', OWNER + away('8 Felder'), { distanceFields: null }],
    ['oasis', list('SLOT_DIALOG_TYPE_CREATE', 'SLOT_DIALOG_TYPE_EDIT'), '', { farmListed: true }],
    ['oasis', list('handleRemoveVillageFromFarmLists()'), '', { farmListed: true }],
    ['oasis', '<p class="farmListDetails"></p>', '', { farmListed: true }],
  ];

  const tab = await browser.newPage();
  // The digits come with brackets, direction marks and a true minus sign, U+2212. The y must still
  // be read as -34, which the first case checks.
  const place =
    '<b class="coordinates"><b class="coordinateX">(12</b><b class="coordinateY">\u202d\u2212\u202d34)</b></b>';
  for (const [classes, head, tables, seen] of cases) {
    await tab.setContent(
      `<div id="tileDetails" class="${classes}">${place}${head}<div id="map_details">${tables}</div></div>`,
    );
    // The extractor runs inside the page, where nothing from this module is in scope, so
    // COORDINATES is passed in as its argument.
    const observation = parseTileDetails(
      await tab.locator('#tileDetails').evaluate(extractTileDetailsInPage, COORDINATES),
      {
        observedAt: '',
      },
    );
    // Spreading seen over the observation checks just the named fields, but each in full.
    // toMatchObject would not do here: an expected animals of {} would match a herd as well.
    expect(observation, head + tables).toEqual({ ...observation, ...seen });
  }
  await tab.close();
});
