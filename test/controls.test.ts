/*
 * Checks how the bot's commands, its module switches and its stored JSON files keep in step. Each
 * test loads a bot of its own, acts through `bot.commands`, `bot.run` or the switches, and then
 * reads the outcome back from the answers, the status or the files. Two of the tests start or
 * restart the bot, because what they check has to outlast a run. `changesThrough` collects calls
 * that would change something, so that one loop can judge them together.
 */
import { writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { CONTROL_COMMANDS, isControlCommand } from '../src/control/controlCommands.ts';
import { loadBot } from './rig/rig.ts';

const TASK = { villageId: '1', taskId: 'task' };
const APPROVAL = { villageId: '1', reviewedProposalDigest: 'digest', approvedAt: '2026-03-01T12:00:00.000Z' };
const APPROVED = { villageId: '1', approvalRecord: {}, approvalEventId: 'event' };

/**
 * The calls are made while this object is being built, so they have all started before the loop
 * awaits the first answer. The key of an entry is what a failed assertion prints, which tells the
 * change that got through. A new command that changes something needs an entry here to be covered.
 */
const changesThrough = (commands: CommandObject) => ({
  village: commands.updateVillageMilitarySettings('1', { enabled: false }),
  farm: commands.setFarmSettings({ sendAllEnabled: true }),
  farmReset: commands.resetFarmSettings(),
  gold: commands.setBuildGoldSettings({}),
  npc: commands.setNpcSettings({ dailyMaxSpendGold: 3 }),
  npcReset: commands.resetNpcSettings(),
  breaks: commands.setLongBreakSettings({ enabled: false }),
  breaksReset: commands.resetLongBreakSettings(),
  market: commands.setMarketSettings({ enabled: true }),
  marketReset: commands.resetMarketSettings(),
  protection: commands.setAttackProtectionSettings({ attackDetectionEnabled: false }),
  protectionReset: commands.resetAttackProtectionSettings(),
  token: commands.setTelegramBotToken('1:token'),
  tokenRemoval: commands.clearTelegramBotToken(),
  proxy: commands.saveBrowserProxySettings({ enabled: false }),
  visits: commands.setCombineVillageVisits(true),
  hero: commands.saveHeroSettings({ oases: { enabled: false } }),
  heroMode: commands.setHeroMode({ mode: 'dry-run' }),
  importChoice: commands.chooseSettingsImportFile(),
  import: commands.applySettingsImport('token'),
  approval: commands.approveBuildTemplateProposal({ ...APPROVAL, templateId: 'template' }),
  queueing: commands.queueBuildTemplateProposal(APPROVED),
  removal: commands.deleteBotBuildTask(TASK),
  forcedRemoval: commands.forceDeleteBotBuildTask(TASK),
  resumption: commands.resumeBotBuildTask(TASK),
  orderMode: commands.setBotBuildQueueOrderMode({ villageId: '1', mode: 'flexible' }),
  goldMark: commands.setBotBuildTaskFinishWithGold({ ...TASK, finishWithGold: true }),
  clearing: commands.clearBotBuildQueue({ villageId: '1' }),
});

test('inspection mode refuses the changes of every module, and lets only the refreshes by', async () => {
  await using bot = await loadBot();
  // JSON files are compared by content. For other files the second element is `false`, so only
  // their names count, and a change inside them goes unnoticed here.
  const stored = () => bot.files.list().map((name) => [name, name.endsWith('.json') && bot.files.read(name)]);
  const before = stored();
  bot.backEnd.foundation.inspectionMode.activate({ reason: 'operator-request' });

  for (const [change, answer] of Object.entries(changesThrough(bot.commands))) {
    // The answers don't share one shape: some carry the code as `error`, others as `reason`.
    // Searching the serialized answer covers both.
    expect(JSON.stringify(await answer), change).toContain('inspection-mode-active');
  }
  for (const name of Object.keys(CONTROL_COMMANDS).filter(isControlCommand)) {
    // A refresh passes inspection mode and then fails at the next hurdle, since this bot was
    // loaded but not started. `bot-not-ready` is therefore the sign that it was let by.
    const reason = name.endsWith('.refresh') ? 'bot-not-ready' : 'inspection-mode-active';
    expect(await bot.commands.executeCommand(name), name).toEqual({ success: false, reason });
  }
  expect(stored()).toEqual(before);
});

test('Stop All switches every module off, for all who ask and for the next start', async () => {
  await using bot = await loadBot();
  const { switches } = bot.backEnd.foundation;
  // A module that is off yields an empty array, which `flatMap` drops, so what remains is the
  // names of the enabled modules in the order of the status.
  const switchedOn = () =>
    Object.entries(bot.backEnd.buildSanitizedLifecycleStatus().modules).flatMap(([name, { enabled }]) =>
      enabled ? name : [],
    );
  for (const module of ['farm', 'build', 'military', 'hero', 'npc', 'autoDodge'] as const) switches.toggle(module);
  // Six toggles lead to seven enabled modules, because `attackDetection` is on as well. The names
  // and their order are those of the status, so the toggled `npc` appears as `npcExchange`, ahead
  // of `hero`.
  expect(switchedOn()).toEqual(['farm', 'build', 'military', 'attackDetection', 'autoDodge', 'npcExchange', 'hero']);

  await bot.run('automation.stop-all');
  expect(switchedOn()).toEqual([]);
  // Reading the switches again after a restart shows that the off state was stored and not just
  // held in memory.
  await bot.restart({ stopped: true });
  expect(switchedOn()).toEqual([]);
});

test('a start takes over what another program on the same folder has stored since', async () => {
  await using bot = await loadBot();
  await bot.start();
  await bot.until(bot.commands.stopBot());
  const villagesFile = 'state/villages/WORLD/villages.json';
  // The first village is changed by spreading it, so its other fields and the other villages go
  // back to the file as they were.
  const [village, ...others] = bot.files.read<object[]>(villagesFile) ?? [];
  const stored = {
    [villagesFile]: [{ ...village, maxFieldLevel: 7 }, ...others],
    'config/farm.json': { farmEnabled: true, recentlySentCooldownMinutes: 77 },
    'config/hero.json': { enabled: true },
    'config/npc.json': { autoEnabled: true, minimumCropToExchange: 7_777 },
    'config/attackProtection.json': { autoDodgeEnabled: true, baseScanIntervalMaxSeconds: 777 },
  };
  // The files are written while the bot is stopped, and the next start has to read them in place
  // of what it still holds from the first run.
  for (const [name, content] of Object.entries(stored)) bot.files.write(name, content);

  await bot.start();
  const { config, switches } = bot.backEnd.foundation;
  const { modules } = switches.readLocalOperationalState();
  expect(modules).toMatchObject({ farm: true, hero: true, npc: true, autoDodge: true });
  expect(config).toMatchObject({
    recentlySentCooldownMinutes: 77,
    npcExchange: { auto: { minimumCropToExchange: 7_777 } },
    attackDetection: { baseScanIntervalMaxSeconds: 777 },
  });
  expect(bot.status().villages[0]?.maxFieldLevel).toBe(7);

  await bot.until(bot.commands.stopBot());
  // A lone brace is not valid JSON, so parsing these two files fails. The start then has to keep
  // the values it had, such as 777 seconds, and must not fall back to others.
  for (const name of ['hero', 'attackProtection']) writeFileSync(bot.files.path(`config/${name}.json`), '{');
  await bot.start();
  expect(switches.readLocalOperationalState().modules, 'with files that can not be read').toEqual(modules);
  expect(config.attackDetection.baseScanIntervalMaxSeconds).toBe(777);
});

test('the status names its sections in one order, whichever module brings them', async () => {
  await using bot = await loadBot();
  // Object equality ignores the order of keys, so the names are joined into one string, where a
  // section that has moved shows up.
  expect(Object.keys(bot.status()).join(' ')).toBe(
    'generatedAt processStartedAt inspection pageCover bot farm build military hero market ' +
      'attackDetection attackGroups autoDodge npcExchange villages liveStatus execution longBreak',
  );
});
