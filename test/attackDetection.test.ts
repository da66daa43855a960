/*
 * Runs the whole bot against a simulated game world and follows an attack from the march to what
 * the owner learns of it: the scan, the status, the activity list and the Telegram message. A test
 * describes the world in a scenario, lets time pass with `bot.until` or `bot.pass`, and then
 * compares the bot's account with what the world or the message server recorded. `loadBot` leaves
 * the bot stopped, so that settings, a token or the address of Telegram can be put in place before
 * `start`; `startBot` serves where nothing has to come in between. Bots and servers are bound with
 * `await using`, so they are put away even when an expectation fails, the bot before its Telegram.
 */
import { readFileSync, statSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import type { HostServices } from '../src/composition/host.ts';
import { BOT_TOKEN, startTelegram } from '../src/modules/notifications/telegram.fixture.ts';
import { setMarching } from '../world/createWorld.ts';
import type { MarchPlan } from '../world/scenario.ts';
import { loadBot, MINUTE, SECOND, startBot } from './rig/rig.ts';

type Bot = Awaited<ReturnType<typeof loadBot>>;

const SETTINGS = 'config/attackProtection.json';

const raid = (changes: Partial<MarchPlan> = {}): MarchPlan => ({
  on: 20002,
  from: { x: -3, y: 12 },
  kind: 'raid',
  troops: { t1: 1 },
  travelsSeconds: 7_200,
  ...changes,
});

/**
 * Any scan that ends counts here, a half one too, which the test with the cover relies on. The
 * page must also be free again, so that the caller doesn't go on while somebody still works on it.
 * Call it after the change whose effect you want to see, because the date to compare with is taken
 * on entry.
 */
async function nextScan(bot: Bot) {
  const before = bot.status().attackDetection.lastScanAt;
  await bot.until(() => bot.status().attackDetection.lastScanAt !== before && bot.pageHolder() === null);
  return bot.status().attackDetection;
}

/**
 * The address is written into the configuration of the running back end, so it has to be there
 * before `start` and has to be set again after a restart.
 */
async function startWith(bot: Bot, { apiUrl }: { apiUrl: string }) {
  bot.backEnd.foundation.config.telegram.apiUrl = apiUrl;
  await bot.start();
}

test('25 attacks give three messages and none after a restart; names arrive as text; the token stays secret', async () => {
  await using telegram = await startTelegram();
  // Indexes 0 to 24 let the raids land one second apart, after 7200 to 7224 s, so there is one
  // earliest landing to compare with below.
  const incoming = Array.from({ length: 25 }, (_, index) => raid({ travelsSeconds: 7_200 + index }));
  await using bot = await loadBot({ scenario: { incoming, villages: { 20002: { name: '<b>Mill</b> & "Co"' } } } });
  // The answers of the commands are kept because they are searched for the token at the end, like
  // the log, the status and the files.
  const answers: unknown[] = [
    await bot.commands.setTelegramBotToken(BOT_TOKEN),
    await bot.commands.setAttackProtectionSettings({ telegramChatIds: ['4711'] }),
  ];
  await startWith(bot, telegram);
  await bot.until(() => telegram.messages().length === 3 && bot.status().attackDetection.lastScanComplete);

  const texts = telegram.messages().map(({ text }) => text);
  // The 25 attacks are split over messages of at most ten here, 10 + 10 + 5, and the number behind
  // the label must be that of the message and not the total.
  expect(texts.map((text) => /Нових атак:<\/b> (\d+)/.exec(text)?.[1])).toEqual(['10', '10', '5']);
  for (const text of texts) expect(text).toContain('&lt;b&gt;Mill&lt;/b&gt; &amp; &quot;Co&quot; [20002]');
  const { attackGroups, attackDetection, autoDodge } = bot.status();
  expect(attackGroups.villages).toMatchObject([{ villageId: '20002', attackCount: 25, newAttackCount: 25 }]);
  // Marches with no home among the bot's villages are the attackers. The date comes from the world
  // itself, so the bot's reading of the page is checked against an independent source.
  const landsAt = Math.min(
    ...bot.world
      .state()
      .movements.filter(({ homeId }) => homeId === null)
      .map((one) => one.arrivesAt),
  );
  expect(Math.abs(Number(attackDetection.earliestActiveAttackAt) - landsAt)).toBeLessThan(15_000);
  expect(autoDodge).toMatchObject({ enabled: false, activeAttackCount: 25 });
  expect(await bot.activity('newAttack')).toMatchObject([{ params: { count: 25 } }]);

  await bot.restart({ stopped: true });
  await startWith(bot, telegram);
  await bot.until(() => bot.status().attackDetection.lastScanComplete);
  expect(bot.status().attackDetection).toMatchObject({ activeAttackCount: 25, newAttackCount: 0 });
  // It comes only if the saved token is in force again, and behind any alert.
  answers.push(await bot.commands.sendTestTelegramNotification(), await bot.commands.getTelegramBotTokenStatus());
  // The first three messages are from before the restart. With them cut off, the test notification
  // must stand alone, which proves that none of the 25 known attacks was announced again.
  expect(telegram.messages().slice(3)).toMatchObject([{ text: '✅ Travian Attack Protection: test notification.' }]);

  const paths = bot.files.list().map((name) => bot.files.path(name));
  // Read as latin1, each byte becomes one character, so sealed or binary files can be searched
  // like text and no decoding can fail.
  const files = paths.filter((path) => statSync(path).isFile()).map((path) => readFileSync(path, 'latin1'));
  // Without this file the search below would prove little, as the token might not have been stored
  // at all.
  expect(bot.files.list()).toContain('config/telegram-credentials.json');
  expect(JSON.stringify([answers, bot.log, bot.status(), files])).not.toContain(BOT_TOKEN.slice(10));
  expect(bot.presses().filter(({ trusted }) => !trusted)).toEqual([]);
});

test('a saved token counts although the secure storage was still locked when the program began', async () => {
  let isLocked = false;
  // `isAvailable` looks at `isLocked` each time it is asked, so the test can lock and unlock under
  // a running bot. Reversing the bytes is sealing enough: "abc" is stored as "cba" and comes back
  // by the same step.
  const safeStorage: HostServices['safeStorage'] = {
    isAvailable: () => ({ ok: !isLocked, code: '' }),
    encrypt: (text) => Buffer.from(text).reverse(),
    decrypt: (sealed) => Buffer.from(sealed).reverse().toString(),
  };
  const files = { [SETTINGS]: { telegramChatIds: ['4711'] } };
  const fetch = async () => Response.json({ ok: true, result: {} });
  await using bot = await loadBot({ scenario: { incoming: [] }, desktop: { safeStorage }, files, fetch });
  await bot.commands.setTelegramBotToken(BOT_TOKEN);
  // The order matters: the token must be saved while the storage is open, the back end must load
  // while it is locked, and the storage opens again before the bot starts.
  isLocked = true;
  await bot.restart({ stopped: true });
  isLocked = false;
  await bot.start();
  expect(await bot.commands.sendTestTelegramNotification()).toMatchObject({ success: true });
});

test('the program ends although Telegram never answers', async () => {
  const env = { TELEGRAM_BOT_TOKEN: BOT_TOKEN, TELEGRAM_CHAT_ID: '4711' };
  const fetch = vi.fn(() => new Promise<never>(() => {}));
  await using bot = await startBot({ scenario: { incoming: [raid()] }, env, fetch });
  // The shutdown has to meet a request that is already out and will never settle. Before this
  // point there would be nothing to wait for, and the test would pass for the wrong reason.
  await bot.until(() => fetch.mock.calls.length > 0);
  expect(await bot.backEnd.shutDown()).toBe(true);
});

test('with a village list that fills late, a target set after the alarm gets its dodge, and a recalled attack takes its dodge along', async () => {
  const incoming = [raid({ recalledAfterSeconds: 120 }), raid({ on: 20001 })];
  const files = { [SETTINGS]: { targetsByVillageId: { 20002: { x: -11, y: 10 } } } };
  const switches = { frame: { villageList: 'late' } } as const;
  await using bot = await startBot({ scenario: { incoming, switches }, files });
  // Pairs each attacked village with the state of its first attack's dodge, or with undefined
  // where none is planned. Sorting makes the order of the groups irrelevant.
  const dodges = () =>
    bot
      .status()
      .attackGroups.villages.map(({ villageId, attacks }) => [villageId, attacks[0]?.dodgeJob?.status])
      .sort();
  await bot.until(() => bot.status().attackDetection.lastScanComplete);
  expect(dodges()).toEqual([
    ['20001', undefined],
    ['20002', 'scheduled'],
  ]);

  await bot.commands.setAttackProtectionSettings({ targetsByVillageId: { 20001: { x: -11, y: 10 } } });
  await bot.until(() => dodges().length === 1);
  expect(dodges()).toEqual([['20001', 'scheduled']]);
  expect(bot.status().autoDodge).toMatchObject({ scheduledCount: 1, latestTerminalStatus: 'cancelled' });
  expect(await bot.activity('attackGone')).toMatchObject([{ villageId: '20002' }]);
  // Both attacks share one entry, and the target that was set later adds no second one.
  expect(await bot.activity('newAttack')).toHaveLength(1);
});

test('a shorter interval counts once it is saved, and detection looks at once when it is switched on', async () => {
  const hourly = { baseScanIntervalMinSeconds: 3_500, baseScanIntervalMaxSeconds: 3_600 };
  await using bot = await startBot({ scenario: { incoming: [] }, files: { [SETTINGS]: hourly } });
  await bot.atRest();
  // Measures from just before the first patch is saved to the next scan. Several patches are saved
  // one after another, so that off and on again are two separate changes.
  const nextScanAfter = async (...patches: object[]) => {
    const savedAt = bot.now();
    for (const patch of patches) await bot.commands.setAttackProtectionSettings(patch);
    return Number((await nextScan(bot)).lastScanAt) - savedAt;
  };
  // A setting that has nothing to do with the interval must leave the long wait alone: at least
  // 3500 s, a good 58 minutes, of which more than 50 must still be left.
  expect(await nextScanAfter({ telegramEnabled: false })).toBeGreaterThan(50 * MINUTE);
  expect(await nextScanAfter({ attackDetectionEnabled: false }, { attackDetectionEnabled: true })).toBeLessThan(MINUTE);
  expect(await nextScanAfter({ baseScanIntervalMinSeconds: 240, baseScanIntervalMaxSeconds: 300 })).toBeLessThan(
    5 * MINUTE,
  );
});

const VILLAGES = [20001, 20002, 20003];
/**
 * Together with the longest scan this makes 420 + 60 = 480 s, which is just the 8 minutes an
 * attack travels below. While whole scans lie closer together than that, no attack can come and
 * land between two of them.
 */
const LONGEST_INTERVAL_SECONDS = 420;
const LONGEST_SCAN_SECONDS = 60;

test.each([
  {
    who: 'the owner opens other villages on his phone',
    everySeconds: 20,
    // A page that is just being left has no answer for him.
    act: ({ tab }: Bot, turn: number) =>
      tab.evaluate(`fetch('/dorf1.php?newdid=${VILLAGES[turn % 3]}')`).catch(() => {}),
  },
  { who: 'the farm loads pages', everySeconds: 280, act: (bot: Bot) => bot.withPage(() => bot.tab.reload()) },
])('for an hour in which $who, no whole scan comes late, and each attack of 8 minutes is seen', async (row) => {
  const interval = {
    baseScanIntervalMinSeconds: LONGEST_INTERVAL_SECONDS - 1,
    baseScanIntervalMaxSeconds: LONGEST_INTERVAL_SECONDS,
  };
  await using bot = await startBot({ pagePace: 20, scenario: { incoming: [] }, files: { [SETTINGS]: interval } });
  const wholeScans = new Set<number>();
  for (let turn = 0; bot.changes('attack landed').length < 7; turn += 1) {
    await row.act(bot, turn);
    const world = bot.world.state();
    // Right after a page was loaded, which can't show it.
    if (world.movements.every(({ homeId }) => homeId !== null)) {
      // The next raid is sent when the last one has landed, so seven landings are seven separate
      // attacks, and 7 × 8 minutes fill the hour.
      setMarching(world, raid({ on: VILLAGES[turn % 3], travelsSeconds: 8 * 60 }));
    }
    const actsAgainAt = bot.now() + row.everySeconds * SECOND;
    // The condition is asked many times while time passes and doubles as a recorder. One scan is
    // seen again and again, and the set keeps its date once.
    await bot.until(() => {
      const { lastScanAt, lastScanComplete } = bot.status().attackDetection;
      if (lastScanAt && lastScanComplete) wholeScans.add(lastScanAt);
      return bot.now() >= actsAgainAt;
    });
  }
  const times = [...wholeScans];
  // Compares each scan with the one before it: dates at 0, 430 and 850 s give gaps of 430 and 420,
  // and the larger must stay under 480.
  const gaps = times.slice(1).map((at, index) => (at - Number(times[index])) / SECOND);
  expect(Math.max(...gaps)).toBeLessThan(LONGEST_INTERVAL_SECONDS + LONGEST_SCAN_SECONDS);
  expect(await bot.activity('newAttack')).toHaveLength(7);
});

test('the owner hears of a cover; when it is gone, attacks are looked for first; a box that cannot be read is no all-clear', async () => {
  await using telegram = await startTelegram();
  // The raid sets out after ten minutes, so the first scan rightly finds nothing. With at least
  // 3000 s between regular scans, one that comes within 3 minutes after the cover is gone can't be
  // a regular one.
  await using bot = await loadBot({
    scenario: { incoming: [raid({ setsOutInSeconds: 600 })] },
    env: { TELEGRAM_BOT_TOKEN: BOT_TOKEN, TELEGRAM_CHAT_ID: '4711' },
    files: { [SETTINGS]: { baseScanIntervalMinSeconds: 3_000, baseScanIntervalMaxSeconds: 3_600 } },
  });
  await startWith(bot, telegram);
  await bot.until(() => bot.status().attackDetection.lastScanComplete && bot.pageHolder() === null);
  expect(bot.status().attackDetection).toMatchObject({ activeAttackCount: 0, monitoringMode: 'normal' });

  bot.world.switches.set({ frame: { cover: 'up' } });
  await bot.until(() => telegram.messages().length === 1);
  expect(telegram.messages()[0]?.text).toContain('verification window');
  await bot.pass(10 * MINUTE);
  expect(bot.status().attackDetection.blind).toBe(true);

  const liftedAt = bot.now();
  // The cover goes and the box with the movements goes missing in one step, so the first scan
  // afterwards has to be incomplete. It must then report null attacks and not 0, and the cover
  // stays in "resuming" until a whole scan.
  bot.world.switches.set({ frame: { cover: 'down' }, village: { movements: 'missing' } });
  const halfScan = await nextScan(bot);
  expect(Number(halfScan.lastScanAt) - liftedAt).toBeLessThan(3 * MINUTE);
  expect(halfScan).toMatchObject({
    lastScanComplete: false,
    activeAttackCount: null,
    nextCheckRetryCause: 'incomplete',
  });
  expect(bot.status().pageCover.phase).toBe('resuming');

  bot.world.switches.set({ village: { movements: 'shown' } });
  expect(await nextScan(bot)).toMatchObject({ lastScanComplete: true, newAttackCount: 1, blind: false });
  expect(bot.status().pageCover.phase).toBe('clear');
  expect(bot.touchesUnder('cover')).toEqual([]);
});
