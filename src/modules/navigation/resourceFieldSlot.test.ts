/*
 * Runs verifyResourceFieldIdentity over a table in which each row overlays a few facts on one
 * matching field and names the mismatches that must come back.
 */
import { expect, test } from 'vitest';
import type { ResourceFieldIdentity } from './resourceField.page.ts';
import { verifyResourceFieldIdentity } from './resourceFieldSlot.ts';

const field: ResourceFieldIdentity = {
  dataAid: '5',
  dataGid: '3',
  href: '/build.php?id=5&gid=3',
  classGid: 3,
  classLevel: 0,
};

// In the row with data-gid 4 beside class number 3, the attribute wins, so 4 is reported both as
// inconsistent and as the wrong building.
test.each<{ seen: Partial<ResourceFieldIdentity>; mismatch: object }>([
  { seen: {}, mismatch: {} },
  { seen: { dataGid: null }, mismatch: {} },
  { seen: { dataGid: '4' }, mismatch: { gidInconsistent: { dataGid: 4, classGid: 3 }, gid: 4 } },
  { seen: { dataGid: null, classGid: null }, mismatch: { gid: null } },
  { seen: { classLevel: 1, href: '' }, mismatch: { level: 1, href: null } },
  { seen: { dataAid: '6', href: '/build.php?id=6' }, mismatch: { dataAid: '6', href: 6 } },
])('finds $mismatch in a field that shows $seen', ({ seen, mismatch }) => {
  const expected = { slotId: 5, expectedGid: 3, expectedLevel: 0 };
  expect(verifyResourceFieldIdentity({ ...field, ...seen }, expected)).toEqual(mismatch);
});
