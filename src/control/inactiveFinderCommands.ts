/*
 * Serves the finder of inactive farms: one command computes the filtered view from cached world
 * data, the other opens a map tile in the browser. Both read the same world data service, and
 * neither asks it here to fetch anything. Failures to open come back as codes, so the caller can
 * tell a missing host from a bad coordinate.
 */
import type { InactiveFinderView } from '../modules/farm/inactive/finderTypes.ts';
import { computeInactiveFinderView } from '../modules/farm/inactive/finderView.ts';
import type { OwnVillage } from '../modules/farm/inactive/ownWorld.ts';
import type { WorldInactiveDataService, WorldInactivePublicState } from '../modules/farm/inactive/worldDataService.ts';
import { mapIdOf } from '../utils/worldMap.ts';

export type InactiveFinderAnswer = { data: WorldInactivePublicState; view: InactiveFinderView };

export type OpenTileAnswer = { ok: true } | { ok: false; code: string };

export type InactiveFinderCommandDeps = {
  worldData: Pick<WorldInactiveDataService, 'getPublicState' | 'getCachedResponse'>;
  getOwnVillages(): readonly OwnVillage[];
  isPractice: boolean;
  openInBrowser(url: string): Promise<boolean>;
};

export function createInactiveFinderCommands(deps: InactiveFinderCommandDeps) {
  // Both functions are called without their object from here on, so an implementation must not
  // rely on "this".
  const { getPublicState, getCachedResponse } = deps.worldData;

  return {
    getFarmInactiveFinder({ filters }: { filters: unknown }): InactiveFinderAnswer {
      const data = getPublicState();
      // The host comes from the same public state that is returned as data, so the view and the
      // state beside it speak of one world.
      const world = { response: getCachedResponse(), worldHost: data.host, ownVillages: deps.getOwnVillages() };
      return { data, view: computeInactiveFinderView({ ...world, filters, nowMs: Date.now() }) };
    },

    /** The address is made of a checked host and two whole numbers, and of nothing that the page says. */
    async openFarmInactiveTile(x: number, y: number): Promise<OpenTileAnswer> {
      const { host } = getPublicState();
      if (!host) return { ok: false, code: 'farm-inactive-host-invalid' };
      // The radius has to be known before the coordinates can be judged, so this check comes
      // first. A radius of 0 counts as unknown too.
      const mapRadius = getCachedResponse()?.mapRadius;
      if (!mapRadius) return { ok: false, code: 'farm-inactive-map-unknown' };
      // The number types bind no caller at run time. This check keeps a value such as '1&z=2' out
      // of the address built below.
      if (mapIdOf(x, y, mapRadius) === null) return { ok: false, code: 'farm-inactive-coordinates-invalid' };
      // Outside the bot's own browser, the practice world's address leads to somebody else.
      if (deps.isPractice) return { ok: false, code: 'farm-inactive-practice' };
      const isOpen = await deps.openInBrowser(`https://${host}/karte.php?x=${x}&y=${y}`);
      return isOpen ? { ok: true } : { ok: false, code: 'farm-inactive-open-failed' };
    },
  };
}
