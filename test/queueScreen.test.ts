/*
 * Plays the owner at the queue screen while a builder works in a practice world, and compares what
 * the screen says with the orders the game really received. The first test carries one queue
 * through reordering, deletion, a cancelled order, resumption and clearing. The second covers a
 * task whose press left no known outcome. Steps build on each other, so their order can't be
 * changed.
 */
import { expect, test } from 'vitest';
import { construct, field, upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { cancelOrder } from '../world/model/construction.ts';
import { MILLBROOK, OAKFORD, startBuilder } from './building.fixture.ts';
import { HOUR, MINUTE } from './rig/rig.ts';

test('the owner reorders, resumes, removes and clears, and the game gets only what is left', async () => {
  // The small stock matters: the Granary at the head of the queue gets no order from it, while the
  // Cranny behind it does once the order is flexible.
  await using bot = await startBuilder({ villages: { [OAKFORD]: { stock: [300, 300, 300, 300] } } });
  bot.plan([upgrade(21, 'granary', 16), construct(32, 'cranny', 1), upgrade(26, 'mainBuilding', 12)]);
  bot.plan([field(6, 'clayPit', 5)], MILLBROOK);
  // An empty stock keeps Millbrook's task waiting until the queue is cleared near the end.
  bot.village(MILLBROOK).stock = [0, 0, 0, 0];
  await bot.buildOnce();
  const screen = await bot.screen('queue');
  const card = (title: string) => screen.locator('.queue-group-card', { hasText: title });
  const titles = () => screen.locator('.queue-group-title').allTextContents();
  // Looks for the button inside the modal only, since cards carry buttons such as Resume with the
  // same name. Waiting for the result text makes sure that the deed is done before the next step.
  const answer = async (button: string, result: string) => {
    await screen.locator('#modalOverlay').getByRole('button', { name: button }).click();
    await screen.locator('#queueManageResult', { hasText: result }).waitFor();
  };
  const choose = (villageId: string) =>
    screen.locator(`#queueOverviewRows [data-village-id="${villageId}"] button`).click();

  await choose(OAKFORD);
  await expect.poll(titles).toEqual(['Granary', 'Cranny', 'Main Building']);
  expect(await card('Main Building').locator('.queue-step-row').count()).toBe(2);
  expect(bot.orders()).toEqual([]);

  await screen.locator('#queueOrderModeToggle').click();
  await screen.getByText('Order mode set: Flexible').waitFor();
  // Waits for the order and for the next planned wake, so the builder has finished its round
  // before the screen is read.
  await bot.until(() => bot.orders().length > 0 && bot.build().nextWake, { withinMs: 3 * MINUTE });
  expect(bot.orders()).toEqual(['32:1']);
  await card('Cranny').getByText('In Travian queue until').waitFor();
  expect(await screen.locator('#queueActualRows').textContent()).toMatch(/^Cranny.*Slot 32/);

  await card('Granary').getByRole('button', { name: 'Delete' }).click();
  await screen.locator('#modalCancel').click();
  // A cancelled question must leave all three tasks in place.
  expect(bot.tasks()).toHaveLength(3);
  await card('Granary').getByRole('button', { name: 'Delete' }).click();
  await answer('Confirm', 'BUILD task removed.');
  await card('Main Building').getByLabel('Finish with gold').click();
  await screen.getByText('The task will be finished with gold').waitFor();
  // Polled, because the box may be redrawn after the message has appeared.
  await expect.poll(() => card('Main Building').getByLabel('Finish with gold').isChecked()).toBe(true);
  await card('Main Building').getByRole('button', { name: 'Delete' }).click();
  await answer('Confirm', 'BUILD task removed.');
  await expect.poll(titles).toEqual(['Cranny']);

  // Cancels the order in the world itself, behind the bot's back. The bot has to notice it and
  // hold the task rather than order again by itself.
  cancelOrder(bot.world.state(), bot.village(), bot.village().orders[0]?.id ?? 0);
  await bot.until(() => bot.tasks()[0]?.lifecycle.status === 'held');
  await card('Cranny').getByText('Cancelled in game').waitFor();
  await card('Cranny').getByRole('button', { name: 'Resume' }).click();
  await answer('Resume', 'Task resumed.');
  await bot.untilDone();
  await screen.getByRole('tab', { name: 'History' }).click();
  await screen.locator('.queue-bot-row', { hasText: 'Cranny → level 1' }).click();
  expect(await screen.locator('#queueTaskDetailStatus').textContent()).toBe('Completed');
  expect(await screen.locator('#queueTaskDetailForceDelete').isVisible()).toBe(false);
  await screen.keyboard.press('Escape');

  await screen.getByRole('tab', { name: 'Active' }).click();
  await choose(MILLBROOK);
  await expect.poll(titles).toEqual(['Clay Pit']);
  await screen.locator('#queueClearButton').click();
  await answer('Confirm', 'Queue cleared.');
  await screen.getByText('No village has BUILD tasks').waitFor();
  // Now both villages are rich and an hour passes, so a task that had survived its removal could
  // be ordered. Oakford shows "32:1" twice, once before the cancellation and once after Resume,
  // and Millbrook shows nothing.
  for (const villageId of [OAKFORD, MILLBROOK]) bot.village(villageId).stock = [9_000, 9_000, 9_000, 9_000];
  await bot.pass(HOUR);
  expect([bot.orders(), bot.orders(MILLBROOK)]).toEqual([['32:1', '32:1'], []]);
});

test('a task whose press has no known outcome is removed only by force', async () => {
  await using bot = await startBuilder();
  // The switch has to be set before the build, whose press then ends without a known outcome.
  bot.world.switches.set({ building: { order: 'usedUp' } });
  bot.plan([field(6, 'clayPit', 7)]);
  await bot.buildOnce();
  const screen = await bot.screen('queue');
  const result = screen.locator('#queueManageResult');

  await screen.locator('#queueOverviewRows button').click();
  await screen.locator('.queue-delete-button').click();
  await screen.locator('#modalConfirm').click();
  // The plain delete is refused with a pointer to the details, the only place where this test can
  // force it.
  await result.getByText('Open Task Details to Force Delete it.').waitFor();
  await screen.locator('.queue-step-row').click();
  await screen.locator('#queueTaskDetailForceDelete').click();
  await screen.locator('#modalConfirm').click();
  await result.getByText('BUILD task force-deleted').waitFor();
  expect(bot.tasks()).toEqual([]);
});
