/*
 * Builds the tiles, sightings and map views that tests start from, so that each test states just
 * what differs.
 */
import { type Coordinates, mapIdOf } from '../../../utils/worldMap.ts';
import { at } from '../state/hero.fixture.ts';
import type { MapView } from './geometry/mapView.ts';
import type { MapTile, TileObservation } from './tileObservation.ts';

export const tileAt = (x: number, y: number): MapTile => ({ x, y, mapId: mapIdOf(x, y) ?? 0 });

/** A free oasis as its dialog shows it at noon. */
export function seenAt(x: number, y: number, changes: Partial<TileObservation> = {}): TileObservation {
  // `linkMapId` is taken from this tile and `changes` are spread last, so overriding `mapId` alone
  // leaves the link pointing at the old tile.
  const tile = tileAt(x, y);
  return {
    ...tile,
    kind: 'unoccupied-oasis',
    typeClass: 'oasis-3',
    animals: { u35: 2 },
    bonus: null,
    distanceFields: 3.2,
    farmListed: false,
    linkMapId: tile.mapId,
    lastRaid: null,
    lastBounty: null,
    observedAt: at(0),
    sourceCode: 'tile-dialog',
    ...changes,
  };
}

export const FROM_MAP_DATA = {
  typeClass: null,
  distanceFields: null,
  farmListed: null,
  linkMapId: null,
  sourceCode: 'map-position',
};

/** The game's map with this place under its middle, drawn as one picture from -50 to 49. */
export function viewOf({ x, y }: Coordinates, width = 60, height = width): MapView {
  // Tile -50 begins half a field left of its middle, hence 50.5. For x = 0 at 60 px the picture's
  // left edge is 271.5 - 3030 = -2758.5. Rows count down from 49, so y is subtracted.
  const picture = { left: 271.5 - (x + 50.5) * width, top: 200.5 - (49.5 - y) * height };
  return {
    area: { left: 0, top: 0, width: 543, height: 401 },
    viewport: { width: 1280, height: 720 },
    blocks: [{ src: '/map/block/-50.-50.49.49.png?v=1', ...picture, width: 100 * width, height: 100 * height }],
  };
}
