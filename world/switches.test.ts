/*
 * Switches change what a practice world shows, and these tests watch them through the pages a
 * visitor gets. Each test starts a world of its own, sets a patch and then opens pages or moves
 * the clock, so the order of the steps is part of what is tested.
 */
import { expect, test } from 'vitest';
import type { StatePatch } from './switches.ts';
import { createVisitor } from './visitor.ts';
import { createPracticeWorld } from './world.ts';

const start = () => {
  // The clock stands still at 0, so time passes only through world.advance.
  const world = createPracticeWorld({ clock: () => 0, scenario: { incoming: [] } });
  return { world, visitor: createVisitor(world) };
};

test('a state holds for good, for some pages, or from a later moment on', () => {
  const { world, visitor } = start();
  // Every call opens a page and so uses up one of those a state is set for.
  const hasMovements = () => visitor.open('/dorf1.php').body.includes('id="movements"');
  world.switches.set({ village: { movements: 'missing' } }, { pages: 2 });
  expect([hasMovements(), hasMovements(), hasMovements()]).toEqual([false, false, true]);
  world.switches.set({ village: { movements: 'missing' } }, { afterMs: 1000 });
  expect(hasMovements()).toBe(true);
  world.advance(1000);
  expect(hasMovements()).toBe(false);
  world.switches.set({ village: { movements: 'shown' } });
  expect(hasMovements()).toBe(true);
});

test('a misspelt state is refused with those the switch knows', () => {
  // JSON.parse returns any, so the misspelt word gets past the compiler and reaches the check at
  // run time.
  const patch: StatePatch = JSON.parse('{"village":{"movements":"gone"}}');
  expect(() => start().world.switches.set(patch)).toThrow('it knows shown, missing, otherLanguage');
});

test('a lost session ends at the next page and begins anew with the login', () => {
  const { world, visitor } = start();
  // Only one page loses the session, so the logins after it meet a working world.
  world.switches.set({ login: { session: 'lost' } }, { pages: 1 });
  expect(visitor.open('/dorf1.php').address).toBe('/');
  const { name, password } = world.state().player;
  expect(visitor.open('/login.php', { name, password: 'wrong' }).address).toBe('/login.php');
  expect(visitor.open('/login.php', { name, password }).address).toBe('/dorf1.php');
});
