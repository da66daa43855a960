/*
 * Checks how readings become the texts and flags of the data screen, without any element. Small
 * builders wrap a reading as an entry, feed it through `buildModel` and pick out the one row that
 * a test cares about. The expected strings come through the real translation and value wording, so
 * a change in either shows up here too.
 */
import { expect, test } from 'vitest';
import type { Datum } from '../../../src/modules/dataHub/datums.ts';
import type { ShownEntry, ShownValues } from '../../../src/modules/dataHub/screenSnapshot.ts';
import { buildModel } from './model.ts';

const HOUR = 3_600_000;
/**
 * Month index 4 is May. The parts are local time, so a clock in the zone of the test machine reads
 * 07:05, as the queue text below expects.
 */
const ENDS_AT = new Date(2026, 4, 1, 7, 5).toISOString();

function entry<D extends Datum>(
  datum: D,
  value: ShownValues[D],
  villageId: string | null = '7',
  ageMs = 0,
): ShownEntry {
  return { villageId, datum, value, ageMs, observedAt: '', source: { module: 'farm', page: 'dorf1' } };
}

function modelOf(entries: ShownEntry[], villages: { id: string; name: string }[] = []) {
  return buildModel({ ok: true, serverKey: 'ts1', takenAt: '', entries }, villages);
}

/**
 * Searches the account before the villages and takes the first row of the datum.
 */
function rowOf(shown: ShownEntry, ...others: ShownEntry[]) {
  const { account, villages } = modelOf([shown, ...others]);
  return [...account, ...villages.flatMap(({ rows }) => rows)].find(({ datum }) => datum === shown.datum);
}

test('says why it is empty', () => {
  const refused = (reason: 'no-world' | 'unavailable') => buildModel({ ok: false, reason, entries: [] }, []);
  expect([buildModel(null, []), refused('no-world'), refused('unavailable'), modelOf([])]).toMatchObject([
    { emptyKey: 'dataHub.loading' },
    { emptyKey: 'dataHub.empty.noWorld' },
    { emptyKey: 'dataHub.empty.unavailable' },
    { emptyKey: 'dataHub.empty.noData', serverKey: 'ts1' },
  ]);
});

test('the villages of the status come first, each with the rows that are always there', () => {
  const holt = { id: '50', name: 'Holt' };
  const { villages } = modelOf(
    [entry('netCrop', 1, '9'), entry('netCrop', 1, '10')],
    [holt, holt, { id: '3', name: ' ' }],
  );
  // The repeated Holt gives one card, and a blank name falls back to the id. Ids seen only in
  // entries follow in string order, which puts '10' before '9'.
  expect(villages.map(({ name }) => name)).toEqual(['Holt', '3', '10', '9']);
  // No entry belongs to Holt, so its rows are exactly the seven that need none.
  expect(villages[0]?.rows).toMatchObject(Array(7).fill({ value: 'N.A.', age: 'N.A.', source: 'N.A.', known: false }));
});

test.each([
  [
    entry('stock', { wood: 1_200, clay: 0, iron: 3, crop: 4 }),
    'Wood 1 200 / 5 000 · Clay 0 / 5 000 · Iron 3 / 5 000 · Crop 4 / 4 000',
  ],
  [
    entry('production', { wood: 1_200, clay: 0, iron: 3, crop: -35 }),
    'Wood +1 200/h · Clay 0/h · Iron +3/h · Crop -35/h',
  ],
  [entry('tribe', { id: 3, name: 'x' }, null), 'Gauls'],
  [entry('tribe', { id: 77, name: null }, null), '#77'],
  [entry('buildQueue', { entryCount: 2, constructionQueueLimit: null }), '2 entries'],
  [entry('troopsAtHome', { state: 'none', units: [], troopTotal: 0 }), 'none'],
  [entry('troopsAtHome', { state: 'absent', units: [], troopTotal: null }), 'N.A.'],
  [entry('attackFlags', { attackPresent: true, count: null }), 'under attack: N.A.'],
  [entry('statsTraining', { unitCount: null }), 'N.A.'],
  [
    entry('trainingQueue', {
      greatStable: { rowCount: 1, unitCount: 1_500, endsAt: ENDS_AT },
      kennel: { rowCount: 0, unitCount: 0, endsAt: ENDS_AT },
    }),
    'Great Stable: 1 500 units until 07:05 · kennel: empty',
  ],
])('value %# is put into words', (shown, value) => {
  // Stock is worded against these limits: 5 000 for wood, clay and iron, 4 000 for crop.
  const capacity = entry('capacity', { warehouse: 5_000, granary: 4_000 });
  expect(rowOf(shown, capacity)).toMatchObject({ value, known: value !== 'N.A.', source: 'farm / dorf1' });
});

// Ages are cut, not rounded: one millisecond short of 48 h is 47 h. Gold turns stale above 150 s,
// so exactly 150 000 ms is still fresh, while the tribe has no limit.
test.each([
  { age: '59 s ago', stale: false, shown: entry('gold', 1, null, 59_999) },
  { age: '2 min ago', stale: false, shown: entry('gold', 1, null, 150_000) },
  { age: '2 min ago', stale: true, shown: entry('gold', 1, null, 151_000) },
  { age: '47 h ago', stale: true, shown: entry('netCrop', 1, '7', 48 * HOUR - 1) },
  { age: '2 d ago', stale: false, shown: entry('tribe', { id: 1, name: null }, null, 48 * HOUR) },
])('$shown.datum of $age is stale: $stale', ({ shown, ...row }) => {
  expect(rowOf(shown)).toMatchObject(row);
});
