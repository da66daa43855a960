/*
 * Checks the map geometry with worked numbers: the order of spiral tiles, the proof of full zoom,
 * the focus, and the screen point of a tile. The views come from `viewOf`, whose map middle lies
 * at 271.5, 200.5.
 */
import { expect, test } from 'vitest';
import { viewOf } from '../map.fixture.ts';
import { fullZoomFieldPx, viewFocus } from './mapView.ts';
import { planSpiralTiles } from './tilePlans.ts';
import { resolveTilePoint } from './tilePoint.ts';

const center = { x: 0, y: 0 };
const written = (tiles: { x: number; y: number }[]) => tiles.map(({ x, y }) => `${x}|${y}`).join(' ');

test('a spiral goes ring by ring, counter-clockwise, and over the edges', () => {
  // The centre itself is left out, so radius 0 gives nothing and radius 3 gives 29 - 1 = 28; a
  // radius that is no whole number gives an empty plan.
  expect([0, 1.5, 3, 7, 20].map((radiusFields) => planSpiralTiles({ center, radiusFields }).length)).toEqual([
    0, 0, 28, 148, 1256,
  ]);
  expect(written(planSpiralTiles({ center, radiusFields: 2 }))).toBe(
    '1|0 0|1 -1|0 0|-1 1|1 -1|1 -1|-1 1|-1 2|0 0|2 -2|0 0|-2',
  );
  expect(planSpiralTiles({ center: { x: 200, y: 200 }, radiusFields: 1 })[0]).toEqual({
    x: -200,
    y: 200,
    mapId: 1,
    distance: 1,
  });
});

// Full zoom is 60 px give or take a quarter, so 45 and 75 still pass; 60 by 61 fails because the
// sides differ by more than half a pixel.
test.each([
  [45, 45, 45],
  [75, 75, 75],
  [44.9, 44.9, null],
  [60, 61, null],
])('fields of %d by %d px prove a full zoom of %s', (width, height, fieldPx) => {
  expect(fullZoomFieldPx(viewOf(center, width, height))).toBe(fieldPx);
});

test('the focus tells how far the middle is off its tile', () => {
  expect(viewFocus(viewOf({ x: 3.25, y: -1.75 }))).toEqual({ x: 3.25, y: -1.75, tile: { x: 3, y: -2 } });
});

// With 60 px fields, x = 4 lies at 271.5 + 240 = 511.5, past the right limit of 543 - 60 = 483. A
// middle 0.3 off makes a gap of 18 px, where 15 are allowed.
test.each([
  { why: 'on the view', target: { x: 2, y: -1 }, found: { point: { x: 391.5, y: 260.5 } } },
  { why: 'within a field of the rim', target: { x: 4, y: 0 }, found: { reason: 'off-view' } },
  { why: 'on no picture', target: { x: 50, y: 0 }, found: { reason: 'off-view' } },
  { why: 'below the window', target: { x: 0, y: -2 }, height: 350, found: { reason: 'off-view' } },
  {
    why: 'on a map that stands elsewhere',
    target: center,
    middle: { x: 0.3, y: 0 },
    found: { reason: 'geometry-disagrees' },
  },
])('the point of a tile $why', ({ target, middle = center, height = 720, found }) => {
  const view = { ...viewOf(middle), viewport: { width: 1280, height } };
  expect(resolveTilePoint({ target, centre: center, view })).toMatchObject(found);
});
