/*
 * Checks how the sidebar's raw evidence becomes village counts and a clean list of villages.
 */
import { expect, test } from 'vitest';
import { parseSidebarVillageRegistry, parseVillageSlots } from './sidebarVillages.ts';

// The first text wraps its numbers in invisible direction marks. They must not hinder the reading,
// and `text` still keeps them.
test.each([
  ['Villages \u202d3\u202c / \u202d5\u202c', 3, 5],
  ['Villages', null, null],
])('%j counts %j of %j', (text, current, max) => {
  expect(parseVillageSlots(text)).toEqual({ current, max, text });
});

test('lists each village once, and the first active one', () => {
  const row = (villageId: string, isActive = false, x: string | null = null) => ({
    villageId,
    isActive,
    isAttacked: false,
    name: `Village ${villageId}`,
    coordinates: { x: null, y: '7)' },
    coordinateAttributes: { x, y: null },
  });
  // Only the first row with id 2 has both coordinates, x from its attribute and y from the text
  // "7)". Its later twin, the second active row and the row without an id test what is dropped or
  // passed over.
  const villageRows = [row('1'), row('2', true, '-12'), row('2'), row('3', true), row('')];
  const sidebar = { sidebarPresent: true, statisticsAnchors: [], villageRows, expansionSlotText: null };
  const registry = parseSidebarVillageRegistry(sidebar);
  expect(registry).toMatchObject({ available: true, reason: null, activeVillageId: '2' });
  expect(registry.villages.map(({ villageId, coordinates }) => [villageId, coordinates])).toEqual([
    ['1', null],
    ['2', { x: -12, y: 7 }],
    ['3', null],
  ]);
});
