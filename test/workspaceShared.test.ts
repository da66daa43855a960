import { expect, test } from 'vitest';
import { type Bot, MINUTE, SECOND, seldomScans } from './rig/rig.ts';
import { openWorkspace } from './rig/workspace.ts';

const QUICK = { pagePace: 20 };
const SHARED = { controlMode: 'SHARED', allowAllDualsToEditSettings: true } as const;
const CHAT_ID = '987654321';
const tune = seldomScans;

const farmOf = async (bot: Bot) => (await bot.commands.getFarmSettings()).settings;
const isFarmOn = (bot: Bot) => bot.backEnd.foundation.switches.isOn('farm');
const hasStarter = (bot: Bot) => bot.files.list().some((name) => name.endsWith('templates-v3.json'));

/** Until the device has that revision of the settings, and knows the switches. */
const untilAt = (bot: Bot, revision: number) =>
  bot.until(
    async () => {
      const { settings, operational } = await bot.commands.getWorkspaceSharedState();
      return settings.revision === revision && operational.initialized;
    },
    { withinMs: 2 * MINUTE },
  );

test('saves of different sections merge, one of the same section conflicts, and chat ids never travel', async () => {
  using shared = await openWorkspace({ controlMode: 'SHARED' });
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  await using owner = await shared.load(plane.owner, {
    files: { 'config/attackProtection.json': { telegramChatIds: [CHAT_ID] } },
  });
  await using dual = await shared.load(dana);
  for (const bot of [owner, dual]) await untilAt(bot, 1);
  const screen = await dual.screen('farm');
  const count = screen.locator('#farmSettingListCount');
  const banner = screen.locator('#farmSettingsSharedBanner');

  await banner.filter({ hasText: 'Read-only' }).waitFor();
  await owner.commands.setDualSettingsPermission(dana.member.id, true);
  await dual.until(() => banner.isHidden(), { withinMs: MINUTE });

  await owner.commands.setFarmSettings({ farmListCount: 4, yellowSwordFarmListNames: ['Oases'] });
  const protection = { baseScanIntervalMaxSeconds: 500, telegramChatIds: [`${CHAT_ID}0`] };
  expect(await dual.commands.setAttackProtectionSettings(protection)).toMatchObject({ sharedRevision: 3 });
  await expect.poll(() => count.inputValue()).toBe('4');
  await untilAt(owner, 3);
  expect((await farmOf(dual)).yellowSwordFarmListNames).toEqual(['Oases']);
  expect((await owner.commands.getAttackProtectionSettings()).settings).toMatchObject({
    baseScanIntervalMaxSeconds: 500,
    telegramChatIds: [CHAT_ID],
  });

  // Her poll has just failed, so only her save can find out what the owner has done.
  const mend = plane.fault('down', { device: dana });
  await owner.commands.setFarmSettings({ farmListCount: 5 });
  await count.fill('9');
  await dual.until(async () => (await dual.commands.getWorkspaceSharedState()).settings.lastError);
  mend();
  await screen.locator('#farmSettingsSave').click();
  await screen.locator('#farmSettingsError', { hasText: 'Settings changed on another device.' }).waitFor();
  expect(plane.documents.settings.content.farm).toMatchObject({ farmListCount: 5 });
  await screen.getByRole('button', { name: 'Reapply my change' }).click();
  await banner.waitFor({ state: 'hidden' });
  await untilAt(owner, 5);
  expect([(await farmOf(owner)).farmListCount, (await farmOf(dual)).farmListCount]).toEqual([9, 9]);
  expect(JSON.stringify(plane.ledger.map(({ body }) => body))).not.toContain(CHAT_ID);
});

test('without a network an OFF acts at once and arrives later, and an ON is refused', async () => {
  using shared = await openWorkspace(SHARED);
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  await using owner = await shared.load(plane.owner);
  await using dual = await shared.load(dana);
  await untilAt(owner, 1);
  await owner.run('farm.toggle');
  await dual.until(() => isFarmOn(dual), { withinMs: MINUTE });

  const mend = plane.fault('down', { device: dana });
  await dual.run('farm.toggle');
  expect(await dual.commands.executeCommand('build.toggle')).toMatchObject({
    success: false,
    reason: 'shared-operational-state-unreachable',
  });
  await dual.pass(2 * MINUTE);
  expect([isFarmOn(dual), isFarmOn(owner)]).toEqual([false, true]);

  mend();
  await owner.until(() => !isFarmOn(owner), { withinMs: 3 * MINUTE });
  expect(plane.documents.switches.content.modules).toMatchObject({ farm: false, build: false, attackDetection: true });
  expect(isFarmOn(dual)).toBe(false);
});

test('a leave whose answer was lost completes when it is repeated, and both devices are their own again', async () => {
  using shared = await openWorkspace(SHARED);
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  const desktop = { confirm: async () => true };
  await using owner = await shared.load(plane.owner, { desktop });
  await using dual = await shared.load(dana, { desktop });
  for (const bot of [owner, dual]) await untilAt(bot, 1);
  await dual.run('farm.toggle');
  expect([hasStarter(owner), hasStarter(dual)]).toEqual([false, false]);

  plane.fault('lostAnswer', { method: 'leaveWorkspaceMembership' });
  expect(await dual.commands.leaveDualWorkspace()).toMatchObject({ code: 'NETWORK_ERROR', left: false });
  expect([dana.member.isRevoked, isFarmOn(dual)]).toEqual([true, true]);
  plane.mend();
  await dual.restart({ stopped: true });
  expect(await dual.commands.leaveDualWorkspace()).toEqual({ ok: true, left: true });

  expect(dual.files.list().filter((name) => /identity|credential|shared-settings-state/.test(name))).toEqual([]);
  expect(await dual.commands.getDualOverview()).toMatchObject({
    code: 'CREDENTIAL_ABSENT',
    identity: null,
    executor: { coordinationRequired: false, hasAuthority: true },
  });
  expect([isFarmOn(dual), hasStarter(dual)]).toEqual([false, true]);
  const asked = plane.ledger.filter(({ device }) => device === dana).length;
  expect(await dual.commands.setFarmSettings({ farmListCount: 9 })).toMatchObject({ success: true });

  await owner.until(() => isFarmOn(owner), { withinMs: MINUTE });
  expect(await owner.commands.disableDualSharedAccess()).toMatchObject({ ok: true, sharedAccess: 'DISABLED' });
  await owner.until(() => hasStarter(owner), { withinMs: MINUTE });
  expect((await owner.commands.getWorkspaceSharedState()).operational).toMatchObject({ active: false, pending: false });
  expect([isFarmOn(owner), plane.ledger.filter(({ device }) => device === dana).length]).toEqual([false, asked]);
});

test("the owner hands the game to a member, who plays by the workspace's settings and only after the fence", async () => {
  using shared = await openWorkspace({}, QUICK);
  const { plane } = shared;
  const dana = plane.addDual('Dana', { canBecomeExecutor: false });
  const asked: unknown[] = [];
  const confirm = async (request: unknown) => asked.push(request) > 0;
  await using owner = await shared.load(plane.owner, { tune, desktop: { confirm } });
  const pressTimes = () => owner.world.ledger.of('press').map(({ at }) => at);
  await owner.start();
  await owner.atRest();
  const [village] = owner.backEnd.foundation.config.villages;
  const saved = await owner.commands.updateVillageMilitarySettings(String(village?.id), {
    military: { cropThreshold: 77 },
  });
  expect(saved).toMatchObject({ success: true });
  await using dual = await shared.load(dana, { tune });

  expect(await owner.commands.forceTransferDualControl(dana.id)).toMatchObject({
    ok: true,
    completedSteps: ['control-mode', 'eligibility', 'transfer'],
  });
  expect(asked).toMatchObject([
    {
      kind: 'force-transfer',
      current: { memberName: 'Olive' },
      target: { memberName: 'Dana', deviceName: "Dana's desk" },
      preparation: { controlMode: 'SHARED', grantEligibility: true },
    },
  ]);
  await owner.until(() => owner.status().bot.state === 'stopped');
  const ofOwner = pressTimes();
  expect((await dual.until(dual.commands.startBot())).bot.state).toBe('running');
  expect(ofOwner.at(-1)).toBeLessThan(Number(plane.controller.fenceAt()));
  expect(pressTimes()[ofOwner.length]).toBeGreaterThan(Number(plane.controller.fenceAt()));

  // Her device knew no village yet when the settings came.
  expect(dual.backEnd.foundation.config.villages[0]?.military?.cropThreshold).toBe(77);
});

test('before his first start an owner shares what his villages train, and is asked only about what he saved in an outage', async () => {
  using shared = await openWorkspace();
  const { plane } = shared;
  const file = 'state/villages/WORLD/villages.json';
  const trained = { id: '20001', name: 'Oakford', military: { trainingBuildings: [], cropThreshold: 77 } };
  plane.addDual('Dana');
  await using owner = await shared.load(plane.owner, { files: { [file]: [trained] } });
  await untilAt(owner, 1);
  expect(plane.documents.settings.content.military).toMatchObject({ villages: { 20001: { cropThreshold: 77 } } });

  owner.files.write(file, [trained, { id: '20002', name: 'Founded since' }]);
  await owner.restart({ stopped: true });
  await untilAt(owner, 1);
  expect((await owner.commands.getWorkspaceSharedState()).settings).toMatchObject({ active: true, notice: null });

  const mend = plane.fault('down');
  await owner.restart({ stopped: true });
  const dodgeTo = { targetsByVillageId: { 20001: { x: 2, y: 0 } } };
  expect(await owner.commands.setAttackProtectionSettings(dodgeTo)).toMatchObject({ success: true });
  mend();
  await untilAt(owner, 1);
  const { settings } = await owner.commands.getWorkspaceSharedState();
  expect(settings.notice).toEqual({ kind: 'decision-required', revision: 1 });
  expect((await owner.commands.getAttackProtectionSettings()).settings).toMatchObject(dodgeTo);
});

test('settings are not taken or saved in part while the service fails to tell their world', async () => {
  using shared = await openWorkspace(SHARED);
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  await using owner = await shared.load(plane.owner);
  await using dual = await shared.load(dana);
  for (const bot of [owner, dual]) await untilAt(bot, 1);
  const dodgeTo = (x: number) => ({ targetsByVillageId: { 20001: { x, y: 0 } } });
  await owner.commands.setAttackProtectionSettings(dodgeTo(1));

  const mend = plane.fault('down', { method: 'getCollaboration' });
  await dual.restart({ stopped: true });
  const save = () => dual.commands.setAttackProtectionSettings(dodgeTo(2));
  expect(await save()).toMatchObject({ success: false, reason: 'shared-settings-unreachable' });
  mend();
  await untilAt(dual, 2);
  expect((await dual.commands.getAttackProtectionSettings()).settings).toMatchObject(dodgeTo(1));
  expect(await save()).toMatchObject({ success: true });
  expect(plane.documents.settings.content.attackProtection).toMatchObject(dodgeTo(2));
});

test('a start takes the newest settings before the browser opens', async () => {
  using shared = await openWorkspace(SHARED, QUICK);
  const { plane } = shared;
  const dana = plane.addDual('Dana');
  const { settings } = plane.documents;
  const countsAtOpening: number[] = [];
  await using owner: Bot = await shared.load(plane.owner, {
    tune,
    onBrowserOpen: () => countsAtOpening.push(owner.backEnd.foundation.config.accountFarmListCount),
  });
  await untilAt(owner, 1);

  const payload = { ...settings.content, farm: { ...Object(settings.content.farm), farmListCount: 4 } };
  await plane.ask(dana, 'PUT /workspace/settings', { expectedRevision: 1, payload });
  plane.fault('slow', { method: 'getWorkspaceSettings', times: 1, ms: 2 * SECOND });
  await owner.start();
  expect(countsAtOpening).toEqual([4]);
});
