/*
 * Drives the building pages through a visitor of a practice world and reads the markup of the
 * answers with regular expressions. `enter` sets up one village under a clock that stands at 0, so
 * no time passes between two visits, and small helpers pull prices, button texts and other numbers
 * out of a body. The cases cover upgrading a field, ordering a new building, the choice for an
 * empty slot, and training.
 */
import { expect, test } from 'vitest';
import type { Scenario } from '../../scenario.ts';
import { createVisitor } from '../../visitor.ts';
import { createPracticeWorld } from '../../world.ts';

type VillageChange = NonNullable<NonNullable<Scenario['villages']>[string]>;
/**
 * `offers` holds the texts of the green buttons in page order. A case without `wood` expects no
 * price at all, because the first price is then undefined too.
 */
type FieldCase = { why: string; village: VillageChange; offers: string[]; wood?: number };

const FIELD = '/build.php?id=2&gid=4';

function enter(village: VillageChange = {}, player: Scenario['player'] = {}) {
  // A case's own `stock` or `orders` replace these defaults, as the spread comes last.
  const plan: VillageChange = { stock: [20_000, 20_000, 20_000, 20_000], orders: [], ...village };
  const scenario: Scenario = { player, villages: { 20001: plan }, incoming: [] };
  const world = createPracticeWorld({ scenario, clock: () => 0 });
  return { world, visitor: createVisitor(world) };
}

/**
 * Gives the first group of each match. The pattern needs the `g` flag, or `matchAll` throws.
 */
const all = (body: string, pattern: RegExp): string[] => [...body.matchAll(pattern)].map((found) => found[1] ?? '');
/**
 * Takes out one comma, which is enough for prices below a million: 2,535 is read as 2535.
 */
const prices = (body: string) =>
  all(body, /r\dBig"><\/i><span class="value">\u202D([\d,]+)/g).map((price) => Number(price.replace(',', '')));
/**
 * `value` must follow `build` or `new` directly, so the purple video button, whose class goes on
 * after `build`, is not counted.
 */
const greenButtons = (body: string) => all(body, /textButtonV1 green (?:build|new)" value="([^"]+)"/g);

test.each<FieldCase>([
  { why: 'free queue', village: {}, offers: ['Upgrade to level 8'], wood: 2535 },
  {
    why: 'next level behind the one under way',
    village: { orders: [{ slot: 2 }] },
    offers: ['Upgrade to level 9'],
    wood: 4235,
  },
  { why: 'too little stock', village: { stock: [9, 9, 9, 9] }, offers: [], wood: 2535 },
  { why: 'lanes busy', village: { orders: [{ slot: 1 }, { slot: 3 }] }, offers: [], wood: 2535 },
  { why: 'storage too small', village: { buildings: { 20: null } }, offers: [], wood: 2535 },
  { why: 'top level', village: { capital: false, fields: 10 }, offers: [] },
])('a field offers its next level: $why', ({ village, offers, wood }) => {
  const { body } = enter(village).visitor.open(FIELD);
  expect(greenButtons(body)).toEqual(offers);
  expect(prices(body)[0]).toBe(wood);
});

test('an order leads to the plain view, marks its slot, and its address works once', () => {
  const { world, visitor } = enter();
  const { body } = visitor.open('/build.php?id=27');
  // Cuts off the contracts before building 24, so that the first address found is the one of that
  // building.
  const choice = body.slice(body.indexOf('id="contract_building24"'));
  const [address = ''] = all(choice, /location\.href = '([^']+)'/g);
  expect(address).toMatch(/^\/dorf2\.php\?id=27&amp;gid=24&amp;action=build&amp;checksum=\w+$/);
  // The second round repeats a used address: it still ends at the plain view, but the count below
  // shows that it adds no second order.
  for (const _ of [1, 2]) {
    const view = visitor.open(address.replaceAll('&amp;', '&'));
    expect(view.address).toBe('/dorf2.php');
    expect(view.body).toContain('class="level underConstruction" data-aid="27" data-level="0"');
  }
  expect(world.state().villages[0]?.orders).toHaveLength(1);
});

test('an empty slot shows all that may stand there at once, and apart from it what may later', () => {
  const { visitor } = enter();
  const listed = (id: number) => {
    const [offered = '', soon = ''] = visitor.open(`/build.php?id=${id}`).body.split('build_list_soon');
    return [offered, soon].map((part) => all(part, /contract_building(\d+)/g).join(' '));
  };
  // Offered buildings come grouped by category, infrastructure from 23 to 34 before the military
  // 21 and 36. The later ones are not grouped.
  expect(listed(27)).toEqual(['23 24 25 26 27 34 21 36', '5 6 7 9 14 28 46']);
  const bare = enter({ buildings: { 39: null, 40: null } }).visitor;
  expect([39, 40].map((id) => greenButtons(bare.open(`/build.php?id=${id}`).body).length)).toEqual([1, 1]);
});

test('training shows each order as a row of its own, and maxima that follow the stock', () => {
  const { visitor } = enter();
  const page = '/build.php?id=22&gid=19';
  const maxima = (body: string) => all(body, /find\('input'\)\.val\((\d+)\)/g).map(Number);
  expect(maxima(visitor.open(page).body)).toEqual([153, 108]);
  expect(visitor.open(page).body).not.toContain('under_progress');

  visitor.open(page, { s1: 'ok', t1: '10', t2: '0' });
  const { address, body } = visitor.open(page, { s1: 'ok', t1: '5', t2: '1' });
  expect(address).toBe(page);
  // The 10 and the 5 Phalanxes stay two rows, and the zero sent for the second unit in the first
  // order leaves no row.
  expect(all(body, /(\d+ \w+)<\/td>/g)).toEqual(['10 Phalanx', '5 Phalanx', '1 Swordsman']);
  const ends = all(body, /class="dur"><span[^>]* data-value="(\d+)"/g).map(Number);
  // Sorts a copy, because `sort` changes its own array and the comparison would then hold for any
  // order.
  expect(ends).toEqual([...ends].sort((a, b) => a - b));
  // The 16 units ordered have used up stock, so the maxima fall from 153 and 108.
  expect(maxima(body)).toEqual([137, 102]);
});

test('nothing researched, nothing to train', () => {
  expect(enter({ researched: [] }).visitor.open('/build.php?gid=19').body).not.toContain('name="snd"');
});
