/*
 * Pins down how the map's position data becomes observations. Single tiles go through
 * parseMapPositionResponse to check kind, animals, bonus and last fights, broken answers must be
 * refused as a whole, and correlateResponse must pick the tiles that belong to a given centre. The
 * tiles are built by oasis, whose defaults describe a free oasis at 12, -34.
 */
import { expect, test } from 'vitest';
import { correlateResponse, parseMapPositionResponse } from './mapPosition.ts';

const options = { observedAt: 'noon' };
/**
 * The marks around the numbers come once as hexadecimal and once as decimal entities, and the
 * minus as a named one, so the parser must decode all three to find 12 and -34.
 */
const HEAD = '<span class="coordinateX">(&#x202d;12&#x202c;</span>|<span class="coordinateY">&#8237;&minus;34)</span>';
const BOARS = '<i class="unit u35"></i><span class="value ">10</span>';
const RAID = '{b:ri1} 05.03.26, 14:05 {b.ri1}';

/**
 * The changes are spread last and so replace any default, the text with its coordinates included.
 */
const oasis = (lines: string[], changes: object = {}) => ({
  position: { x: 12, y: -34 },
  title: '{k.fo}',
  did: -1,
  text: [HEAD, ...lines].join('<BR />'),
  ...changes,
});

// What is not fully understood must become null or unknown, not a partial result: a valid boar
// line followed by one without a count gives no animals at all. The last row holds character
// numbers that are not valid text, which must not make the parser throw.
test.each([
  {
    why: 'a free oasis with all it can show',
    tile: oasis(['{a:r1} {a.r1} 25%', '{k.animals}', BOARS, '', RAID, '{b:bi2} 6,720/9,000']),
    seen: {
      mapId: 94_047,
      kind: 'unoccupied-oasis',
      animals: { u35: 10 },
      bonus: [{ resource: 'lumber', percent: 25 }],
      lastRaid: { reportIcon: 'ri1', text: '05.03.26, 14:05' },
      lastBounty: { bounty: 6_720, capacity: 9_000 },
    },
  },
  {
    why: 'a count with markup of its own',
    tile: oasis(['{k.animals}', '<i class="unit u35"></i> <span class="value">&#x202d;<b>10</b>&#x202c;</span>']),
    seen: { animals: { u35: 10 } },
  },
  { why: 'no list is not "no animals"', tile: oasis(['{k.animals}', RAID]), seen: { animals: null } },
  { why: 'a kind twice', tile: oasis(['{k.animals}', BOARS, BOARS]), seen: { animals: null } },
  {
    why: 'a line that is no animal',
    tile: oasis(['{k.animals}', BOARS, '<i class="unit u36"></i>']),
    seen: { animals: null },
  },
  {
    why: 'a bonus that is not understood',
    tile: oasis(['{a:r1} {a.r1} 25%', '{a:r2} {a.r3} 25%']),
    seen: { bonus: null },
  },
  { why: 'a free oasis with an owner', tile: oasis([], { aid: 3 }), seen: { kind: 'unknown' } },
  { why: 'an occupied one', tile: oasis([], { title: '{k.bt}', uid: 5 }), seen: { kind: 'occupied-oasis' } },
  { why: 'an occupied one without owner', tile: oasis([], { title: '{k.bt}' }), seen: { kind: 'unknown' } },
  { why: 'a village', tile: oasis([], { title: '{k.dt} Mill', did: 7 }), seen: { kind: 'village' } },
  { why: 'a valley', tile: oasis([], { title: '{k.vt} {k.f3}', did: undefined }), seen: { kind: 'abandoned-valley' } },
  { why: 'wilderness', tile: oasis([], { title: 'Wald', did: undefined, text: null }), seen: { kind: 'landscape' } },
  {
    why: 'a word with lines',
    tile: oasis(['&#0;&#x110000;'], { title: 'Wald', did: undefined }),
    seen: { kind: 'unknown' },
  },
])('$why', ({ tile, seen }) => {
  // Compares only the fields a row names, so a row stays silent about the rest.
  expect(parseMapPositionResponse({ tiles: [tile] }, options)).toMatchObject({ observations: [seen] });
});

// In the last row the position says 34 while the text still says -34, and the two must agree.
test.each([
  [[], 'response-not-an-object'],
  [{ tiles: [] }, 'response-without-tiles'],
  [{ tiles: [oasis([]), oasis([])] }, 'response-duplicate-position'],
  [{ tiles: [oasis([], { position: { x: 12, y: 34 } })] }, 'response-coordinates-contradict-position'],
])('an answer is refused whole: %#', (body, problem) => {
  expect(parseMapPositionResponse(body, options)).toEqual({ ok: false, problem });
});

test('only tiles of the world around the proven centre are used', () => {
  const body = { tiles: [201, -196, -195].map((x) => ({ position: { x, y: 0 }, title: 'Wald' })) };
  // The world wraps, so going on from 200 leads to -200 and reaches -196 after five steps. That
  // tile belongs to the centre, while 201 and -195 must not appear.
  expect(correlateResponse(body, { x: 200, y: 0 }, options)).toMatchObject({ observations: [{ x: -196 }], ignored: 1 });
  // Around 0 none of the three tiles fits, and that is an error rather than an empty list.
  expect(correlateResponse(body, { x: 0, y: 0 }, options)).toMatchObject({ code: 'OASIS_RESPONSE_UNCORRELATED' });
});
