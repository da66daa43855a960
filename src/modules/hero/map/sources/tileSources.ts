/*
 * Wires tile sources to a game page. Discovery gets a click source and a hover source over one
 * shared adapter, while a fresh read gets a click source with an adapter of its own.
 */
import type { GamePage } from '../../../../utils/gamePage.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { createMapPageAdapter } from '../page/mapPageAdapter.ts';
import type { ClickTileSource, HoverTileSource } from '../tileSource.ts';
import { createClickTileSource } from './clickTileSource.ts';
import { createHoverTileSource } from './hoverTileSource.ts';

export type DiscoveryTileSources = { tileDialogs: ClickTileSource; hoverRefresh: HoverTileSource };

/** Both listen for the map's own data. */
export function createDiscoveryTileSources(page: GamePage, timings: HeroTiming): DiscoveryTileSources {
  // Only the adapter waits for the passive response time; both sources below still get the timings
  // unchanged.
  const adapter = createMapPageAdapter(page, {
    timings: { ...timings, responseTimeoutMs: timings.passiveResponseTimeoutMs },
  });
  return {
    tileDialogs: createClickTileSource({ adapter, timings, passiveMapPosition: true }),
    hoverRefresh: createHoverTileSource({ adapter, timings }),
  };
}

/** Before a send only the oasis's own dialog counts. */
export function createFreshReadTileSource(page: GamePage, timings: HeroTiming): ClickTileSource {
  // Unlike discovery, this one keeps the ordinary response timeout and does not ask for a passive
  // map position.
  return createClickTileSource({ adapter: createMapPageAdapter(page, { timings }), timings });
}
