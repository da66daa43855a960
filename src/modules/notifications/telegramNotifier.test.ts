/*
 * Tests the notifier from its public methods down to the HTTP requests. Messages go either to the
 * Telegram server of the fixture, to a small local server that plays a list of prepared answers,
 * or to a mocked `fetch` under fake timers. Console lines are caught in `lines`, which is emptied
 * before each test, so that a test can also check what the log says and what it must not give
 * away.
 */
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Config } from '../../config/config.ts';
import { attackWith } from '../attackDetection/attacks/attack.fixture.ts';
import { buildAutoDodgeFailureMessage } from './alertTexts.ts';
import { BOT_TOKEN, startTelegram } from './telegram.fixture.ts';
import { createTelegramNotifier } from './telegramNotifier.ts';

type Answer = (response: ServerResponse) => unknown;

/**
 * Each answer names another place, though only a redirect gives that a meaning. If one were
 * followed, the request would come back to this server and use up the next answer, which the test
 * of the answers would notice.
 */
const status =
  (code: number, body = '{"ok":false}'): Answer =>
  (response) =>
    response.writeHead(code, { location: '/elsewhere' }).end(body);
const SENT = status(200, '{"ok":true,"result":{"message_id":5}}');
/**
 * The headers arrive and the body never ends, so the time limit has to strike while the body is
 * read, not while the connection is made.
 */
const HANGS: Answer = (response) => response.writeHead(200).write('{');

let lines: string[];
beforeEach(() => {
  lines = [];
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation((line) => lines.push(line));
});
afterEach(() => vi.restoreAllMocks());

function notifierWith(changes: Partial<Config['telegram']>) {
  return createTelegramNotifier({
    telegram: { enabled: true, apiUrl: '', botToken: BOT_TOKEN, chatIds: ['1234567'], ...changes },
  });
}

/** Gives the answers in turn; those that were not asked for stay in the list. */
async function serve(answers: Answer[]): Promise<string> {
  // Takes from the caller's own array, so the caller sees afterwards what is left. Once the list
  // is empty, every request succeeds.
  const server = createServer((_, response) => (answers.shift() ?? SENT)(response)).listen(0, '127.0.0.1');
  await once(server, 'listening');
  // `close` alone would wait for the connections that a hanging answer keeps open.
  onTestFinished(() => server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('new attacks reach every chat once, with what the game wrote as text', async () => {
  await using telegram = await startTelegram();
  // The name has markup and both kinds of quotes; all but the apostrophe must arrive escaped.
  const village = { targetVillageName: `<i>"A" & B's`, targetVillageCoords: { x: -1, y: 2 } };
  // The clock stands 60 s after detection. Of 3719.6 s, 3659.6 are left, rounded to 3660 before
  // they are split: 61 min 0 s, and not 60 min 60 s. Of 65 s, 5 are left.
  const attacks = [
    attackWith({ ...village, secondsUntilArrival: 3_719.6 }),
    attackWith({ exactArrivalTime: null, secondsUntilArrival: 65 }),
    attackWith({ exactArrivalTime: null, secondsUntilArrival: null }),
  ];
  // Four entries, two chats: '11' is there twice once it is trimmed, and the empty one is dropped.
  const notifier = notifierWith({ apiUrl: telegram.apiUrl, chatIds: [' 11 ', '', '11', '-22'] });
  const result = await notifier.notifyNewIncomingAttacksForVillage(attacks, {
    gameWorldUrl: 'https://ts1.test/',
    now: (attacks[0]?.detectedAt ?? 0) + 60_000,
  });

  const name = `&lt;i&gt;&quot;A&quot; &amp; B's`;
  const link = 'https://ts1.test/build.php?gid=16&amp;tt=1&amp;newdid=1';
  const text = `🚨 <b>Вхідні атаки — ${name}</b>

🏘 <b>Село:</b> ${name} [1]
📍 <b>Координати:</b> (-1|2)
🔗 <b>Rally Point:</b> <a href="${link}">${link}</a>
⚔️ <b>Нових атак:</b> 3

1. 14:05:09 — через 61 хв 0 сек
2. через 0 хв 5 сек
3. час прибуття невідомий`;
  expect(result).toMatchObject({ success: true, reason: null, sent: 2, total: 2 });
  expect(telegram.messages()).toMatchObject(
    ['11', '-22'].map((id) => ({ chat_id: id, text, parse_mode: 'HTML', disable_web_page_preview: true })),
  );
});

test('a failed dodge is told with its reason, and with its detail cut before it is escaped', () => {
  const details = {
    villageName: null,
    villageId: null,
    attackArrivalAt: 0,
    exactArrivalTime: '7:05:09',
    detail: '<'.repeat(300),
  };
  // The arrival is nine seconds past, yet the countdown stops at zero. Of 300 characters 200 stay,
  // and each then becomes `&lt;`; cutting after the escape could split such an entity.
  expect(
    buildAutoDodgeFailureMessage({ ...details, reason: 'late', isDryRun: true }, { now: 9_000 }).split('\n'),
  ).toEqual([
    '⚠️ <b>Автододж не виконано</b> (AutoDodge failed)',
    '',
    '🏘 <b>Село:</b> Unknown',
    '⏰ <b>Прибуття атаки:</b> 7:05:09 (через 0 хв 0 сек)',
    '❗ <b>Причина:</b> запізнення: атака надто близько (too late)',
    '🧪 Пробний режим: війська не відправляються (dry run: no troops are sent)',
    `ℹ️ <code>${'&lt;'.repeat(200)}</code>`,
  ]);
});

test.each([
  { why: 'a passing fault', answers: [status(502), SENT], reason: null },
  { why: 'a dropped connection', answers: [(response: ServerResponse) => response.destroy(), SENT], reason: null },
  { why: 'a lasting fault', answers: [status(502), status(503)], reason: 'HTTP 503' },
  { why: 'a refusal', answers: [status(400)], reason: 'HTTP 400' },
  { why: 'a no', answers: [status(200)], reason: 'HTTP 200' },
  { why: 'a web page', answers: [status(200, '<html>')], reason: 'HTTP 200' },
  { why: 'a redirect', answers: [status(307)], reason: 'HTTP 307' },
])('$why: $reason', async ({ answers, reason }) => {
  // The extra answer at the end counts the requests: exactly it must be left over. A refusal that
  // was tried again would take it and turn into a success, and a passing fault that was not would
  // leave two answers.
  const left = [...answers, SENT];
  const { results } = await notifierWith({ apiUrl: await serve(left) }).sendTelegramMessageToAll('text');
  expect(results).toEqual([{ chatId: '1234567', success: !reason, reason, messageId: reason ? null : 5 }]);
  expect(left).toEqual([SENT]);
});

test('an answer that never ends is given up after ten seconds, twice', async () => {
  // Bound before the spy takes its place, so that the mock can start a real limit of 100 ms while
  // the calls still record the ten seconds asked for.
  const timeout = AbortSignal.timeout.bind(AbortSignal);
  const asked = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => timeout(100));
  const { results } = await notifierWith({ apiUrl: await serve([HANGS, HANGS]) }).sendTelegramMessageToAll('text');
  expect([results[0]?.reason, asked.mock.calls]).toEqual(['timeout', [[10_000], [10_000]]]);
});

test('one chat that fails does not keep the message from the next', async () => {
  // The first chat is refused, which is not tried again; the second finds the list empty and gets
  // the default success.
  const notifier = notifierWith({ apiUrl: await serve([status(403)]), chatIds: ['1234567', '8'] });
  expect(await notifier.sendTelegramMessageToAll('text')).toMatchObject({
    success: false,
    partial: true,
    reason: 'partial_failure',
  });
  expect(lines).toEqual([
    '⚠️ TELEGRAM | Recipient ***4567 failed | Reason: HTTP 403',
    '⚠️ TELEGRAM | Notification partially sent | Recipients: 1/2',
  ]);
});

test.each([
  { awaySeconds: 60, landsIn: 600, told: ['after 90 s: через 8 хв 30 сек'] },
  { awaySeconds: 60, landsIn: 80, told: [] },
])('with Telegram away for $awaySeconds s, an attack in $landsIn s is told $told', async (row) => {
  // The tries come at 0, 30 and 90 s. With 600 s to go, the third succeeds and tells the 510 s
  // that are left, 8 min 30 s. With 80 s to go, the pause after the second would end at 90 s, past
  // the landing, so nothing more is sent.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const begunAt = Date.now();
  const second = () => Math.round((Date.now() - begunAt) / 1_000);
  const told: string[] = [];
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_address, request) => {
    if (second() < row.awaySeconds) throw new TypeError('fetch failed');
    const { text } = JSON.parse(String(request?.body));
    told.push(`after ${second()} s: ${text.match(/через .*/)}`);
    return Response.json({ ok: true });
  });
  const attack = attackWith({ detectedAt: begunAt, secondsUntilArrival: row.landsIn });
  await notifierWith({}).notifyNewIncomingAttacksForVillage([attack], { gameWorldUrl: null });
  await vi.advanceTimersByTimeAsync(row.landsIn * 1_000);
  expect(told).toEqual(row.told);
});

test('an error that names the address does not give the token away', async () => {
  // This makes an address that can't be parsed, and the error of `fetch` quotes it whole, token
  // included.
  const result = await notifierWith({ apiUrl: 'no address' }).sendTelegramMessageToAll('text');
  expect(result.results[0]?.reason).toContain('[REDACTED]');
  // Looks for the part after the colon alone, so a token of which only the number was hidden would
  // fail here too.
  expect(JSON.stringify([result, lines])).not.toContain(BOT_TOKEN.slice(10));
});

// The first two rows each lack two things, which fixes the order of the checks: the switch comes
// before the token, the token before the recipients.
test.each([
  [{ enabled: false, botToken: '' }, 'telegram-disabled'],
  [{ botToken: '', chatIds: [] }, 'telegram-token-missing'],
  [{ chatIds: [' '] }, 'telegram-recipients-missing'],
])('with %j nothing is sent, which the log says once', async (changes, reason) => {
  const notifier = notifierWith(changes);
  await notifier.sendTelegramMessageToAll('text');
  expect(await notifier.sendTelegramMessageToAll('text')).toMatchObject({ success: false, skipped: true, reason });
  expect(lines).toHaveLength(1);
});
