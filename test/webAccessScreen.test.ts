/*
 * Takes an owner through the web access card of the control page, from the first password to
 * two-step verification. It is one long test whose steps build on each other, with a simulated
 * service and a simulated browser on the other side. Elements are found by the end of their id,
 * and texts are polled because the screen changes after the service has answered. The last part
 * checks that the secret and the recovery codes leave the document itself when they are no longer
 * shown.
 */
import { expect, test } from 'vitest';
import { openBrowser } from '../world/controlPlane/browser.ts';
import { totpCode } from '../world/controlPlane/totp.ts';
import { openWorkspace } from './rig/workspace.ts';

const PASSWORD = 'a long web password';

test('an owner opens the door to a browser, gives a member grants, and adds a second step', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' });
  const { plane } = shared;
  plane.addDual('Dana');
  await using bot = await shared.load(plane.owner);
  const screen = await bot.screen('dual');
  const control = (name: string) => screen.locator(`#webAccess${name}`);
  const shown = (name: string) => expect.poll(() => control(name).textContent());
  async function setPassword(repeat: string) {
    await control('Password').fill(PASSWORD);
    await control('PasswordRepeat').fill(repeat);
    await control('Save').click();
  }

  // The blank in front and the capitals are there on purpose: the name is saved as olive.b, and
  // the laptop signs in with that.
  await control('Username').fill(' Olive.B');
  await setPassword('another password');
  await shown('Error').toBe('The two passwords do not match.');
  // A mismatch empties the password field, which is why setPassword fills in both fields on every
  // call.
  expect(await control('Password').inputValue()).toBe('');
  await setPassword(PASSWORD);
  await shown('Status').toBe('Web sign-in is on for olive.b · Signed-in browsers: 0');
  await control('ViewSwitch').click();
  await shown('Notice').toBe('Web access settings saved.');

  await openBrowser(plane, 'Laptop').signIn('olive.b', PASSWORD);
  await control('ControlSwitch').click();
  bot.desktop.reviewSignIn = async () => 'approve';
  await screen.getByRole('button', { name: 'Review' }).click();
  await shown('Sessions').toContain('Laptop');
  // Nobody says yes to signing the laptop out.
  await control('ViewSwitch').click();
  await shown('Notice').toBe('');
  await expect.poll(() => control('ViewSwitch').isEnabled()).toBe(true);
  // Switching off is given up without a yes, so the box has to be ticked again, with no error
  // shown. It is read after the switch is enabled again, because before that the step is still
  // under way.
  expect([await control('ViewSwitch').isChecked(), await control('Error').textContent()]).toEqual([true, '']);

  const member = control('Members');
  await member.getByLabel('Web access').check();
  await member.getByLabel('Spend gold').check();
  await member.getByRole('button', { name: 'Settings' }).click();
  await member.getByLabel('FARM on/off').check();
  await member.getByRole('button', { name: 'Save' }).click();
  await shown('Notice').toBe('Member web access saved.');
  // The list has to match in full: ten grants that begin with settings. and then actions.farm,
  // eleven in all. The earlier tick at Spend gold therefore leaves no entry of another kind.
  const grants = [...Array.from({ length: 10 }, () => expect.stringMatching(/^settings\./)), 'actions.farm'];
  expect(await bot.commands.getWebAccessMembers()).toMatchObject({ members: [{ enabled: true, grants }] });

  await control('TotpEnable').click();
  await shown('TotpSecret').toMatch(/^(\w{4} )+\w+$/);
  // The secret is shown in groups of four, and the blanks have to go before a code can be worked
  // out from it.
  const secret = (await control('TotpSecret').innerText()).replaceAll(' ', '');
  // The code is made for the bot's own time and typed with a blank after the third digit, so
  // 123456 goes in as 123 456 and must still be accepted.
  await control('TotpCode').fill(totpCode(secret, bot.now()).replace(/.../, '$& '));
  await control('TotpConfirm').click();
  await shown('TotpStatus').toBe('Two-step verification is on. Recovery codes left: 10.');
  // If no code were shown, the empty default would make the checks below fail, since every string
  // contains the empty one.
  const [recoveryCode = ''] = (await control('TotpRecoveryCodes').innerText()).split('\n');
  expect(await screen.content()).not.toContain(secret);

  // For a moment the service can't be reached, and the screen has nothing to show.
  const refresh = screen.locator('[data-dual-action="refresh"]');
  plane.fault('down');
  await refresh.click();
  await control('Card').waitFor({ state: 'hidden' });
  // A hidden card is not enough. The content is the whole document, so the codes must have been
  // taken out of it.
  expect(await screen.content()).not.toContain(recoveryCode);
  plane.mend();
  await refresh.click();
  // The codes come back once the service answers again, so a short outage does not cost an owner
  // who has not written them down. Leaving for another view does remove them.
  await shown('TotpRecoveryCodes').toContain(recoveryCode);
  await screen.locator('.nav-item[data-view="farm"]').click();
  expect(await screen.content()).not.toContain(recoveryCode);
});
