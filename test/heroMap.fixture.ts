/*
 * Opens a practice world in a signed-in browser tab and hands map tests the tools to run oasis
 * discovery and fresh tile reads against it. Both share one page, one set of timings and one test
 * store, and they take their state from that store at the start of each call. What the code
 * believes comes from the store, what really happened comes from the world's ledger, so a test can
 * hold one against the other. The caller disposes of the result.
 */
import type { Browser } from 'playwright-core';
import { tileAt } from '../src/modules/hero/map/map.fixture.ts';
import { createDiscoveryTileSources, createFreshReadTileSource } from '../src/modules/hero/map/sources/tileSources.ts';
import { type DiscoverySessionOptions, runOasisDiscoverySession } from '../src/modules/hero/oases/discoverySession.ts';
import { type FreshReadOptions, readFreshOasis } from '../src/modules/hero/oases/freshRead.ts';
import { readMapKnowledge } from '../src/modules/hero/oases/freshReadState.ts';
import { OASIS_SETTINGS } from '../src/modules/hero/oases/oases.fixture.ts';
import { openTestStore, TIMING } from '../src/modules/hero/state/hero.fixture.ts';
import type { HeroTiming } from '../src/modules/hero/timing/heroTiming.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import type { Coordinates } from '../src/utils/worldMap.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { openSignedIn } from './signedIn.fixture.ts';

export type MapSetting = {
  scenario?: Scenario | string;
  states?: StatePatch;
  timings?: Partial<HeroTiming>;
  pagePace?: number;
  /** A page that can neither hover nor drag nor listen. */
  isPhone?: boolean;
};

/** A world with its map tools, and empty state files. */
export async function openMapWorld(browser: Browser, setting: MapSetting = {}) {
  const { scenario = {}, states = {}, pagePace = 20, isPhone = false } = setting;
  const world = createPracticeWorld({ scenario, pagePace });
  world.switches.set(states);
  const tab = await openSignedIn(browser, world);
  const page = asGamePage(tab);
  // Set on the page object before the tile sources are built from it, so both get a page without
  // these abilities.
  if (isPhone) Object.assign(page, { capabilities: { hover: false, mouseDrag: false, networkResponses: false } });
  // Later entries win, so a test's own timings override the short poll, which in turn overrides
  // the shared value.
  const timings: HeroTiming = { ...TIMING, recentrePollMs: [15, 25], ...setting.timings };

  const files = openTestStore();
  const { store } = files;
  const villages = world
    .state()
    .villages.map(({ id, name, x, y }) => ({ id: String(id), name, x, y, isCapital: false }));
  const [home] = villages;
  if (!home) throw new Error('The world has no village.');
  // Throws on an unreadable store, so a test stops there instead of comparing nulls.
  const known = () => {
    const knowledge = readMapKnowledge(store);
    if (!knowledge) throw new Error('The state files are unreadable.');
    return knowledge;
  };
  // State is read anew at each call. That is how a second session goes on from what the first one
  // stored.
  const look = () => ({ home, store, oasisSettings: OASIS_SETTINGS, state: known(), shouldStop: () => null });
  const tileSources = createDiscoveryTileSources(page, timings);
  const tileSource = createFreshReadTileSource(page, timings);
  const requests = (address: string) =>
    world.ledger.of('request').filter((line) => line.address.startsWith(address)).length;
  const presses = (element: RegExp) => world.ledger.of('press').filter((line) => element.test(line.element)).length;

  return {
    world,
    tab,
    home,
    known,
    look,
    tileSources,
    tileSource,
    discover: (changes: Partial<DiscoverySessionOptions> = {}) =>
      runOasisDiscoverySession({
        ...look(),
        tileSources,
        villages,
        villageIndex: null,
        animalsStaleHours: TIMING.animalsStaleHours,
        homeVillageId: home.id,
        scanVillageId: null,
        ...changes,
      }),
    readFresh: ({ x, y }: Coordinates, changes: Partial<FreshReadOptions> = {}) =>
      readFreshOasis({ ...look(), tileSource, target: tileAt(x, y), ...changes }),
    /** What the world saw. The browser ends a drag with a click too; only a press asks for a dialog. */
    seen() {
      const clicks = requests('/map/tile');
      const opened = presses(/^a\.map\b/);
      const typed = presses(/^button$/);
      // A press on the map may be a drag or a tile click, and only a click requests tile details.
      // Three such presses with one request therefore make two drags.
      const drags = presses(/^(img\.image|div#mapContainer)/) - clicks;
      return { clicks, drags, typed, moves: opened + drags + typed };
    },
    counted: () => ({ moves: known().discovery.moves.count, clicks: known().discovery.clicks.count }),
    async [Symbol.asyncDispose]() {
      files[Symbol.dispose]();
      await tab.context().close();
    },
  };
}
