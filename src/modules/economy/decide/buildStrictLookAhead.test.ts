/*
 * Tests two decisions about building ahead: whether the task behind a head under construction may
 * go next, with a named refusal if not, and whether a waiting head may queue its own next level on
 * top of the one already queued.
 */
import { expect, test } from 'vitest';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { construct, field, group, taskOf, upgrade } from '../tasks/tasks.fixture.ts';
import { canStoredHeadQueueItsNextLevel, screenStrictLookAheadTask } from './buildStrictLookAhead.ts';

const head = taskOf('head', construct(30, 'mainBuilding', 5));
const cranny = upgrade(24, 'cranny', 3);
/**
 * The source matters: "resource-insufficient" alone is no refusal, but from "exact-executor" it
 * becomes "blocked-on-game-page".
 */
const nextOf = (...standing: [] | [BotBuildTask['lifecycle']['status'], string, string?]) => {
  const [status, code, source] = standing;
  return taskOf('next', cranny, status, code ? { code, details: source ? { source } : {} } : undefined);
};

test.each([
  { why: 'clear', refusal: null },
  { why: 'short of resources at its last read', next: nextOf('waiting', 'resource-insufficient'), refusal: null },
  { why: 'the queue ends', next: null, refusal: 'no-next-task' },
  { why: 'on the slot of the head', next: taskOf('next', upgrade(30, 'mainBuilding', 6)), refusal: 'shares-head-slot' },
  {
    why: 'on the slot where the head goes on',
    next: taskOf('next', upgrade(26, 'mainBuilding', 6)),
    refusal: 'shares-head-effective-slot',
  },
  { why: 'not approved', approvalOk: false, refusal: 'approval-failed' },
  { why: 'its slot is held', slotHeld: true, refusal: 'slot-held' },
  {
    why: 'refused by its page',
    next: nextOf('waiting', 'resource-insufficient', 'exact-executor'),
    refusal: 'blocked-on-game-page',
  },
  { why: 'being built', next: nextOf('waiting', 'attempt-observed-pending'), refusal: 'next-in-queue' },
])('the task after a head that is being built, $why: $refusal', ({ refusal, ...changes }) => {
  // The defaults describe a task that may go ahead, and the row's changes come last to override
  // them. The effective slot 26 differs from the head's own slot 30, so the two slot refusals can
  // be told apart.
  const question = { head, next: nextOf(), approvalOk: true, slotHeld: false, headEffectiveSlotId: 26, ...changes };
  expect(screenStrictLookAheadTask(question)).toBe(refusal);
});

// With a target of 5, a queued 4 leaves one level to add and a queued 5 leaves none; an unknown
// level refuses. A construction is refused at 1 but allowed at 2, and a group is refused even with
// levels left.
test.each([
  { action: field(1, 'woodcutter', 5), queued: 4, can: true },
  { action: field(1, 'woodcutter', 5), queued: 5, can: false },
  { action: field(1, 'woodcutter', 5), queued: null, can: false },
  { action: construct(30, 'mainBuilding', 5), queued: 1, can: false },
  { action: construct(30, 'mainBuilding', 5), queued: 2, can: true },
  { action: group('wood', [1, 3], 5), queued: 2, can: false },
  { action: field(1, 'woodcutter', 5), queued: 4, code: 'resource-insufficient', can: false },
])('$action.type to 5 with level $queued queued can go on top of it: $can', ({ action, queued, can, code }) => {
  // Rows without a code wait for the construction at their slot; the last row shows that another
  // reason refuses despite the free level.
  const waiting = taskOf('head', action, 'waiting', { code: code ?? 'pending-construction-at-slot' });
  expect(canStoredHeadQueueItsNextLevel(waiting, queued)).toBe(can);
});
