/*
 * Checks the hero pages from outside, by opening addresses as a visitor and reading the text that
 * comes back. The tests compare the attributes page, the top bar and the adventure data with one
 * another, then follow the remembered tab, the wording of equipment and the start of an adventure.
 * Each test builds a fresh world, so nothing carries over between them.
 */
import { expect, test } from 'vitest';
import type { Scenario } from '../../scenario.ts';
import { createVisitor } from '../../visitor.ts';
import { createPracticeWorld } from '../../world.ts';

const BOARS_AND_BEARS = { x: -11, y: 10 };
/**
 * One way in milliseconds. It shows as 0:04:32 because 271.052 seconds are rounded up to 272.
 */
const TRAVELS_MS = 271_052;

/**
 * The clock stands at 0, so time passes through `world.advance` alone. No attacks are incoming
 * unless a scenario brings its own, which keeps the list of movements empty at the start.
 */
function visit(scenario: Scenario = {}) {
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario }, clock: () => 0 });
  const visitor = createVisitor(world);
  // Strips the invisible direction marks, so that expected texts can be written plainly.
  const read = (address: string) => visitor.open(address).body.replace(/[\u202D\u202C]/g, '');
  return { world, visitor, read };
}

/** The data of the adventure list, cut out of its script as a reader does it. */
function dataOf(page: string) {
  // The dot does not match a line break, so the data must stand on one line. If nothing matches,
  // `text` is empty and `JSON.parse` throws, which fails the test.
  const [, text = ''] = /HeroAdventure\.render\(\{viewData: (.*)\}\);/.exec(page) ?? [];
  return JSON.parse(text).data.ownPlayer.hero;
}

const HOME_LINK = '<a href="/karte.php?d=77582">Oakford</a>';

// The way back waits one second beyond the arrival, so 270.052 seconds remain and the page says
// 0:04:31. The dead hero has status 101 and is the one case expected to be regenerating.
test.each([
  { what: 'at home', scenario: {}, waits: 0, icon: 'statusHome_medium', topBar: 'heroHome', status: 100, says: [] },
  {
    what: 'on his way',
    scenario: { heroSetsOut: BOARS_AND_BEARS },
    waits: 0,
    icon: 'statusRunning_medium',
    topBar: 'heroRunning',
    status: 102,
    says: ['/karte.php?x=-11&amp;y=10"', '>0:04:32</span> at '],
  },
  {
    what: 'on his way back',
    scenario: { heroSetsOut: BOARS_AND_BEARS },
    waits: TRAVELS_MS + 1000,
    icon: 'statusRunning_medium',
    topBar: 'heroRunning',
    status: 103,
    says: ['Returning to', '>0:04:31</span> at '],
  },
  {
    what: 'dead',
    scenario: { hero: { health: 0 } },
    waits: 0,
    icon: 'statusDead_medium',
    topBar: 'heroDead',
    status: 101,
    says: ['<strong>0%</strong>'],
  },
])('the hero $what: every page agrees', ({ scenario, waits, icon, topBar, status, says }) => {
  const { world, read } = visit(scenario);
  world.advance(waits);
  const attributes = read('/hero/attributes');
  const adventures = read('/hero/adventures');
  for (const text of [...says, icon, topBar, HOME_LINK]) expect(attributes).toContain(text);
  expect(adventures).toContain(`<i class="${icon}"></i>`);
  expect(dataOf(adventures)).toMatchObject({ status: { status }, isRegenerating: status === 101 });
});

test('the portrait leads to the tab that was open last', () => {
  const { visitor } = visit();
  // A new session starts on the inventory, and opening `/hero` follows the redirect.
  expect(visitor.open('/hero').address).toBe('/hero/inventory');
  visitor.open('/hero/attributes');
  expect(visitor.open('/hero').address).toBe('/hero/attributes');
});

test('equipment is worded as readers know it', () => {
  // Fighting strength and mount are not set here, yet both are expected below: they come from the
  // practice world's own hero.
  const items = { itemHealth: 10, itemExperience: 15, itemReturnSpeed: 20, itemMountedSpeed: 5, damageReduction: 3 };
  const page = visit({ hero: items }).read('/hero/attributes');
  expect([...page.matchAll(/class="benefit">([^<]+)/g)].map(([, text]) => text)).toEqual([
    '+250 fighting strength',
    '+3 damage reduction',
    '+10 health regeneration per day',
    '+15% experience',
    '+20% return speed',
    '+5 speed for mounted hero',
    'Mounts hero',
  ]);
});

test('Explore sends the hero once, and the block names place and arrival', () => {
  const { world, visitor, read } = visit();
  const { adventures } = dataOf(read('/hero/adventures'));
  expect(adventures[2]).toEqual({ number: 2, place: 'cave', distance: 3.6, travelingDuration: 310, difficulty: 1 });
  // Takes the third button, which belongs to `adventures[2]` because the table keeps the order of
  // the data.
  const [, , tile = ''] = [...read('/hero/adventures').matchAll(/data-tile="(\d+)"/g)].map(([, id]) => id);
  const explore = () => JSON.parse(visitor.open('/hero/adventures/explore', { tile }).body).started;

  world.switches.set({ adventures: { explore: 'ignored' } });
  // An ignored press must leave no trace, so the movements are checked along with the answer.
  expect([explore(), world.state().movements]).toEqual([null, []]);
  world.switches.set({ adventures: { explore: 'starts' } });
  const started = explore();
  expect(started).toContain('class="adventureStarted cave"');
  // 0:05:10 is the 310 seconds announced in the list. The clock time is matched by its shape
  // alone.
  expect(started).toMatch(/>0:05:10<\/span> at \d\d:\d\d<\/p>/);
  // The second press is refused because the hero is away, and the one movement remains the only
  // one.
  expect([explore(), world.state().movements.length]).toEqual([null, 1]);
  expect(dataOf(read('/hero/adventures')).adventures).toHaveLength(5);
});
