/*
 * Runs the data service against a control plane in the test process, with a real cache folder and
 * a clock that the tests move forward. open builds that setting, and each begin acts as a restart:
 * memory is new, the folder stays. The tests then compare three records: the state the service
 * reports, the requests the plane has noted and the lines written to the console. Order matters
 * within a test, since the ledger and the lines add up from one step to the next.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { crowdOf } from '../../../../world/census.ts';
import { makeFolder } from '../../workspace/device.fixture.ts';
import { openPlaneInTime } from '../../workspace/planeInTime.fixture.ts';
import { createInactiveFinderCache } from './finderCache.ts';
import { HOST, PLANTED } from './plantedWorld.fixture.ts';
import { createWorldInactiveDataService, type WorldInactiveDataDeps } from './worldDataService.ts';

const HOUR = 3_600_000;

async function open() {
  const { plane, join: joinPlane, pass } = await openPlaneInTime();
  const folder = makeFolder();
  // Read through closures on each call, so a test can change the world or stop the bot while the
  // service lives.
  const bot = { isRunning: true, host: HOST as string | null };
  const said = [vi.spyOn(console, 'log'), vi.spyOn(console, 'warn')].map((spy) => spy.mockImplementation(() => {}));
  onTestFinished(() => void vi.restoreAllMocks());
  plane.worlds.residents.set(HOST, () => PLANTED);

  return {
    plane,
    pass,
    bot,
    folder,
    file: join(folder, 'inactive-finder', `${HOST}.json`),
    // All log calls come before all warnings, so this is not the order in time; the last element
    // is the latest warning if there was one.
    lines: () => said.flatMap((spy) => spy.mock.calls.flat()),
    asked: () =>
      plane.ledger.map(
        ({ method, status }) => `${method === 'registerWorldInterest' ? 'register' : 'fetch'} ${status}`,
      ),
    /** A new process on the same data folder. */
    begin: (deps: Partial<WorldInactiveDataDeps> = {}) =>
      createWorldInactiveDataService({
        gateway: joinPlane(plane.owner).deviceAuth,
        cache: createInactiveFinderCache(() => folder),
        getWorldHost: () => bot.host,
        isBotRunning: () => bot.isRunning,
        isPersistenceBlocked: () => false,
        ...deps,
      }),
  };
}

test('the data outlast an outage and a restart, after which only changes are asked for', async () => {
  const { plane, begin, asked, lines } = await open();
  const first = begin();
  // Overlapping calls share one exchange: the plane's list of tags at the end holds one null for
  // both.
  const [fresh] = await Promise.all([first.refresh(), first.refresh()]);
  expect(fresh).toMatchObject({ host: HOST, state: 'ok', refreshing: false, lastRegisteredAt: expect.any(String) });

  plane.fault('down');
  await first.refresh();
  const { lastSuccessAt, cachedReceivedAt } = fresh;
  expect(await first.refresh()).toMatchObject({ state: 'unreachable', lastSuccessAt, cachedReceivedAt });
  expect(first.getCachedResponse()?.players).toHaveLength(PLANTED.length);
  // Three refreshes failed or succeeded after the first pair, yet a state is logged once, when it
  // changes.
  expect(lines()).toEqual([`🔎 FARM FINDER | ${HOST}: ok`, `🔎 FARM FINDER | ${HOST}: unreachable (NETWORK_ERROR)`]);

  plane.mend();
  const second = begin();
  expect(second.getCachedResponse()).toEqual(first.getCachedResponse());
  expect(await second.refresh()).toMatchObject({ state: 'ok', cachedReceivedAt });
  // The restarted service sends the tag it read from disk and gets a 304, so the time of receipt
  // stays that of the first answer.
  expect([asked().at(-1), plane.worlds.askedWith]).toEqual(['fetch 304', [null, expect.stringMatching(/^".+"$/)]]);
});

test('asks every four hours and registers every twelve, only while the bot plays, until it is stopped', async () => {
  const { begin, bot, pass, asked } = await open();
  const service = begin();
  bot.isRunning = false;
  expect([service.start(), service.start()]).toEqual([true, false]);
  bot.isRunning = true;
  service.onLifecycleState('running');
  service.onLifecycleState('running');
  // From the running state on, fetches fall at 0, 4, 8 and 12 hours, and registrations at 0 and
  // 12. The one fetch before them comes from start, when the bot stood still and nothing was
  // registered. The extra millisecond lets the 12-hour step fall inside.
  await pass(12 * HOUR + 1);
  service.stop();
  service.onLifecycleState('running');
  await pass(24 * HOUR);
  const steps = asked().map((line) => line.split(' ')[0]);
  expect(steps).toEqual(['fetch', 'register', 'fetch', 'fetch', 'fetch', 'register', 'fetch']);
});

test('a world that the plane has forgotten is registered again at once, but not for a bot that stands', async () => {
  const { plane, begin, bot, asked } = await open();
  const service = begin();
  await service.refresh();
  // The service still believes it is registered, as no 12 hours have passed, so only the plane's
  // 404 can make it register again.
  plane.worlds.followed.clear();
  bot.isRunning = false;
  expect((await service.refresh()).state).toBe('world-interest-not-found');
  bot.isRunning = true;
  expect((await service.refresh()).state).toBe('ok');
  // The first two requests belong to the setup. The standing bot gets one 404 and stops there; the
  // playing one goes on to register and fetch.
  expect(asked().slice(2)).toEqual(['fetch 404', 'fetch 404', 'register 200', 'fetch 304']);
});

test('the limit ends a refresh, a lost registration does not, and a world without snapshots is pending', async () => {
  const { plane, begin, asked } = await open();
  const service = begin();
  plane.worlds.limit = 0;
  expect(await service.refresh()).toMatchObject({ state: 'world-interest-limit', reason: null });
  plane.worlds.limit = 1;
  plane.worlds.residents.clear();
  // The plane carries out the registration, but its answer is lost. So the ledger shows 200 while
  // lastRegisteredAt stays null, and the fetch still succeeds.
  plane.fault('lostAnswer', { method: 'registerWorldInterest', times: 1 });
  expect(await service.refresh()).toMatchObject({ state: 'ok', lastRegisteredAt: null });
  expect([service.getCachedResponse()?.status, asked()]).toEqual([
    'pending',
    ['register 409', 'register 200', 'fetch 200'],
  ]);
});

test.each([
  { answer: { ok: true, body: { ok: true } }, state: 'response-invalid', reason: 'response-malformed' },
  {
    answer: { ok: true, notModified: true, body: null },
    state: 'response-invalid',
    reason: 'not-modified-without-cache',
  },
  { answer: { ok: false, code: 'CREDENTIAL_ABSENT', detail: null }, state: 'unavailable', reason: 'CREDENTIAL_ABSENT' },
] as const)('$state: $reason', async ({ answer, state, reason }) => {
  // The stub gives the same answer to both methods. The first two pass as a registration and fail
  // at the fetch; the missing credential already ends the exchange at registration.
  const service = (await open()).begin({ gateway: { callAuthenticated: async () => answer } });
  expect([await service.refresh(), service.getCachedResponse()]).toMatchObject([{ state, reason }, null]);
});

test('another world has none of this one’s state or data, and what is no world is not asked about', async () => {
  const { begin, bot, asked } = await open();
  const service = begin();
  await service.refresh();
  bot.host = 'ts2.practice.travian.com';
  expect([service.getPublicState(), service.getCachedResponse()]).toMatchObject([
    { state: 'idle', lastSuccessAt: null },
    null,
  ]);
  bot.host = '../lobby.travian.com';
  expect(await service.refresh()).toMatchObject({ host: null, state: 'unavailable', reason: 'world-host-unsupported' });
  bot.host = null;
  // The two requests are the register and fetch of the first world; neither the unsupported host
  // nor the missing one adds any.
  expect([(await service.refresh()).reason, asked().length]).toEqual(['world-not-selected', 2]);
});

test('data that can’t be stored are used all the same, and a foreign file is no cache', async () => {
  const { begin, file, folder, lines, plane } = await open();
  expect((await begin({ isPersistenceBlocked: () => true }).refresh()).cachedReceivedAt).not.toBeNull();
  // The single line is the outcome: a blocked write isn't reported as a failed one.
  expect([existsSync(file), lines().length]).toEqual([false, 1]);

  mkdirSync(join(folder, 'inactive-finder'));
  writeFileSync(
    file,
    JSON.stringify({ version: 1, host: HOST, entityTag: '"old"', receivedAt: '2026-01-01', response: {} }),
  );
  await begin().refresh();
  // Null shows that the foreign file's tag was not sent. The second check reads through a new
  // service, so the file has been replaced by a usable one.
  expect([plane.worlds.askedWith.at(-1), begin().getCachedResponse()?.status]).toEqual([null, 'ready']);

  // The cache folder is a path where a file stands, so writing fails while the fetch itself is
  // fine.
  expect((await begin({ cache: createInactiveFinderCache(() => file) }).refresh()).state).toBe('ok');
  expect(lines().at(-1)).toContain('could not be cached on this device');
});

test('a world of 20,000 players fits through the line', { timeout: 120_000 }, async () => {
  const { begin, plane } = await open();
  const service = begin();
  plane.worlds.residents.set(HOST, () => crowdOf(20_000));
  // The crowd has three villages a player, hence 60,000 index rows.
  expect([(await service.refresh()).state, service.getCachedResponse()?.villageIndex.length]).toEqual(['ok', 60_000]);
});
