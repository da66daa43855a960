/*
 * Plays a shared account through with two bots, the owner's and a second member's, that meet at
 * one control plane. The first test is a single long story in which each step needs the one
 * before: he changes her right, hands her control, she stops the automation and then leaves. What
 * one side does is checked on the screens, in the plane's own records or through the other bot,
 * which learns of it after a delay. The second test shows the same screen for a bot without such a
 * plane.
 */
import { expect, test } from 'vitest';
import { loadBot, MINUTE } from './rig/rig.ts';
import { openWorkspace } from './rig/workspace.ts';

const SOON = { timeout: 20_000 };

test("the owner changes a member's right and hands her control, and she leaves", async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' });
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  await using owner = await shared.load(plane.owner);
  // Her desktop agrees to whatever it is asked. The owner's gets no such answer here, and is given
  // one halfway through.
  await using dual = await shared.load(dana, { desktop: { confirm: async () => true } });
  // His screen is opened only after the first settings revision and the shared switches exist, so
  // the steps below don't run into the setup.
  await owner.until(async () => {
    const { settings, operational } = await owner.commands.getWorkspaceSharedState();
    return settings.revision === 1 && operational.initialized;
  });
  const his = await owner.screen('dual');
  await his.locator('#dualActivityList > *').first().waitFor();
  // Found by member id, so the same selector still fits after her name has been joined by the note
  // that she was removed.
  const herRow = `.tl-dual-member[data-member-id="${dana.member.id}"]`;
  const right = his.locator(herRow).getByRole('switch');
  const radio = his.locator(herRow).getByRole('radio');

  await right.click();
  await his.getByText('Saved.', { exact: true }).waitFor();
  await expect.poll(() => right.isChecked(), SOON).toBe(true);
  expect(dana.member.canEditSettings).toBe(true);

  // What is open in the log stays open while the entry grows into a group, and the group grows.
  await his.locator('#dualActivityList > div', { hasText: 'settings permission' }).locator('summary').click();
  await right.click();
  await his.locator('[data-dual-audit-group] > summary', { hasText: 'settings permission' }).click();
  // This is the third change: on, off and on again. The group therefore counts ×3, and the right
  // is granted when the story goes on.
  await right.click();
  await his.locator('[data-dual-audit-group][open]', { hasText: '×3' }).waitFor();
  await his.getByText('canEditSettings: off → on').last().waitFor();

  // He declines the dialog first.
  const asked = plane.calls('getAuditLog').length;
  await radio.click();
  // A further request for the log shows that the screen has dealt with the refusal. Reading the
  // radio button earlier could pass just because nothing had happened yet.
  await expect.poll(() => plane.calls('getAuditLog').length, SOON).toBeGreaterThan(asked);
  expect([await radio.isChecked(), await his.locator('#dualActionError').textContent()]).toEqual([false, '']);
  owner.desktop.confirm = async () => true;
  await radio.click();
  await his.getByText("transferred control to Dana's desk").waitFor();
  expect(await radio.isChecked()).toBe(true);
  expect(await his.locator('#dualActionNotice').textContent()).toBe('Control was transferred.');

  await dual.until(async () => (await dual.commands.getWorkspaceSharedState()).operational.mayEdit, {
    withinMs: MINUTE,
  });
  const hers = await dual.screen('dual');
  await hers.locator('#dualSummaryController', { hasText: "Dana's desk (this device)" }).waitFor();
  // She holds control already, so the section must offer her nothing that she could still press.
  expect(await hers.locator('#dualSectionControl :is(input, button):enabled:visible').count()).toBe(0);
  await hers.getByRole('button', { name: 'Stop all' }).click();
  await hers.locator('#modalConfirm').click();
  await hers.getByText('All automation modules were switched off.').waitFor();
  // Read from the plane's document and not from her screen, so it proves that the stop has reached
  // the shared switches.
  expect(Object.values(plane.documents.switches.content.modules)).not.toContain(true);

  // The answer to her leave is lost: the workspace is closed to her, and she can still finish.
  const mend = plane.fault('lostAnswer', { method: 'leaveWorkspaceMembership' });
  const leave = hers.getByRole('button', { name: 'Leave shared account' });
  await leave.click();
  await hers.locator('#dualStatusLine', { hasText: 'no longer has access' }).waitFor();
  // From here on answers get through again, and the same button has to finish what the first click
  // left open.
  mend();
  await leave.click();
  await hers.getByText('You have left the shared account.').waitFor();
  await hers.locator('#dualStatusLine', { hasText: 'holds no credential' }).waitFor();
  expect(await hers.locator('#dualShell').innerText()).not.toContain('Olive');
  // After leaving, no file whose name points to an identity or a credential may remain with her
  // bot.
  expect(dual.files.list().filter((name) => /identity|credential/.test(name))).toEqual([]);

  await his.locator('[data-dual-action="refresh"]').click();
  await his.locator(herRow, { hasText: 'Removed from this account' }).waitFor();
  expect(await his.locator('#dualSummaryController').textContent()).toBe('No active executor');
});

test('a build without a control plane says so, and shows nothing else', async () => {
  await using bot = await loadBot();
  const screen = await bot.screen('dual');
  await screen.getByRole('heading', { name: 'DUAL is unavailable in this build' }).waitFor();
  expect(await screen.locator('#dualShell :is(.tl-card, #dualStatusLine):visible').count()).toBe(1);
});
