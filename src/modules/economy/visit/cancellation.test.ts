/*
 * Plays whole visits against a simulated game to check what becomes of a task whose order vanishes
 * from the queue. Each test lets a visit press an order, changes the game's orders or slots,
 * visits again and looks at the result code, the task states and the list of presses. The list of
 * presses is the main witness: a second entry for the same level means that the bot ordered again
 * what was cancelled.
 */
import { describe, expect, test } from 'vitest';
import { order, timeAfter } from '../decide/villageRead.fixture.ts';
import { refusal } from '../executor/executorResult.ts';
import { construct, group, SCOPE, upgrade } from '../tasks/tasks.fixture.ts';
import { setUp } from './visit.fixture.ts';

const MAIN = upgrade(26, 'mainBuilding', 3);
const HELD = 'held externally-cancelled';

describe.each(['strict', 'flexible'] as const)('an order that is cancelled in the game, %s order', (mode) => {
  test('holds its task and its slot until the owner resumes it', async () => {
    const { game, seen, ids, visit, code, states, taskStore } = setUp([MAIN, upgrade(26, 'mainBuilding', 4)], {}, mode);
    await code();
    // The order is gone long before it was due, so a single read is enough to hold the task.
    game.orders = [];

    expect(await visit()).toMatchObject({
      code: 'external-cancellation-held',
      details: { confirmation: 'before-finish' },
    });
    // The second task wants level 4 on the same slot and has to wait too, or it would order level
    // 3 again on its own way up.
    expect(await code()).toBe('earlier-task-on-slot-held');
    expect(states()).toEqual([HELD, 'waiting earlier-task-on-slot-held']);
    expect(seen.presses).toEqual(['26:3']);

    // Only the owner's resume allows the same level to be pressed a second time.
    taskStore.resumeHeldScopedTask({ ...SCOPE, taskId: ids[0] ?? '', resumedAt: timeAfter(0) });
    await code();
    expect(seen.presses).toEqual(['26:3', '26:3']);
  });

  test.each([
    { why: 'a level on top', action: upgrade(26, 'mainBuilding', 5) },
    { why: 'a twin field', action: group('wood', [1, 2], 2) },
  ])('is not hidden by a later attempt that was refused: $why', async ({ action }) => {
    const { game, seen, code, states } = setUp([action], {}, mode);
    await code();
    // The second visit tries a further order and is refused. That leaves a newer attempt on the
    // task, which must not cover the older one whose order is about to vanish.
    game.pressFaults.push(refusal('live-cost-unavailable'));
    await code();
    game.pressFaults = [];
    game.orders = [];
    await code();
    await code();

    expect(states()).toEqual([HELD]);
    expect(seen.presses).toHaveLength(1);
  });

  test('is found among the fields of a group, and where a new building was to stand', async () => {
    const fields = setUp([group('wood', [1, 2], 3)], {}, mode);
    await fields.code();
    await fields.code();
    // Two visits have ordered one field each; dropping the first order cancels the one on slot 1
    // and leaves the other running.
    fields.game.orders = fields.game.orders.slice(1);
    expect(await fields.visit()).toMatchObject({ code: 'external-cancellation-held', details: { slotId: 1 } });
    expect(fields.readOuts.getDurableBuildWorkPendingState(SCOPE)).toMatchObject({ onlyHeldTasks: true });

    const centre = setUp([construct(19, 'warehouse', 1)], {}, mode);
    await centre.code();
    // The slot is shown empty again, as it is when a new building is cancelled before its first
    // level.
    Object.assign(centre.game, { orders: [], slots: { ...centre.game.slots, 19: null } });
    expect(await centre.code()).toBe('external-cancellation-held');
  });

  test('needs two reads in a row when it was about to finish', async () => {
    const { game, code, visit, pass, states } = setUp([MAIN], {}, mode);
    await code();
    pass(480);
    const { orders } = game;
    const codes = [];
    // Missing, seen, missing: the sighting in between wipes out the first doubt, so the third read
    // counts as a first one again. Only the visit after the loop, which finds the order missing
    // twice running, holds the task.
    for (const shown of [[], orders, []]) {
      game.orders = shown;
      codes.push(await code());
    }

    expect(codes).toEqual([
      'external-cancellation-unconfirmed',
      'revalidation-waiting',
      'external-cancellation-unconfirmed',
    ]);
    expect(states()).toEqual(['waiting cancellation-unconfirmed']);
    expect(await visit()).toMatchObject({
      code: 'external-cancellation-held',
      details: { confirmation: 'second-read' },
    });
  });

  test('is not decided on a read with an entry that fits no slot', async () => {
    const { game, code, visit, states, seen } = setUp([MAIN], {}, mode);
    await code();
    // An entry that no slot can claim might be the missing order, so the task keeps its state and
    // nothing is pressed.
    game.orders = [{ ...order(0, 1), name: 'Moon Gate' }];

    expect(await visit()).toMatchObject({
      code: 'external-cancellation-undecided',
      capacity: { capacity: { reason: 'queue-entry-unattributed' } },
    });
    expect(states()).toEqual(['waiting attempt-observed-pending']);
    expect(seen.presses).toHaveLength(1);
  });

  test('is decided from both views when only the other can place an entry', async () => {
    const { game, code } = setUp([MAIN], {}, mode);
    await code();
    // The entry belongs to field 3, which the building view cannot place by itself. Once the
    // resource view has explained it, it no longer casts doubt on slot 26.
    game.orders = [order(3, 2)];
    expect(await code()).toBe('external-cancellation-held');
  });

  test('is told apart from a destroyed building, which is built up again', async () => {
    const { game, code, seen } = setUp([MAIN], {}, mode);
    await code();
    game.orders = [];
    // The level fell to 1 instead of staying put, so the task goes on and orders level 2, the next
    // one above what stands, although it had pressed level 3 before.
    game.slots[26] = ['mainBuilding', 1];
    await code();

    expect(seen.presses).toEqual(['26:3', '26:2']);
    expect(seen.lines.at(-1)).toContain(
      'detection=external-cancellation-destroyed observedLevel=1 attemptedTargetLevel=3',
    );
  });

  test('is told apart from a building that was replaced, whose task says so', async () => {
    const { game, code, seen, states } = setUp([upgrade(21, 'cranny', 2)], {}, mode);
    await code();
    Object.assign(game, { orders: [], slots: { ...game.slots, 21: ['warehouse', 1] } });
    await code();

    expect(states()).toEqual(['blocked building-identity-mismatch']);
    expect(seen.presses).toHaveLength(1);
  });
});

test.each([
  { isCancelled: true, states: ['waiting later-task-on-slot-held', HELD] },
  { isCancelled: false, states: ['waiting pending-construction-at-slot', 'waiting attempt-observed-pending'] },
])('strict order checks a later task on the slot of its head, cancelled: $isCancelled', async (expected) => {
  const { game, code, seen, states, taskStore } = setUp([upgrade(26, 'mainBuilding', 4), MAIN], { lanes: 1 });
  // Reversing the tasks for the first visit gets the second one pressed first. With the stored
  // order back, the head wants level 4 while the running order belongs to the task behind it.
  const { recoverScopedQueue } = taskStore;
  // The second task was the head when it was pressed.
  taskStore.recoverScopedQueue = (request) => {
    const recovered = recoverScopedQueue(request);
    if (!recovered.envelope) return recovered;
    return { ...recovered, envelope: { ...recovered.envelope, tasks: recovered.envelope.tasks.toReversed() } };
  };
  await code();
  taskStore.recoverScopedQueue = recoverScopedQueue;
  if (expected.isCancelled) game.orders = [];
  // Clears the reads of the first visit, so that the check below proves that the second one needs
  // a single read of the building view.
  seen.reads.length = 0;
  await code();

  expect(states()).toEqual(expected.states);
  expect(seen).toMatchObject({ presses: ['26:3'], reads: ['building'] });
});

test.each([
  { why: 'its own order', plan: [MAIN, group('wood', [1, 2], 2)], presses: ['26:3', '1:2'], cancelled: '1:2' },
  {
    why: "another task's on its slot",
    plan: [upgrade(21, 'cranny', 2), MAIN, upgrade(21, 'cranny', 3)],
    presses: ['21:2', '26:3'],
    cancelled: '21:2',
  },
])('the task after a head that is being built does not order a cancelled level again: $why', async (expected) => {
  const { game, code, seen } = setUp(expected.plan);
  // Five visits for two expected presses leave room for a wrong repeat to show up. The order is
  // taken away right after the visit that pressed it.
  for (let visit = 0; visit < 5; visit += 1) {
    await code();
    if (seen.presses.at(-1) === expected.cancelled)
      game.orders = game.orders.filter(({ slotId, level }) => `${slotId}:${level}` !== expected.cancelled);
  }
  expect(seen.presses).toEqual(expected.presses);
});
