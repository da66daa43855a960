/*
 * Checks when canSecondOrderCome lets another order join the one under construction. The first
 * task of each case waits on its own main building construction, and at most one other task stands
 * beside it. Both go into an otherwise empty envelope.
 */
import { expect, test } from 'vitest';
import { emptyEnvelope } from '../tasks/taskEnvelope.ts';
import { construct, SCOPE, taskOf, upgrade } from '../tasks/tasks.fixture.ts';
import { gameQueueOf } from '../village/snapshots.fixture.ts';
import { canSecondOrderCome } from './secondOrder.ts';

/**
 * With this reason a waiting task counts as tied to a running construction, not as a free
 * candidate for a second order.
 */
const PENDING = { code: 'pending-construction-at-slot' };
const running = (level: number) => taskOf('running', upgrade(26, 'mainBuilding', level), 'waiting', PENDING);
const other = (...lifecycle: [status: 'planned' | 'waiting' | 'blocked', reason?: { code: string }]) =>
  taskOf('other', construct(19, 'barracks', 1), ...lifecycle);

test.each([
  { why: 'nothing else is to be built', tasks: [running(3)], comes: false },
  { why: 'its own next level may go on top', tasks: [running(4)], comes: true },
  { why: 'another task is planned', tasks: [running(3), other('planned')], comes: true },
  {
    why: 'another lacks resources',
    tasks: [running(3), other('waiting', { code: 'resource-insufficient' })],
    comes: true,
  },
  {
    why: 'another needs what is being built',
    tasks: [running(3), other('waiting', { code: 'prerequisite-under-construction' })],
    comes: false,
  },
  { why: 'another is blocked', tasks: [running(3), other('blocked')], comes: false },
])('beside a running level 3 a second order may come: $comes, as $why', ({ tasks, comes }) => {
  // The entry runs to level 3, so running(3) has nothing left to order, while running(4) can still
  // add level 4.
  const queue = gameQueueOf({ eventId: 1, targetLevel: 3 });
  expect(canSecondOrderCome({ ...emptyEnvelope(SCOPE), tasks }, queue)).toBe(comes);
});
