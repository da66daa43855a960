/*
 * Runs whole bots on their system screen to prove what may leave a device and what may enter it.
 * One test exports the settings of one bot and imports them into another, with refused files, a
 * failing write and a file from another game world in between. The other takes a proxy login
 * through saving, restart, check and removal against a small local server. Both work by pressing
 * the screen's controls, waiting with shows for its texts, and then comparing settings, files and
 * log.
 */
import { once } from 'node:events';
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { templateOf } from '../src/modules/economy/templates/templates.fixture.ts';
import { BOT_TOKEN } from '../src/modules/notifications/telegram.fixture.ts';
import { changed } from '../src/modules/settingsTransfer/device.fixture.ts';
import { loadBot } from './rig/rig.ts';

type Bot = Awaited<ReturnType<typeof loadBot>>;

const PASSWORD = 'pr0xy-s3cret';
const TARGETS = { 20002: { x: 3, y: 4 } };
/**
 * Values that a test can recognise again after the import; the list name belongs to one game
 * world, the minutes do not.
 */
const FARM = { intervalMinMinutes: 41, intervalMaxMinutes: 43, yellowSwordFarmListNames: ['Oases'] };

/** Waits until the element says so. */
async function shows(screen: Page, id: string, text: string): Promise<void> {
  await expect.poll(() => screen.locator(`#${id}`).textContent(), { timeout: 30_000 }).toContain(text);
}

/**
 * Stands in for the file dialog: the text is written to a scratch file, the dialog is made to
 * answer with its path, and then import is pressed. Nothing is applied until the confirm button is
 * clicked.
 */
async function choose(bot: Bot, screen: Page, text: string): Promise<void> {
  const path = join(bot.files.scratch, 'chosen.json');
  writeFileSync(path, text);
  bot.desktop.chooseFile = async () => path;
  await screen.locator('#settingsTransferImport').click();
}

async function exportFromAnotherDevice(): Promise<string> {
  await using bot = await loadBot({
    files: {
      'config/app.json': { language: 'de', combineVillageVisits: true },
      'config/farm.json': { ...FARM, farmEnabled: true },
      'config/npc.json': { minimumCropToExchange: 2100, autoEnabled: true },
      'config/attackProtection.json': { autoDodgeMode: 'live', targetsByVillageId: TARGETS, autoDodgeEnabled: true },
    },
  });
  // Left disabled, because only the absence of its host and password from the export matters here.
  const proxy = { enabled: false, type: 'http', host: 'gate.example', port: '80', username: 'ann', password: PASSWORD };
  // The three calls start together as the list is built; the loop only waits for them and checks
  // their answers.
  const saves = [
    bot.commands.setTelegramBotToken(BOT_TOKEN),
    bot.commands.saveBrowserProxySettings(proxy),
    bot.commands.createBuildTemplate(templateOf('woods')),
  ];
  for (const saved of saves) expect(await saved).toMatchObject({ success: true });

  const screen = await bot.screen('system');
  await screen.locator('#settingsTransferExport').click();
  // The file name appears in the status once the export is done, so the saved text is read after
  // this and not before.
  await shows(screen, 'settingsTransferStatus', 'taloven-settings-');
  return bot.savedTexts[0]?.text ?? '';
}

test('settings travel to a fresh device and act at once; a file that fails or is foreign does no harm', async () => {
  const text = await exportFromAnotherDevice();
  const file: object = JSON.parse(text);
  // The credentials and the proxy host must stay on the device, and so must the names of the three
  // switches that were on there.
  for (const secret of [BOT_TOKEN, PASSWORD, 'gate.example', 'farmEnabled', 'autoEnabled', 'autoDodgeEnabled']) {
    expect(text).not.toContain(secret);
  }

  await using bot = await loadBot();
  const { config } = bot.backEnd.foundation;
  const screen = await bot.screen('system');
  const apply = screen.locator('#settingsTransferConfirmApply');
  // The config is the bot's live object. Without the clone the earlier picture would change along
  // with it, and the comparison after the failed import would prove nothing.
  const settings = async () =>
    structuredClone([await bot.commands.getAppSettings(), await bot.commands.getFarmSettings(), config]);
  const before = await settings();

  // The first two differ from the good file in one key each. The third is the good text padded
  // with spaces to 5,242,881 characters, one over 5 MiB, so size alone refuses it.
  const refused = [
    { text: JSON.stringify(changed(file, { 'settings.farm.__proto__': { farmEnabled: true } })), says: 'not a valid' },
    { text: JSON.stringify(changed(file, { 'settings.farm.farmEnabled': true })), says: 'cannot be imported' },
    { text: text.padEnd(5 * 1024 * 1024 + 1), says: 'too large' },
  ];
  for (const one of refused) {
    await choose(bot, screen, one.text);
    await shows(screen, 'settingsTransferError', one.says);
    expect(await apply.isVisible()).toBe(false);
  }
  // A refused file is turned away before a backup is made.
  expect(bot.files.list().filter((name) => name.includes('backups'))).toEqual([]);

  // Matches the npc file in the config folder, with or without a leading dot. The import fails on
  // this one file, and the settings must then read as they did before.
  bot.refuseWrites(/config.\.?npc\./);
  await choose(bot, screen, text);
  await apply.click();
  await shows(screen, 'settingsTransferError', 'your previous settings were restored');
  expect(await settings()).toEqual(before);
  bot.refuseWrites(null);

  await choose(bot, screen, text);
  await shows(screen, 'settingsTransferConfirmSections', 'BUILD templates: 1 (new: 1');
  // The imported protection mode is live, so the owner is warned before he confirms.
  expect(await screen.locator('.settings-transfer-live-impact-warning').textContent()).toContain('really sends');
  await apply.click();
  // The answer is already German, because the imported language acts on the open screen without a
  // restart.
  await shows(screen, 'settingsTransferStatus', 'Einstellungen importiert');
  await expect.poll(() => screen.locator('#farmSettingIntervalMin').inputValue()).toBe('41');
  expect(config).toMatchObject({
    timing: { farmInterval: [41, 43] },
    npcExchange: { auto: { minimumCropToExchange: 2100 } },
    autoDodge: { mode: 'live', targetsByVillageId: TARGETS },
  });
  expect(JSON.stringify(await bot.commands.getBuildTemplates())).toContain('woods');

  // The host marks the file as coming from another world. Language and interval may be taken over;
  // farm list names and village targets are bound to their world and must keep their present
  // values.
  const foreign = changed(file, {
    'sourceWorld.host': 'ts9.example.com',
    'settings.general.language': 'en',
    'settings.farm.intervalMinMinutes': 42,
    'settings.farm.yellowSwordFarmListNames': ['Elsewhere'],
    'settings.attackProtection.targetsByVillageId': { 20002: { x: -9, y: -9 } },
  });
  await choose(bot, screen, JSON.stringify(foreign));
  await shows(screen, 'settingsTransferWorldBoundMessage', 'anderen Travian-Welt');
  await apply.click();
  // English again, since this file carries en.
  await shows(screen, 'settingsTransferStatus', 'Settings imported');
  // The interval moves from 41 to 42 while the list name Oases stays.
  expect((await bot.commands.getFarmSettings()).settings).toMatchObject({ ...FARM, intervalMinMinutes: 42 });
  expect(config.autoDodge.targetsByVillageId).toEqual(TARGETS);

  const switchedOn = () => (['farm', 'npc', 'autoDodge'] as const).filter(bot.backEnd.foundation.switches.isOn);
  // All three were on in the exporting device, yet the import switches none of them on here. The
  // restart below shows that none was stored as on either.
  expect(switchedOn()).toEqual([]);
  await bot.restart({ stopped: true });
  expect(switchedOn()).toEqual([]);
});

test('the proxy card saves, checks and forgets a login, and never shows its password again', async () => {
  const login = `Basic ${Buffer.from(`ann:${PASSWORD}`).toString('base64')}`;
  // It opens the tunnel for the right login, and there is nothing behind it.
  const proxy = createServer((client) => {
    // A socket error without a listener would be thrown and end the test run.
    client.on('error', () => {});
    client.once('data', (asked) => {
      // A request without the exact login gets 407, the answer that the card must later explain in
      // words.
      if (!String(asked).includes(login)) return void client.end('HTTP/1.1 407 Login\r\nContent-Length: 0\r\n\r\n');
      client.write('HTTP/1.1 200 OK\r\n\r\n');
      // Whatever is sent through the open tunnel only closes it, so the check must count the proxy
      // as reachable by the tunnel alone.
      client.once('data', () => client.end());
    });
  });
  // Port 0 lets the system pick a free one; it is known only after the server listens, and is
  // typed into the form below.
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void proxy.close());

  await using bot = await loadBot();
  let screen = await bot.screen('system');
  // Looks up the screen at each call, so it goes on working after the restart has put a new one in
  // its place.
  const control = (name: string) => screen.locator(`#browserProxy${name}`);
  await shows(screen, 'browserProxyStatus', 'Proxy off');
  await control('Enabled').check();
  await control('Host').fill('http://127.0.0.1');
  await control('Port').fill(String((proxy.address() as AddressInfo).port));
  await control('Username').fill('ann');
  await control('Password').fill(PASSWORD);
  await control('Save').click();
  await shows(screen, 'browserProxyError', 'without http://');

  await control('Host').fill('127.0.0.1');
  await control('Save').click();
  await shows(screen, 'browserProxyStatus', 'Proxy on, not checked yet');
  // The field is emptied after saving; that a password exists is told by a separate text.
  expect(await control('Password').inputValue()).toBe('');

  await bot.restart({ stopped: true });
  screen = await bot.screen('system');
  await shows(screen, 'browserProxyPasswordState', 'A password is saved');
  // The password that is not shown is saved along with every change.
  for (const isOn of [false, true]) {
    await control('Enabled').setChecked(isOn);
    await control('Save').click();
    await shows(screen, 'browserProxyStatus', isOn ? 'Proxy on, not checked yet' : 'Proxy off');
  }
  await control('Check').click();
  // The server accepts only the full login, so this also proves that the password outlived the
  // restart and both saves.
  await shows(screen, 'browserProxyStatus', 'Proxy on and reachable');
  // The list may hold folders, which cannot be read as text.
  const stored = bot.files
    .list()
    .map(bot.files.path)
    .filter((path) => statSync(path).isFile());
  // The places where the password could show up in plain form: the page, its field, the command's
  // answer, the log and the stored files. Latin-1 gives a character for every byte, so binary
  // files can be searched too.
  const everywhere = [
    await screen.content(),
    await control('Password').inputValue(),
    JSON.stringify(await bot.commands.getBrowserProxySettings()),
    ...bot.log,
    ...stored.map((path) => readFileSync(path, 'latin1')),
  ];
  expect(everywhere.filter((text) => text.includes(PASSWORD))).toEqual([]);

  // Removal needs its own box, because an empty field means that the password is kept.
  await control('ClearPassword').check();
  await control('Save').click();
  await shows(screen, 'browserProxyPasswordState', 'No password is saved');
  // The start's own check reaches the card without a press.
  await bot.commands.startBot().catch(() => null);
  // The login now lacks its password, so the server answers 407.
  await shows(screen, 'browserProxyStatus', 'will not start: the proxy refused the username or password (407)');

  await control('Enabled').uncheck();
  for (const name of ['Host', 'Port', 'Username']) await control(name).fill('');
  await control('Save').click();
  await shows(screen, 'browserProxyStatus', 'Proxy off: the bot browser connects directly');
  // With host and port emptied there is nothing to connect to, and the check must say so instead
  // of reporting a failed connection.
  await control('Check').click();
  await shows(screen, 'browserProxyError', 'no proxy host and port are saved yet');
});
