/*
 * Checks that each state that should be visible changes the markup of its family's pages, and that
 * the change ends by itself. The cases are derived from SWITCHES: PAGES says where to look, and
 * UNSEEN takes out the states that leave no trace in the markup. A new state is therefore tested
 * without further work, but one that alters no markup has to be entered in UNSEEN or its test
 * fails.
 */
import { expect, test } from 'vitest';
import type { Scenario } from '../scenario.ts';
import { SWITCHES } from '../switches.ts';
import { createVisitor } from '../visitor.ts';
import { createPracticeWorld } from '../world.ts';

/** Where the states of each family show. */
const PAGES = [
  ['lobby', ['https://lobby.practice.test/']],
  ['frame', ['/dorf1.php']],
  ['village', ['/dorf1.php', '/dorf2.php']],
  ['queue', ['/dorf1.php', '/village/finish-now']],
  ['statistics', ['/village/statistics']],
  ['profile', ['/profile/4711']],
  ['building', ['/build.php?id=20&gid=10&newdid=20002', '/build.php?id=27']],
  ['training', ['/build.php?id=22&gid=19&newdid=20002']],
  ['market', ['/build.php?gid=17&t=0', '/build.php?gid=17&t=5']],
  ['sendResources', ['/build.php?gid=17&t=5', '/market/target?x=-10&y=9']],
  ['offers', ['/build.php?gid=17&t=2', '/market/offers']],
  ['exchange', ['/market/exchange']],
  ['rallyPoint', ['/build.php?id=39&gid=16&tt=1', '/build.php?id=39&gid=16&tt=2']],
  ['farmList', ['/build.php?id=39&gid=16&tt=99']],
  ['simulator', ['/build.php?id=39&gid=16&tt=3']],
  ['hero', ['/hero/attributes']],
  ['adventures', ['/hero/adventures']],
  ['map', ['/karte.php']],
  ['tileDialog', ['/map/tile?x=-11&y=10', '/map/tile?x=-16&y=5']],
] as const;
/** They change what a press does, or when an answer comes, but no markup. */
const UNSEEN = [
  'lobby.playNow.refused',
  'frame.cover.onNextMove',
  'frame.coverButton.person',
  'queue.use.ignored',
  'queue.use.slow',
  'profile.answer.slow',
  'building.page.slow',
  'training.order.ignored',
  'training.order.slow',
  'sendResources.send.ignored',
  'sendResources.send.slow',
  'offers.create.noRow',
  'offers.create.twoRows',
  'offers.create.dialogStays',
  'exchange.redeem.ignored',
  'exchange.redeem.slow',
  'rallyPoint.sending.refused',
  'rallyPoint.sending.slow',
  'rallyPoint.confirming.slow',
  'rallyPoint.confirming.ignored',
  'rallyPoint.confirmedTroops.extra',
  'simulator.healthLine.otherLanguage',
  'farmList.answer.slow',
  'farmList.rest.long',
  'simulator.simulate.slow',
  'simulator.simulate.ignored',
  'adventures.explore.ignored',
  'adventures.explore.unclear',
  'map.data.late',
  'map.data.failing',
  'map.data.noTiles',
  'map.data.tileTwice',
  'map.data.otherCoordinates',
  'tileDialog.opening.slow',
];

/**
 * Gives the pages something for the states to act on: building orders, a training order and a raid
 * on its way. A state that alters a row could not show if there were no such row.
 */
const SCENARIO: Scenario = {
  villages: {
    20001: { orders: [{ slot: 2 }, { slot: 27, building: 'townHall' }] },
    20002: { training: [{ building: 'barracks', unit: 't1', count: 5 }] },
  },
  incoming: [{ on: 20001, from: { x: -3, y: 12 }, kind: 'raid', troops: { t1: 60 }, travelsSeconds: 900 }],
};

/**
 * The first state of a switch is the normal one and is skipped. For the statistics table, with
 * shown, late and missing, this leaves two cases, late and missing.
 */
const cases = PAGES.flatMap(([family, pages]) => {
  const switches: Readonly<Record<string, readonly string[]>> = SWITCHES[family];
  // UNSEEN is matched by the full text family.name.state, so a misspelt entry excludes nothing and
  // its state is tested after all.
  return Object.entries(switches)
    .flatMap(([name, [, ...states]]) => states.map((state) => ({ family, name, state, pages })))
    .filter(({ state, name }) => !UNSEEN.includes(`${family}.${name}.${state}`));
});

test.each(cases)('$family.$name "$state" shows, and goes again', ({ family, name, state, pages }) => {
  // A world of its own keeps the cases apart. The clock stands still, since a countdown that moved
  // on between two looks would make the pages differ without any state.
  const world = createPracticeWorld({ clock: () => 0, scenario: SCENARIO });
  const visitor = createVisitor(world);
  const look = () => pages.map((page) => visitor.open(page).body).join('\n');
  const plain = look();
  // The state is set for as many page openings as one look makes. The next look has to differ and
  // use them up, so that the one after it matches the plain pages again; the order of the two
  // checks matters.
  world.switches.set({ [family]: { [name]: state } }, { pages: pages.length });
  expect(look()).not.toBe(plain);
  expect(look()).toBe(plain);
});
