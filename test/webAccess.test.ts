/*
 * Follows remote access from the device to a browser elsewhere: who gets in, what a grant allows,
 * and what must not leave the device. The long test is one story in which every step rests on
 * those before it, from the password and the switches through a sign-in that waits for approval to
 * a member with changing grants and the stopping of the bot. The plane plays the service in
 * between and records its calls, which are searched for secrets near the end. A device without a
 * workspace has a test of its own, since it has to stay silent.
 */
import { expect, test } from 'vitest';
import { openBrowser } from '../world/controlPlane/browser.ts';
import { HOUR, loadBot, seldomScans } from './rig/rig.ts';
import { openWorkspace } from './rig/workspace.ts';

const PASSWORD = 'a long web password';
const BOT_TOKEN = '123456789:AAE-practice-token-of-the-messenger';
const CHAT_ID = '4711471147';
const TOGGLE_FARM = ['executeCommand', ['farm.toggle']] as const;

test('a device that has joined no workspace asks nobody about browsers', async () => {
  const asked: unknown[] = [];
  // The request is noted and its promise never settles, so a request that was sent after all
  // stands in the list even if nobody waits for its answer.
  await using bot = await loadBot({ fetch: (request) => new Promise(() => asked.push(request)) });
  const refusal = { ok: false, code: 'web-access-not-configured' };
  expect(await bot.commands.getWebAccess()).toEqual(refusal);
  expect(await bot.commands.setWebAccessCredential('olive', PASSWORD)).toEqual(refusal);
  // An hour goes by so that a request made on a timer would be noticed too.
  await bot.pass(HOUR);
  expect(await bot.commands.getWebRelayStatus()).toEqual({ ok: true, serving: false, viewers: 0 });
  expect([asked, bot.log.filter((line) => line.includes('WEB RELAY'))]).toEqual([[], []]);
});

test('an approved browser sees the status and switches farming, once and only with the grant', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' }, { pagePace: 20 });
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  await using bot = await shared.load(plane.owner, {
    scenario: { incoming: [] },
    tune(config) {
      seldomScans(config);
      // The token is put into the settings so that the search for secrets further down has
      // something to find.
      Object.assign(config.telegram, { botToken: BOT_TOKEN });
    },
  });
  const { commands } = bot;
  await commands.setAttackProtectionSettings({ telegramEnabled: false, telegramChatIds: [CHAT_ID] });
  await bot.until(bot.start());
  // While the hand is at work the date runs fast, and a browser's request could run out.
  await bot.atRest();
  await commands.setFarmSettings({ sendAllEnabled: true });
  await commands.setWebAccessCredential('olive', PASSWORD);
  await commands.setWebAccessSwitches(true, true);

  const olive = openBrowser(plane, 'Laptop');
  const sessionId = String((await olive.signIn('olive', PASSWORD)).sessionId);
  expect(await commands.reviewWebAccessApproval(sessionId)).toMatchObject({ ok: true, decision: null });
  expect(await olive.read('getBotStatus')).toEqual({ ok: false, code: 'unauthorized' });
  // The first review came back without a decision and left the browser unauthorized. With this
  // answer from the desktop the same session is approved and may read.
  bot.desktop.reviewSignIn = async () => 'approve';
  await commands.reviewWebAccessApproval(sessionId);
  expect(await olive.read('getBotStatus')).toMatchObject({
    value: { bot: { state: 'running' }, farm: { enabled: false } },
  });
  expect(await commands.getWebRelayStatus()).toEqual({ ok: true, serving: true, viewers: 1 });

  await commands.setWebAccessMember(dana.member.id, true, ['actions.build']);
  await plane.ask(dana, 'PUT /workspace/web-access/credential', { username: 'dana', password: PASSWORD });
  const phone = openBrowser(plane, 'Phone');
  const waiting = await phone.signIn('dana', PASSWORD);
  await plane.ask(dana, `POST /workspace/web-access/approvals/${waiting.sessionId}/approve`);
  // Dana is signed in and approved, but her grant covers building. The refusal comes before the
  // command, so farming stays off.
  expect(await phone.write(...TOGGLE_FARM)).toEqual({ ok: false, code: 'web-relay-permission-denied' });
  expect(bot.status().farm.enabled).toBe(false);

  await commands.setWebAccessMember(dana.member.id, true, ['actions.farm']);
  const first = await phone.write(...TOGGLE_FARM, { key: 'one-press' });
  expect(first).toMatchObject({ value: { success: true, snapshot: { farm: { enabled: true } } } });
  // The first press is given time to take full effect, so the repeated one meets a bot that is
  // already farming.
  await bot.until(() => bot.changes('troops set out').length > 0);
  await bot.atRest();
  // The command is a toggle, so running it twice would switch farming off again. The same key
  // brings back the first answer, and farming stays on.
  expect(await phone.write(...TOGGLE_FARM, { key: 'one-press' })).toEqual(first);
  expect(bot.status().farm.enabled).toBe(true);

  // All that can be read without arguments is read, while the secrets stand in the log and in the settings.
  const gamePassword = bot.world.state().player.password;
  // The token and the game password are written into an ordinary field, so a command that returns
  // this setting as it stands would give them away.
  await commands.setAttackProtectionSettings({ telegramChatIds: [`${BOT_TOKEN} ${gamePassword}`] });
  // This proves the premise: were the password not in the log, the search below could pass with
  // nothing to find.
  expect(bot.log.join()).toContain(gamePassword);
  const answers = [];
  for (const name of Object.keys(commands)) answers.push(await olive.read(name));
  // Commands that need arguments may refuse. More than 15 good answers show that the loop really
  // read something, and no refusal may come from a handler that broke.
  expect(answers.filter(({ ok }) => ok).length).toBeGreaterThan(15);
  expect(answers.map(({ code }) => code)).not.toContain('web-relay-handler-failed');

  const confirmed = ['bot-lifecycle'];
  const unconfirmed = await olive.write('stopBot', [], { confirmed, password: 'a wrong password' });
  expect(unconfirmed).toEqual({ ok: false, code: 'web-relay-confirmation-required' });
  // Log events have to be among what was relayed, since the log is where the game password is
  // known to stand.
  expect(plane.relay.events.map(({ kind }) => kind)).toContain('bot:log');

  const relayed = JSON.stringify(plane.calls('deliverWebRelay').map(({ body }) => body));
  const ofWeb = [PASSWORD, plane.owner.credential];
  // The filter keeps the secrets that were found, so a failure names them instead of just saying
  // that there was one.
  expect([...ofWeb, gamePassword, BOT_TOKEN, CHAT_ID].filter((secret) => relayed.includes(secret))).toEqual([]);
  // The log is searched for the web password and the credential alone, because the game password
  // was shown above to be in it.
  expect(ofWeb.filter((secret) => bot.log.join().includes(secret))).toEqual([]);

  // The same request was refused with a wrong password. The right one is the only difference, and
  // now the bot stops.
  const stopped = await olive.write('stopBot', [], { confirmed, password: PASSWORD });
  expect(stopped).toMatchObject({ value: { bot: { state: 'stopped' } } });
});
