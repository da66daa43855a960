/*
 * Tests the rally point's tabs, its lists of movements and the whole course of sending troops,
 * from the first form to the battle. Pages are read through a visitor, and results are checked
 * against the world's state and ledger as well. Worlds start with the clock at 0 and, unless a
 * test plans some, without incoming troops, so counts depend on the test alone.
 */
import { describe, expect, test } from 'vitest';
import type { MarchPlan, Scenario } from '../../scenario.ts';
import { createVisitor } from '../../visitor.ts';
import { createPracticeWorld } from '../../world.ts';

const PAGE = '/build.php?id=39&gid=16';
const ATTACKS_ONLY = `${PAGE}&tt=1&filter=1&subfilters=1`;
const raid = (travelsSeconds: number): MarchPlan => ({
  on: 20001,
  from: { x: -3, y: 12 },
  kind: 'raid',
  troops: { t1: 60 },
  travelsSeconds,
});

/**
 * The scenario is spread after the empty incoming list, so a test that plans its own marches
 * replaces that default.
 */
function enter(scenario: Scenario = {}) {
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario }, clock: () => 0 });
  const visitor = createVisitor(world);
  const look = (address: string) => visitor.open(address).body;
  return { world, visitor, look };
}

/**
 * Gives the first capture group of each match, or the whole match if the pattern has none.
 * Patterns need the g flag, since matchAll throws without it.
 */
const all = (body: string, pattern: RegExp): string[] =>
  [...body.matchAll(pattern)].map((found) => found[1] ?? found[0]);

test.each([
  [PAGE, 'class="upgradeBuilding"'],
  [`${PAGE}&tt=1`, 'rallyPointOverviewContainer'],
  ['/build.php?tt=1&gid=16&other=1', 'rallyPointOverviewContainer'],
  [`${PAGE}&tt=2`, '<table id="troops">'],
  [`${PAGE}&tt=3`, 'id="rallyPointSimulators"'],
  [`${PAGE}&tt=99`, 'farmListWrapper'],
  ['/build.php?gid=16&tt=1&newdid=20002', 'data-did="20002" data-ort="20002"'],
])('%s shows %s', (address, marker) => {
  expect(enter().look(address)).toContain(marker);
});

test('farm lists take Gold club, and a village without a rally point shows its centre', () => {
  expect(enter({ player: { goldClub: false } }).look(`${PAGE}&tt=1`)).not.toContain('tt=99');
  // Emptying slot 39 takes away the rally point, and the visitor then ends up at the village
  // centre instead.
  const { visitor } = enter({ villages: { 20001: { buildings: { 39: null } } } });
  expect(visitor.open('/build.php?gid=16&tt=1').address).toBe('/dorf2.php');
});

describe('incoming attacks', () => {
  // Twelve raids one minute apart, arriving after 600 to 1,260 seconds.
  const minutes = Array.from({ length: 12 }, (_, index) => 600 + 60 * index);
  // Arrives after 900 seconds, together with the sixth raid (600 + 60 * 5). Listed after that
  // raid, it splits the twelve into six before and six after.
  const support: MarchPlan = { ...raid(900), kind: 'support' };

  test('all stand in the overview, and ten a page without anything else in their own list', () => {
    const { world, look } = enter({ incoming: [...minutes.map(raid), support] });
    const count = (address: string) => all(look(address), /troop_details (\w+)/g).join();
    expect(count(`${PAGE}&tt=1`)).toBe([...Array(6).fill('inRaid'), 'inSupply', ...Array(6).fill('inRaid')].join());
    // The support is no attack and drops out, which leaves ten raids on the first page and two on
    // the second.
    expect(count(ATTACKS_ONLY)).toBe(Array(10).fill('inRaid').join());
    expect(count(`${ATTACKS_ONLY}&page=2`)).toBe('inRaid,inRaid');
    for (const page of [1, 2]) expect(look(`${ATTACKS_ONLY}&page=${page}`)).toContain('Incoming troops (12)');
    // The symbol's number has to differ for each of the twelve raids.
    expect(new Set(all(look(`${PAGE}&tt=1`), /markAttackSymbol\((\d+)\)/g)).size).toBe(12);

    // After 600 seconds the first raid has arrived, so both the list and the village page count
    // 11.
    world.advance(600_000);
    expect(look(ATTACKS_ONLY)).toContain('Incoming troops (11)');
    expect(look('/dorf1.php')).toContain('11 Attacks');
  });

  test('leave an empty list when there are none', () => {
    const body = enter().look(ATTACKS_ONLY);
    expect(body).toContain('rallyPointOverviewContainer');
    expect(body).not.toContain('troop_details');
  });
});

describe('sending troops', () => {
  const SEND = '/build.php?gid=16&tt=2';
  const entries = { 'troop[t3]': '2', x: '-3', y: '12', villageName: '', eventType: '4' };
  // Collects the hidden fields to post them back as the confirmation. Radio buttons are not picked
  // up, so the scout target is sent empty.
  const hiddenFields = (body: string) =>
    Object.fromEntries(
      [...body.matchAll(/type="hidden" name="([^"]+)" value="([^"]*)"/g)].map(([, name, value]) => [name, value]),
    );

  test('asks once more, sends once, and shows the troops on their way', () => {
    const { world, visitor } = enter();
    const confirm = visitor.open(SEND, entries).body;
    const fields = hiddenFields(confirm);
    expect(fields).toMatchObject({ eventType: '4', x: '-3', y: '12', 'troops[0][t3]': '2', 'troops[0][t11]': '0' });
    // The order holds nothing but t3, which count as scouts, so the form offers its two scout
    // targets.
    expect(all(confirm, /type="radio"/g)).toHaveLength(2);

    const sent = visitor.open(SEND, fields);
    expect(sent.address).toBe('/build.php?gid=16&tt=1');
    expect(sent.body).toContain('outRaid');
    // Posting the same confirmation again must change nothing, since its number is good for one
    // use: there is still one movement, and the two t3 have left only once.
    visitor.open(SEND, fields);
    expect(world.state().movements).toHaveLength(1);
    expect(world.state().villages[0]?.troops.t3).toBe(4);
  });

  test('tells the ledger who left, how they fared, and what it did not take', () => {
    // Two raids of 60 seconds, the second called back halfway, so that one lands and one is
    // recalled.
    const { world, visitor } = enter({ incoming: [raid(60), { ...raid(60), recalledAfterSeconds: 30 }] });
    // Goes through both steps: posts the entries, then posts the hidden fields of the confirmation
    // it got back.
    const send = () => visitor.open(SEND, hiddenFields(visitor.open(SEND, { ...entries, 'troop[t1]': '5' }).body));
    const told = (what: string) =>
      world.ledger.of('change').flatMap(({ change, facts }) => (change === what ? facts : []));
    // Nothing lies at x 100, which makes this the first of the two refusals expected below.
    visitor.open(SEND, { ...entries, x: '100' });
    // The order is confirmed but not carried out, and the ledger notes it as the second refusal.
    // The switch has to go back to quick before the order that really sets out.
    world.switches.set({ rallyPoint: { confirming: 'ignored' } });
    expect(send().body).not.toContain('outRaid');
    world.switches.set({ rallyPoint: { confirming: 'quick' } });
    send();
    expect(told('troops set out').at(-1)).toMatchObject({ village: 20001, troops: { t1: 5, t3: 2 } });
    // Six hours are enough for the incoming raid to land and for the sent troops to fight.
    world.advance(6 * 3_600_000);

    expect(told('order refused')).toEqual([
      { order: 'troops', village: 20001, reason: 'There is nothing to attack at these coordinates.' },
      { order: 'troops', village: 20001, reason: 'ignored' },
    ]);
    expect(told('troops recalled')).toHaveLength(1);
    expect(told('attack landed')).toMatchObject([{ place: { x: -12, y: 7 }, losses: { t1: expect.any(Number) } }]);
    // The losses equal what was sent, 5 t1 and 2 t3, so nobody survived this raid.
    expect(told('raid fought')).toMatchObject([{ village: 20001, place: { x: -3, y: 12 }, losses: { t1: 5, t3: 2 } }]);
  });

  test('refuses with the form and its entries', () => {
    const { body } = enter().visitor.open(SEND, { ...entries, x: '100' });
    // This id belongs to the confirmation, so its absence shows that the order is still at the
    // first step.
    expect(body).not.toContain('troopSendForm');
    expect(body).toMatch(/name="troop\[t3\]" value="2"/);
    expect(body).toMatch(/id="xCoordInput"[^>]*value="100"/);
  });

  test('comes aimed from the map, without a hero who is away', () => {
    const { world, look } = enter();
    // The map id has to come out as 12|-34 in the coordinate fields, and the event type from the
    // address has to be the one ticked.
    const aimed = look(`${SEND}&eventType=4&targetMapId=94047`);
    expect(aimed).toMatch(/id="xCoordInput"[^>]*value="12"[\s\S]*id="yCoordInput"[^>]*value="-34"/);
    expect(all(aimed, /value="(\d)" checked/g)).toEqual(['4']);
    expect(aimed).toContain('uhero');
    const [village] = world.state().villages;
    // Leaves only t1 at home. With a hero count of 0 the form drops the hero's cell altogether.
    if (village) village.troops = { t1: 5 };
    expect(look(SEND)).not.toContain('uhero');
  });
});

test('every farm list carries one id in all its places, and one total', () => {
  const { world, look } = enter();
  world.switches.set({ farmList: { collapsed: 'withRows' } });
  // The first piece is the markup before any list, so it is dropped.
  const lists = look(`${PAGE}&tt=99`).split('<div class="farmListWrapper').slice(1);
  // Each set gathers one value from all the places that show it, so a size of 1 means that they
  // agree. The number of slot rows goes in as a string because the other totals are matched as
  // text.
  const summaries = lists.map((list) => ({
    ids: new Set(all(list, /data-(?:list|farm-list-id)="(\d+)"/g)).size,
    totals: new Set([
      ...all(list, /Start \((\d+)\)/g),
      ...all(list, /farmListStatus">\u202D0\u202C\/\u202D(\d+)/g),
      ...all(list, /Add target \u202D(\d+)/g),
      String(all(list, /data-slot-id/g).length),
    ]).size,
  }));
  expect(summaries).toEqual(Array(5).fill({ ids: 1, totals: 1 }));
});
