/*
 * Checks the map's answers as a visitor of a practice world gets them: position data and dialog of
 * the same tile, traces of a raid, farm lists, the edges of the world, switched failures and block
 * pictures. Tests build their world through `visit`, with a clock that stands at 0, so the one
 * that needs time to pass calls `world.advance`. States are switched on the world before the
 * request that should show them.
 */
import { expect, test } from 'vitest';
import { mapId } from '../../model/map.ts';
import type { Point } from '../../model/types.ts';
import type { Scenario } from '../../scenario.ts';
import type { StatePatch } from '../../switches.ts';
import { createVisitor } from '../../visitor.ts';
import { createPracticeWorld } from '../../world.ts';

/**
 * Without a scenario this oasis holds 10 of `u35` and 9 of `u37`, which the first case below
 * relies on.
 */
const BOARS_AND_BEARS = { x: -11, y: 10 };
const MINUTE = 60_000;

function visit(scenario: Scenario | URL = {}) {
  const world = createPracticeWorld({ scenario, clock: () => 0 });
  const visitor = createVisitor(world);
  // The second argument reaches the handler as its `form`, where `mapPositions` reads the middle.
  const ask = ({ x, y }: Point) => visitor.open('/api/v1/map/position', { x: String(x), y: String(y) });
  return {
    world,
    ask,
    /** Map data of a tile, its text in lines. */
    tileData({ x, y }: Point) {
      const { tiles } = JSON.parse(ask({ x, y }).body);
      // Looks the tile up by its position, so the order of the answer does not matter; a tile that
      // is absent makes the destructuring throw. `text` comes back as `lines`, without direction
      // marks and without the first line, which holds the coordinates.
      const { text, ...tile } = tiles.find(({ position }: { position: Point }) => position.x === x && position.y === y);
      return {
        ...tile,
        lines: text
          .replace(/[\u202D\u202C]/g, '')
          .split('<br />')
          .slice(1),
      };
    },
    dialog: ({ x, y }: Point) => visitor.open(`/map/tile?x=${x}&y=${y}`).body.replace(/[\u202D\u202C]/g, ''),
  };
}

// `head` is what the map data must carry, `lines` its text after the coordinates, `has` and
// `lacks` are pieces of the dialog's markup. Distances run from the village at (-12, 7): to (-11,
// 10) it is the root of 1 + 9, shown as 3.2, and to (-12, 8) it is 1.0.
test.each([
  {
    what: 'an oasis with animals',
    at: BOARS_AND_BEARS,
    head: { title: '{k.fo}', did: -1 },
    lines: [
      ...['{a:r1} {a.r1} 25%', '{a:r4} {a.r4} 25%', '{k.animals}'],
      '<i class="unit u35"></i><span class="value ">10</span>',
      '<i class="unit u37"></i><span class="value ">9</span>',
    ],
    classes: 'oasis oasis-3',
    has: ['eventType=4', 'class="unit u35"', 'id="distribution"', '3.2 fields'],
    lacks: ['village_info'],
  },
  {
    what: 'an empty oasis',
    at: { x: -13, y: 3 },
    head: { title: '{k.fo}', did: -1 },
    lines: ['{a:r3} {a.r3} 25%'],
    classes: 'oasis oasis-3',
    has: ['<td colspan="3">none</td>', 'eventType=4'],
    lacks: ['village_info', 'class="unit'],
  },
  {
    what: 'an occupied oasis',
    at: { x: -7, y: 7 },
    head: { title: '{k.bt}', did: -1, uid: 512, aid: 31 },
    lines: ['{k.owner} Osric', '{a:r2} {a.r2} 25%'],
    classes: 'oasis oasis-3',
    has: ['village_info', 'distribution'],
    lacks: ['eventType=4', 'troop_info'],
  },
  {
    what: 'a foreign village',
    at: { x: -8, y: 9 },
    head: { title: '{k.dt} Mill End', did: 20942, uid: 521 },
    lines: ['{k.owner} Hild'],
    classes: 'village village-3',
    has: ['village_info', '<td>58</td>', 'TYPE_EDIT'],
    lacks: ['eventType=4'],
  },
  {
    what: 'an own village',
    at: { x: -12, y: 7 },
    head: { title: '{k.dt} Oakford', did: 20001, uid: 4711 },
    lines: ['{k.owner} Ada'],
    classes: 'village village-3',
    has: ['village_info'],
    lacks: ['crud-raidlist-button'],
  },
  {
    what: 'a free valley',
    at: { x: -10, y: 5 },
    head: { title: '{k.vt} {k.f3}' },
    lines: [],
    classes: 'village village-3',
    has: ['<td class="val">6</td>'],
    lacks: ['village_info', 'troop_info'],
  },
  {
    what: 'wilderness',
    at: { x: -12, y: 8 },
    head: { title: 'Wilderness' },
    lines: [],
    classes: 'landscape',
    has: ['1.0 fields'],
    lacks: ['village_info', 'distribution', 'eventType'],
  },
])('$what shows the same in map data and dialog', ({ at, head, lines, classes, has, lacks }) => {
  const { tileData, dialog } = visit();
  const tile = tileData(at);
  expect(tile).toMatchObject({ position: at, ...head, lines });
  // `toMatchObject` lets surplus keys pass, so this catches a `did` on a valley or wilderness,
  // whose `head` names none.
  expect('did' in tile).toBe('did' in head);
  const details = dialog(at);
  expect(details).toContain(`id="tileDetails" class="${classes}"`);
  for (const text of has) expect(details).toContain(text);
  for (const text of lacks) expect(details).not.toContain(text);
});

test('after the hero was there, the map knows his raid', () => {
  const { world, tileData, dialog } = visit({ heroSetsOut: BOARS_AND_BEARS });
  world.advance(5 * MINUTE);
  // Skips two bonuses and the heading of the animals. One of each kind is left of the 10 and 9,
  // followed by the raid's time and loot. The time is matched by its shape, since the date follows
  // the time zone of the machine.
  expect(tileData(BOARS_AND_BEARS).lines.slice(3)).toEqual([
    '<i class="unit u35"></i><span class="value ">1</span>',
    '<i class="unit u37"></i><span class="value ">1</span>',
    expect.stringMatching(/^\{b:ri1\} \d\d\.\d\d\.\d\d, \d\d:\d\d \{b\.ri1\}$/),
    '{b:bi2} 6,720/6,720',
  ]);
  expect(dialog(BOARS_AND_BEARS)).toContain('id="troop_info" class="rep"');
});

// The empty patch keeps the default of `listedBy`, which offers to edit the farm list.
test.each<[StatePatch, string]>([
  [{}, "FarmLists.open('SLOT_DIALOG_TYPE_EDIT'"],
  [{ tileDialog: { listedBy: 'remove' } }, 'handleRemoveVillageFromFarmLists'],
  [{ tileDialog: { listedBy: 'details' } }, 'class="farmListDetails"'],
])('a tile on a farm list says so: %j', (states, sign) => {
  const { world, dialog } = visit();
  world.switches.set(states);
  const details = dialog({ x: -16, y: 5 });
  // Apostrophes inside the `onclick` attribute arrive escaped and are turned back before the
  // comparison.
  expect(details.replaceAll('&#39;', "'")).toContain(sign);
  expect(details).not.toContain('SLOT_DIALOG_TYPE_CREATE');
});

test('map data reach 11 by 9 tiles around the middle, across the edges of the world too', () => {
  const { ask, tileData, dialog } = visit(new URL('../../scenarios/acrossTheEdges.json', import.meta.url));
  const { tiles } = JSON.parse(ask({ x: 199, y: -199 }).body);
  const ids = new Set(tiles.map(({ position }: { position: Point }) => mapId(position)));
  // Around (199, -199) the columns run from 194 to 204 and the rows from -195 down to -203, so the
  // last corner wraps to (-197, 198). As many ids as tiles means that no tile comes twice.
  expect([tiles.length, ids.size, ids.has(mapId({ x: -197, y: 198 }))]).toEqual([99, 99, true]);
  expect(tileData({ x: -199, y: 199 })).toMatchObject({ title: '{k.fo}' });
  expect(dialog({ x: -199, y: 199 })).toContain('4.2 fields');
});

test.each([
  ['failing', 500, undefined],
  ['noTiles', 200, undefined],
  ['tileTwice', 200, 100],
  ['otherCoordinates', 200, 99],
] as const)('map data can be "%s"', (state, status, count) => {
  const { world, ask } = visit();
  const plain = ask(BOARS_AND_BEARS).body;
  world.switches.set({ map: { data: state } });
  const answer = ask(BOARS_AND_BEARS);
  expect([answer.status, JSON.parse(answer.body).tiles?.length]).toEqual([status, count]);
  // 'otherCoordinates' keeps both the status and the count of 99, so only this comparison notices
  // it.
  expect(answer.body).not.toBe(plain);
});

test('a block of the map is a picture; what lies beyond the world is none', () => {
  const { world } = visit();
  const { open } = createVisitor(world);
  // The name gives left, bottom, right and top, all included: -20 to -11 and 0 to 9 are 10 fields
  // each way.
  expect(open('/map/block/-20.0.-11.9.png').body).toContain('viewBox="0 0 10 10"');
  expect(open('/map/block/200.200.200.200.png').body).toContain('viewBox="0 0 1 1"');
  // Refused for its size: 900,001 fields a side, where 10 are the most.
  expect(open('/map/block/0.0.900000.900000.png').status).toBe(404);
});
