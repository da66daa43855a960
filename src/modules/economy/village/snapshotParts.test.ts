/*
 * Covers joining a read of one village view with an earlier read that may supply the other, and
 * what that does to times, completeness and warnings. The fresh read is of the building view, so
 * the resource fields are the part to be filled in.
 */
import { expect, test } from 'vitest';
import { mergeVillageSnapshotParts, withUnreadPartsFromStored } from './snapshotParts.ts';
import { at, CENTRE, FIELDS, viewReadOf } from './snapshots.fixture.ts';

const fresh = viewReadOf('building', 20);
const UNREAD = { resourceFields: [], oldestPartObservedAt: null, warnings: ['snapshot-part-not-observed'] };

// The oldest time is the minimum over the parts, here 10 and not 20. With the allowance,
// completeness rests on the base read's own flag, but the fields stay empty and the warning
// remains.
test.each([
  {
    why: 'the other view keeps its own time, the queue is the newer one',
    base: viewReadOf('resource', 10),
    expected: {
      complete: true,
      resourceFields: FIELDS,
      mainBuildingSlots: CENTRE,
      oldestPartObservedAt: at(10),
      partsObservedAt: { resourceFields: at(10), mainBuildingSlots: at(20), travianBuildQueue: at(20) },
    },
  },
  {
    why: 'another village gives nothing',
    base: viewReadOf('resource', 10, '8'),
    expected: { ...UNREAD, complete: false },
  },
  { why: 'the same view twice is not the village', base: fresh, expected: { ...UNREAD, complete: false } },
  { why: 'unless that is allowed', base: fresh, allowUnreadOther: true, expected: { ...UNREAD, complete: true } },
  {
    why: 'a doubtful base spoils it',
    base: { ...viewReadOf('resource', 10), complete: false },
    expected: { resourceFields: FIELDS, complete: false },
  },
])('merging two reads: $why', ({ base, allowUnreadOther, expected }) => {
  expect(mergeVillageSnapshotParts({ fresh, freshView: 'building', base, allowUnreadOther })).toMatchObject(expected);
});

test('a view filled in from the store is no longer warned of', () => {
  // The first pass adds the warning; the second must drop it before merging, or it would outlive
  // the gap.
  const half = withUnreadPartsFromStored(fresh, null);
  expect(half).toMatchObject(UNREAD);
  expect(withUnreadPartsFromStored(half, viewReadOf('resource', 10))).toMatchObject({
    resourceFields: FIELDS,
    warnings: [],
  });
});
