/*
 * Checks the direct build draft from the first row to the queued plan, with the preview back end
 * behind mocked commands. The tests press buttons through the public methods, switch villages
 * partway and hold back or replace single answers. They then look at the state, the row texts and
 * the number of calls, so both what the owner sees and what is sent are covered.
 */
import { expect, test, vi } from 'vitest';
import { createCommandObject } from '../../../../src/control/commandObject.ts';
import type { DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import { directBuildCommands } from '../../../preview/directBuild.ts';
import { SCENES } from '../../../preview/scenes.ts';
import { createDirectBuild, type DirectBuildDeps } from './directBuild.ts';
import { getDirectDraftRowDescriptors } from './draftRows.ts';
import { describeReviewState, getBuildDirectDraftMessage } from './reviewTexts.ts';

const HOME = '20418';
const upgrade = (slotId: number): DirectDraftItem => ({ kind: 'building-upgrade-one-level', slotId });

/** Over the real planner; the owner changes the village with `show`. */
function setUp() {
  const backEnd = directBuildCommands(SCENES.one({ now: 0 }).status);
  type Commands = DirectBuildDeps['commands'];
  // Each mock passes on to the back end by default, so a test can count calls or swap a single
  // answer and leave the rest working.
  const commands = {
    previewDirectBuildProposal: vi.fn<Commands['previewDirectBuildProposal']>(async (asked) =>
      backEnd.previewDirectBuildProposal(asked),
    ),
    approveDirectBuildProposal: vi.fn<Commands['approveDirectBuildProposal']>(async (asked) =>
      backEnd.approveDirectBuildProposal(asked),
    ),
    queueDirectBuildProposal: vi.fn<Commands['queueDirectBuildProposal']>(async () =>
      backEnd.queueDirectBuildProposal(),
    ),
  };
  let villageId: string | null = HOME;
  const direct = createDirectBuild({
    commands,
    villageId: () => villageId,
    // Every redraw also follows the shown village. The arrow looks up `direct` when it is called,
    // not while the constant is still being assigned.
    redraw: () => direct.follow(),
    refreshStatus: async () => {},
  });
  return {
    direct,
    commands,
    show(id: string | null) {
      // The village must change before `follow`, which reads it.
      villageId = id;
      direct.follow();
    },
    state: () => direct.state().review.state,
    rows: () => getDirectDraftRowDescriptors(direct.state(), null),
    message: () => getBuildDirectDraftMessage(direct.state(), null, false)?.text,
  };
}

test('a draft is approved and queued as one, and is then empty', async () => {
  const { direct, rows, commands } = setUp();
  await direct.add(upgrade(20));
  // The same slot twice is allowed: the second row builds on the first, so it shows a note in
  // place of a cost.
  await direct.add(upgrade(20));
  expect(rows()).toMatchObject([
    { text: '1. Warehouse (slot 20): 5 → 6', costText: 'Wood 445 / Clay 550 / Iron 310 / Crop 135', noteText: null },
    { costText: null, noteText: expect.stringContaining('earlier in this draft') },
  ]);
  // Two presses at once: the first marks the village as committing before it awaits anything, so
  // the second returns early and one call reaches the queue.
  await Promise.all([direct.approveAll(), direct.approveAll()]);
  expect(commands.queueDirectBuildProposal).toHaveBeenCalledOnce();
  expect(direct.state()).toMatchObject({ items: [], review: { state: 'queued', queueOutcome: { addedTasks: 1 } } });
});

test.each<[string, DirectDraftItem]>([
  ['blocked', { kind: 'building-construct-max', slotId: 22, buildingKey: 'brewery' }],
  ['nothing-to-add', { kind: 'resource-group-upgrade-to-level', group: 'wood', targetLevel: 1 }],
])('a plan that is %s is never approved', async (reached, request) => {
  const { direct, commands, state } = setUp();
  await direct.add(request);
  await direct.approveAll();
  expect(state()).toBe(reached);
  expect(commands.approveDirectBuildProposal).not.toHaveBeenCalled();
});

test('"upgrade all" is approved by its own buttons, once each, and leaves the draft alone', async () => {
  const { direct, commands } = setUp();
  await direct.add(upgrade(19));
  await direct.upgradeAll(false);
  // The review on show is now that of "upgrade all", so it doesn't match the draft and approveAll
  // returns without a call.
  await direct.approveAll();
  expect(commands.approveDirectBuildProposal).not.toHaveBeenCalled();
  // Unlike approveAll, these methods set no committing mark, so this checks that the review itself
  // lets a double press through just once.
  await Promise.all([direct.approve(), direct.approve()]);
  await Promise.all([direct.queue(), direct.queue()]);
  expect(commands.approveDirectBuildProposal).toHaveBeenCalledOnce();
  expect(commands.queueDirectBuildProposal).toHaveBeenCalledOnce();
  // The queued request isn't a draft, so the stored row for slot 19 is kept.
  expect(direct.state()).toMatchObject({ items: [upgrade(19)], review: { state: 'queued' } });
});

test('a new row that is refused is taken back; the 31st is never sent', async () => {
  const { direct, state, message } = setUp();
  await direct.add(upgrade(19));
  // The refused row has index 1, which equals the length of the draft before it was added. It is
  // therefore taken back, and the preview of what remains ends in `ready` beside the notice.
  await direct.add(upgrade(24));
  expect(direct.state().items).toEqual([upgrade(19)]);
  expect([state(), message()]).toEqual(['ready', 'Not added to the draft: Already at the maximum level, 10.']);

  // One row is already there, so 29 of these 30 fit and the last finds a full draft. Each call
  // stores its row before it awaits the preview, which is why calls made together still count up
  // correctly.
  await Promise.all(Array.from({ length: 30 }, () => direct.add(upgrade(19))));
  expect(direct.state().items).toHaveLength(30);
  expect(message()).toBe('A draft can hold at most 30 rows.');
});

test('a refusal of an earlier row marks that row and keeps the new one', async () => {
  const { direct, commands, rows } = setUp();
  await direct.add(upgrade(19));
  // Index 0 points at the row for slot 19, not at the new one with index 1, so nothing is taken
  // back.
  const details = { itemIndex: 0, itemError: { code: 'slot-not-found' } };
  commands.previewDirectBuildProposal.mockResolvedValueOnce({
    ok: false,
    error: { code: 'direct-request-draft-item-invalid', details },
  });
  await direct.add(upgrade(23));
  expect(rows().map(({ error }) => error)).toEqual([true, false]);
});

test('an approval that is answered after the owner left queues nothing; the draft waits for him', async () => {
  const { direct, commands, show, state } = setUp();
  await direct.add(upgrade(19));
  // Not awaited, so that the village changes while the approval is still on its way.
  const approving = direct.approveAll();
  show('other');
  expect(direct.state()).toMatchObject({ items: [], review: { state: 'idle', preview: null } });
  await approving;
  expect(commands.queueDirectBuildProposal).not.toHaveBeenCalled();
  show(HOME);
  // Returning starts a preview by itself, which finishes some time later; hence the poll.
  await expect.poll(state).toBe('ready');
});

test('an import locks its draft across a visit elsewhere, and its failure is shown on the return', async () => {
  const { direct, commands, show, state, message } = setUp();
  let fail = () => {};
  // The queue call stays open until `fail` is run. The promise runs its function at once, so
  // `fail` is already the real one when the test needs it.
  commands.queueDirectBuildProposal.mockReturnValueOnce(
    new Promise((resolve) => {
      fail = () => resolve({ ok: false, blocker: { code: 'disk-full' } });
    }),
  );
  await direct.add(upgrade(19));
  const approving = direct.approveAll();
  await expect.poll(state).toBe('queuing');
  // Both presses come while the plan is being queued and must change nothing.
  await Promise.all([direct.approveAll(), direct.add(upgrade(23))]);
  show('other');
  show(HOME);
  // The lock must still hold after the visit elsewhere, for each way of changing or replacing the
  // review.
  await Promise.all([direct.add(upgrade(23)), direct.clear(), direct.previewDraft(), direct.upgradeAll(false)]);
  expect(message()).toBe('Wait until the draft is approved and queued before changing it.');
  // The one call is from the first row; neither the return nor the locked presses started another
  // preview.
  expect(commands.previewDirectBuildProposal).toHaveBeenCalledOnce();

  show('other');
  // The failure arrives while another village is shown, so that village must stay idle and the
  // error must wait for the return.
  fail();
  await approving;
  expect(state()).toBe('idle');
  show(HOME);
  expect(direct.state().items).toEqual([upgrade(19)]);
  expect([state(), message()]).toEqual(['error', 'Could not add to the BUILD Queue: disk-full']);
});

test('no press ends in silence: a call that fails, one that nobody serves and a missing village are named', async () => {
  const { direct, commands, show } = setUp();
  commands.previewDirectBuildProposal.mockRejectedValueOnce(new Error('gone'));
  await direct.upgradeAll(true);
  expect(direct.state().review).toMatchObject({ state: 'error', error: { code: 'preview-failed' } });
  // A command object built from no handlers stands for a call that nobody serves; it must end in
  // an error text like a rejected call.
  commands.previewDirectBuildProposal.mockImplementationOnce(createCommandObject({}).previewDirectBuildProposal);
  await direct.upgradeAll(true);
  expect(describeReviewState(direct.state().review, null).text).toBe('Error: preview-failed');
  // Without a village the action itself isn't run, and the review carries the error instead.
  show(null);
  await direct.add(upgrade(19));
  expect(direct.state().review.error).toEqual({ code: 'village-id-required' });
});
