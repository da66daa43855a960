/*
 * Tests the marketplace through a visitor: every test builds its own practice world, opens
 * addresses in it and reads the markup that comes back. The clock is fixed at 0 and no incoming
 * troops are planned, so time moves only where a test advances it.
 */
import { expect, test } from 'vitest';
import { createVisitor } from '../../visitor.ts';
import { createPracticeWorld } from '../../world.ts';

const PAGE = '/build.php?id=25&gid=17';

function enter() {
  const world = createPracticeWorld({ clock: () => 0, scenario: { incoming: [] } });
  return { world, visitor: createVisitor(world) };
}

test.each([
  [PAGE, 'buildMarket"', 'value="Exchange resources"'],
  ['/build.php?gid=17&t=5', 'buildMarket"', 'id="marketplaceSendResources"'],
  [`${PAGE}&t=1`, 'buildMarket"', 'Nobody offers'],
  [`${PAGE}&t=2`, 'buildMarket buildMarketOffer"', 'id="marketplaceOffer"'],
])('%s is a tab of the marketplace', (address, contentClass, marker) => {
  const { body } = enter().visitor.open(address);
  for (const part of ['id="build" class="gid17 level20"', contentClass, marker]) expect(body).toContain(part);
  expect(body.match(/class="tabItem/g)).toHaveLength(4);
});

test('both ends see a delivery, and its sender the empty merchants coming back', () => {
  const { world, visitor } = enter();
  const groups = (village: number) => {
    const { body } = visitor.open(`/build.php?newdid=${village}&gid=17&t=5`);
    return [...body.matchAll(/totalCount">(\d)/g)].map(([, count]) => Number(count));
  };
  expect(groups(20002)).toEqual([1, 0]);
  expect(groups(20001)).toEqual([0, 1]);
  // Moves the world to exactly the arrival of the first delivery. The receiver's incoming group
  // then drops to 0, while the sender still counts one outgoing, which is now the way back.
  world.advance((world.state().deliveries[0]?.arrivesAt ?? 0) - world.state().now);
  expect(groups(20002)).toEqual([0, 0]);
  expect(groups(20001)).toEqual([0, 1]);
  const [, route = ''] = visitor.open(`${PAGE}&t=5`).body.split('class="delivery return"');
  // Merchants on their way back carry nothing, so all four resource amounts after the return
  // marker have to read 0.
  expect(route.match(/_small"><\/i><span class="value">\u202D0\u202C/g)).toHaveLength(4);
});

test.each([
  { x: -10, y: 9, says: '<a href="/profile/4711">Ada</a>' },
  { x: -3, y: 12, says: '<a href="/profile/512">Osric</a>' },
  { x: 50, y: 50, says: 'hasError' },
  { x: -12, y: 7, says: 'hasError' },
])('looks up who lives at $x|$y', ({ x, y, says }) => {
  expect(enter().visitor.open(`/market/target?x=${x}&y=${y}`).body).toContain(says);
});
