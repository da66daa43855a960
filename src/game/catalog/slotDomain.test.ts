/*
 * Checks the slot ranges at their edges, the rules for buildings on the two special slots, and how
 * a village's tribe is told from its wall.
 */
import { expect, test } from 'vitest';
import {
  checkSpecialSlotBuildingIdentity,
  isOrdinaryCitySlotId,
  isResourceFieldSlotId,
  isSpecialCitySlotId,
  resolveVillageTribe,
} from './slotDomain.ts';

test.each([
  [0, 'none'],
  [1, 'field'],
  [18, 'field'],
  [19, 'ordinary'],
  [38, 'ordinary'],
  [39, 'special'],
  [40, 'special'],
  [41, 'none'],
  [19.5, 'none'],
  ['19', 'none'],
])('slot %j is of the kind "%s"', (slotId, kind) => {
  // Every slot goes through all three checks, so overlapping ranges would show up as two kinds.
  const kinds = [
    isResourceFieldSlotId(slotId) && 'field',
    isOrdinaryCitySlotId(slotId) && 'ordinary',
    isSpecialCitySlotId(slotId) && 'special',
  ];
  expect(kinds.filter(Boolean)).toEqual(kind === 'none' ? [] : [kind]);
});

/**
 * Listed in the order of the slot table, because `toEqual` compares lists element by element.
 */
const WALLS = ['cityWall', 'earthWall', 'palisade'];

// The tribe matters only on the wall's slot, so 'nobody' passes on 39. Names are matched exactly,
// which makes 'Roman' unknown.
test.each([
  [{ slotId: 40, buildingKey: 'palisade' }, null, null],
  [{ slotId: 40, buildingKey: 'palisade', tribe: 'gaul' }, null, null],
  [{ slotId: 39, buildingKey: 'rallyPoint', tribe: 'nobody' }, null, null],
  [
    { slotId: 40, buildingKey: 'palisade', tribe: 'roman' },
    'special-slot-building-not-allowed',
    { slotId: 40, buildingKey: 'palisade', tribe: 'roman', expectedBuildingKey: 'cityWall' },
  ],
  [
    { slotId: 40, buildingKey: 'cityWall', tribe: 'Roman' },
    'special-slot-tribe-unknown',
    { slotId: 40, tribe: 'Roman' },
  ],
  [
    { slotId: 40, buildingKey: 'smithy' },
    'special-slot-building-not-allowed',
    { slotId: 40, buildingKey: 'smithy', allowed: WALLS },
  ],
  [{ slotId: 39 }, 'special-slot-building-not-allowed', { slotId: 39, buildingKey: null, allowed: ['rallyPoint'] }],
  [{ slotId: 26, buildingKey: 'rallyPoint' }, 'special-slot-not-special', { slotId: 26 }],
])('judges %j on its special slot', (subject, code, details) => {
  expect(checkSpecialSlotBuildingIdentity(subject)).toEqual({ ok: code === null, code, details });
});

test.each([
  { wall: { empty: false, buildingKey: 'earthWall' }, tribe: 'teuton' },
  { wall: { empty: false, buildingKey: null }, tribe: null },
  { wall: { empty: true, buildingKey: null }, tribe: 'gaul' },
])("in a Gaul's village, $wall tells the tribe $tribe", ({ wall, tribe }) => {
  // A standing wall overrides the account's tribe, even when it is not recognised; only an empty
  // slot falls back to it.
  expect(resolveVillageTribe([{ slotId: 40, ...wall }], 'gaul')).toBe(tribe);
});
