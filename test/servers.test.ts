/*
 * Starts the program as a process of its own and deals with it only from outside: by requests to
 * its control server and its lifecycle server, and through the files it leaves. One process serves
 * all tests, so their order counts: the first switches the farm on, the second stops the bot and
 * starts it again, and the third expects it running with the farm still on. `command` asks the one
 * server and `change` the other, and both reduce an answer to its status and one telling value,
 * which a test can compare in a single line.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type RawRequest, sendRaw } from '../src/control-server/rawRequest.fixture.ts';
import { launchBrowser } from './browser.fixture.ts';

/**
 * Scenario, ledger and data all lie below this folder, so one removal at the end clears them.
 */
const folder = mkdtempSync(join(tmpdir(), 'servers-'));
const ledger = join(folder, 'ledger');
const scenario = join(folder, 'scenario.json');

let bot: ChildProcess;
let ended: Promise<unknown[]>;
let controlPort: number;
let lifecyclePort: number;
let token: string;

/** The program as its owner starts it without a window, with both of its servers open. */
beforeAll(async () => {
  // The ports are chosen here, before the start, because the process gets them through its
  // environment and the tests must know where to ask.
  controlPort = await findFreePort();
  lifecyclePort = await findFreePort();
  writeFileSync(scenario, '{"farmland":{"lists":1,"rows":3},"incoming":[]}');
  const files = ['--scenario', scenario, '--ledger', ledger];
  bot = spawn(process.execPath, ['scripts/start.mjs', '--practice', '--headless', '--pace', '50', ...files], {
    cwd: join(import.meta.dirname, '..'),
    env: {
      ...process.env,
      TRAVIAN_APP_DATA_DIR: join(folder, 'data'),
      QUELMAR_CONTROL_PORT: String(controlPort),
      QUELMAR_LIFECYCLE_CONTROL: '1',
      QUELMAR_LIFECYCLE_CONTROL_PORT: String(lifecyclePort),
    },
    stdio: 'ignore',
  });
  // `exit` comes only once. A listener added as late as `afterAll` would miss a process that had
  // ended before, and wait forever.
  ended = once(bot, 'exit');
  const isPlaying = () => readStatus().then(({ villages }) => villages.length > 0);
  // Until the control server answers, the request fails, and the catch turns that into another
  // round of waiting. The bot counts as playing once its status lists a village.
  await vi.waitUntil(() => isPlaying().catch(() => false), { timeout: 120_000 });
  // The folder is new, so the token can only come from the process just started. It lies in
  // `data-practice`, beside the `data` that was handed over.
  token = readFileSync(join(folder, 'data-practice', 'lifecycle-control-token'), 'utf8').trim();
});

afterAll(async () => {
  bot.kill('SIGTERM');
  // The two values are the exit code and the signal. `[0, null]` means that the process ended by
  // itself after SIGTERM; one killed by it would give `[null, 'SIGTERM']`. The wait also keeps the
  // folder in place until the process is gone.
  expect(await ended).toEqual([0, null]);
  rmSync(folder, { recursive: true, force: true });
});

async function findFreePort(): Promise<number> {
  // Port 0 lets the system pick a free one. It is known only while the server listens, so it is
  // read after `listening` and before `close`.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

async function readStatus() {
  return JSON.parse((await sendRaw(controlPort, { path: '/api/status' })).body);
}

/** Asks the control server for a command; answers the status and what it tells. */
async function command(path: string) {
  const headers = { 'X-Korvel-Control': '1', 'Content-Type': 'application/json' };
  const { status, body } = await sendRaw(controlPort, { method: 'POST', path: `/api/commands/${path}`, headers });
  const { reason, result } = JSON.parse(body);
  // A `reason` goes before a `result`. `??` passes over null and undefined only, so a result of
  // `false` would still be told.
  return { status, told: reason ?? result };
}

/** Asks the lifecycle server for a change; answers the status and how the bot stands, or why it refuses. */
async function change(path: string, body = '') {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
  const answer = await sendRaw(lifecyclePort, { method: 'POST', path: `/api/v1/${path}`, headers, body });
  const { error, status } = JSON.parse(answer.body);
  // With an error, its code is told and `status` isn't touched, so a refusal may come without one.
  // This inner `status` is the bot's, not that of the answer.
  return { status: answer.status, told: error?.code ?? status.lifecycle.state };
}

/**
 * The ledger is read anew at each call and counts from the start of the process. Without a match
 * there is null instead of a list, hence the 0.
 */
const raids = () => readFileSync(ledger, 'utf8').match(/"change":"troops set out"/g)?.length ?? 0;

test('the farm is sent and switched by another program', async () => {
  expect(await command('farm/strategy/bounty')).toEqual({ status: 200, told: 'bounty' });
  const sent = { status: 200, told: expect.objectContaining({ action: 'farm_sent' }) };
  expect(await command('farm/run-now')).toEqual(sent);
  // The scenario has one list of three rows, so one sending makes 1 × 3 = 3 raids.
  expect(raids()).toBe(3);
  // This refusal rests on the sending just before it.
  expect(await command('farm/run-now')).toEqual({ status: 409, told: 'farm-sent-recently' });
  // The farm stays on from here, and the test with the other page relies on it.
  expect(await command('farm/toggle')).toEqual({ status: 200, told: true });
  expect((await readStatus()).farm).toMatchObject({ enabled: true, strategy: 'bounty' });
});

test('the bot is stopped, made to look only, and started again', async () => {
  // The raids of the test before stand in the same ledger, so only the difference tells whether
  // this one sent any.
  const sent = raids();
  expect(await change('lifecycle/start')).toEqual({ status: 409, told: 'already-running' });
  // Inspection can't be switched while the bot runs. The same request passes further down, after
  // the stop.
  expect(await change('inspection/enable')).toEqual({ status: 409, told: 'invalid-lifecycle-state' });
  expect(await change('lifecycle/stop')).toEqual({ status: 200, told: 'stopped' });
  expect(await command('farm/toggle')).toEqual({ status: 409, told: 'bot-not-ready' });

  expect(await change('inspection/enable')).toEqual({ status: 200, told: 'stopped' });
  // While inspection is enabled, a start must name that mode; a plain one is refused.
  expect(await change('lifecycle/start')).toEqual({ status: 409, told: 'inspection-mode-active' });
  expect(await change('lifecycle/start', '{"mode":"inspection"}')).toEqual({ status: 200, told: 'running' });
  expect(await command('farm/run-now')).toEqual({ status: 400, told: 'inspection-mode-active' });
  // The bot still reads its villages in this mode, though the sending was refused.
  expect((await readStatus()).villages).toHaveLength(3);
  expect(raids()).toBe(sent);

  expect(await change('lifecycle/stop')).toEqual({ status: 200, told: 'stopped' });
  expect(await change('inspection/disable')).toEqual({ status: 200, told: 'stopped' });
  // Brings the bot back to normal play, as the tests below expect it to be running.
  expect(await change('lifecycle/start')).toEqual({ status: 200, told: 'running' });
});

test('another page on the same machine reads nothing and changes nothing', async () => {
  // A different port makes a different origin, even on the same address, so the browser holds the
  // page's requests to its rules for foreign origins.
  const stranger = createServer((_, response) => response.setHeader('Content-Type', 'text/html').end('<p>Hello</p>'));
  await once(stranger.listen(0, '127.0.0.1'), 'listening');
  const { port } = stranger.address() as AddressInfo;
  const browser = await launchBrowser();
  const page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${port}`);

  const servers = { control: `http://127.0.0.1:${controlPort}`, lifecycle: `http://127.0.0.1:${lifecyclePort}`, token };
  // This function runs inside the page and sees no variable of the module, so the addresses and
  // the token go in as an argument.
  const answers = await page.evaluate(async ({ control, lifecycle, token }) => {
    const headers = { 'x-korvel-control': '1', 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    const targets = [
      [`${control}/api/status`, `${control}/api/commands/farm/toggle`],
      [`${lifecycle}/api/v1/status`, `${lifecycle}/api/v1/lifecycle/stop`],
    ] as const;
    // Six attempts for each of two servers make twelve. The page even sends the right token, so
    // not knowing it can't be what keeps it out.
    const attempts = targets.flatMap(([read, write]): [string, RequestInit][] => [
      [read, {}],
      [read, { headers }],
      [read, { mode: 'no-cors' }],
      [write, { method: 'POST', headers, body: '{}' }],
      [write, { method: 'POST', mode: 'no-cors', headers, body: '{}' }],
      [write, { method: 'POST', mode: 'no-cors' }],
    ]);
    const read = ([url, options]: [string, RequestInit]) => fetch(url, options).then((answer) => answer.text());
    // A refused fetch ends in the catch, and a `no-cors` answer hides its body, so both come out
    // as an empty text.
    return Promise.all(attempts.map((attempt) => read(attempt).catch(() => '')));
  }, servers);

  expect(answers).toEqual(Array(12).fill(''));
  // Empty answers don't tell whether a write got through, so the bot itself is asked: a toggle
  // would have switched the farm off, and a stop would have ended `running`.
  expect(await readStatus()).toMatchObject({ bot: { state: 'running' }, farm: { enabled: true } });
  await browser.close();
  stranger.close();
});

test('thousands of wrong requests leave nothing behind in the process', async () => {
  const post = { method: 'POST', headers: { 'X-Korvel-Control': '1', 'Content-Type': 'application/json' } };
  const big = 'x'.repeat(200_000);
  // The statuses also tell which check comes first: the unknown path gives 404 and the missing
  // token 401, although both bodies are as large as the one that gives 413.
  const wrong: [port: number, request: RawRequest, status: number][] = [
    [controlPort, { ...post, path: '/api/commands/farm/toggle', body: big }, 413],
    [controlPort, { ...post, path: '/api/commands/farm/toggle', body: '{' }, 400],
    [controlPort, { ...post, path: `/${big.slice(0, 8_000)}`, body: big }, 404],
    [lifecyclePort, { ...post, path: '/api/v1/lifecycle/stop', body: big }, 401],
    [lifecyclePort, { path: '/api/v1/status', headers: { Host: 'evil.example' } }, 421],
  ];
  // The five requests of a round go out together, and the next round waits for all their answers.
  const send = async (rounds: number) => {
    for (let round = 0; round < rounds; round += 1) {
      const answers = await Promise.all(wrong.map(([port, request]) => sendRaw(port, request)));
      expect(answers.map(({ status }) => status)).toEqual(wrong.map(([, , status]) => status));
    }
  };
  // Only Linux tells how much memory another process holds.
  const status = () => (process.platform === 'linux' ? readFileSync(`/proc/${bot.pid}/status`, 'utf8') : 'VmRSS: 0');
  // Linux gives the value in kB, so 102400 becomes 100 MB. Elsewhere both readings are 0 and the
  // comparison below holds by itself.
  const residentMB = () => Number(/VmRSS:\s+(\d+)/.exec(status())?.[1]) / 1_024;

  // The first 200 × 5 = 1,000 requests let the process grow to its usual size before it is
  // measured. Of the 3,000 after them, 1,800 carry 200,000 characters each; were those kept, they
  // would add some 340 MB, far more than the 50 allowed.
  await send(200);
  const before = residentMB();
  await send(600);
  expect(residentMB() - before).toBeLessThan(50);
  expect((await readStatus()).bot.state).toBe('running');
});
