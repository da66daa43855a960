/** A program of its own: the back end as it plays without a window, which tells its parent what it costs. */
import { once } from 'node:events';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import type { BrowserContext } from 'playwright-core';
import { createHostWithoutWindow } from '../../desktop/alone.ts';
import { keepHeapSmall } from '../../desktop/smallHeap.ts';
import { configureLaunch, type Launch } from '../../src/application/launch.ts';
import { pageLock } from '../../src/core/pageLock.ts';
import { REPOSITORY_ROOT_DIR } from '../../src/modules/storage/appManifest.ts';
import { setHumanPace } from '../../src/utils/pace.ts';
import { getTimeSource, setTimeSource } from '../../src/utils/timeSource.ts';
import { createSkippingClock } from '../../test/rig/skippingClock.ts';
import type { BenchRow } from '../types.ts';
import { measureHolds } from './holds.ts';

/**
 * Arrives as JSON on the command line, so it can hold plain data only.
 */
export type Terms = { launch: Launch; skippedMs: number; playedMs: number };
/**
 * The parent tells the kinds apart by their key, so each kind needs one that the others lack.
 */
export type Report = { portFile: string } | { skippedMs: number } | { rows: BenchRow[] };

/**
 * The name of the start row spells out this pace and has to change with it.
 */
const START_PACE = 20;
/** Once after work, the engine gives its memory back: that belongs to the work. */
const SETTLING_MS = 20_000;
const IDLE_SECONDS = 20;
const MB = 2 ** 20;

keepHeapSmall();
// Without its parent nobody serves the browser or takes the rows, so the program ends.
process.once('disconnect', () => process.exit(1));
const { launch, skippedMs, playedMs }: Terms = JSON.parse(process.argv[2] ?? '');
/**
 * Taken before Date.now is replaced below; otherwise the clock would end up asking itself.
 */
const wallNow = Date.now;
let untoldMs = 0;
let browserOpenedAt = Number.NaN;
let game: BrowserContext | undefined;
const clock = createSkippingClock({
  booksSavedTime: false,
  pagePace: 1,
  // Starts from the time that the practice world has already reached by skipping.
  wallNow: () => wallNow() + skippedMs,
  onSkip: (ms) => (untoldMs += ms),
  async showTime() {
    const report = { skippedMs: untoldMs };
    // Emptied before the wait, so that what is skipped during it goes into the next report. Skips
    // of 60,000 and 30,000 ms between two reports are told as 90,000.
    untoldMs = 0;
    await tell(report);
  },
});
const isHeld = () => pageLock.getPageLockSnapshot().holder !== null;

Date.now = clock.now;
globalThis.Date = new Proxy(Date, {
  // Only a date made without arguments takes the clock's time; a given moment stays as it is.
  construct: (real, args) => Reflect.construct(real, args.length > 0 ? args : [clock.now()]),
});
setTimeSource(clock.join(isHeld));
// Started as the owner starts it, it lays its data folder out as the owner's.
process.argv[1] = join(REPOSITORY_ROOT_DIR, 'scripts', 'start.mjs');
configureLaunch(launch);
/**
 * Imported here and not at the top, because a static import would be evaluated before the clock,
 * the start path and the launch settings are in place.
 */
const { commandObject, botApplication, configureDesktop, startControlServer, shutDown } = await import(
  '../../index.ts'
);
configureDesktop(createHostWithoutWindow(commandObject));
await startControlServer();
// Has to come before the start of the bot, which opens the browser through the replaced function.
letParentServeTheBrowser();
setHumanPace(START_PACE);
await botApplication.start();
/**
 * Counts from the moment the parent had finished with the browser, so neither its launch nor the
 * attaching is included.
 */
const startMs = performance.now() - browserOpenedAt;
const startRow = {
  name: 'a running bot after its browser is open, at pace 20',
  value: startMs,
  unit: 'ms',
  limit: 5_000,
};
await tell({ rows: [startRow] });
await playFirstRound();
await sleep(SETTLING_MS);
await tell({ rows: await measureIdle() });
const [tab] = game?.pages() ?? [];
if (!tab) throw new Error('The game page is gone.');
await tell({ rows: await measureHolds(tab, playOn) });
await shutDown();
// The listening channel to the parent would otherwise keep this process alive, and the parent
// reads on until it exits.
process.exit();

async function tell(report: Report): Promise<void> {
  process.send?.(report);
  // The parent sends a message after it has dealt with a report, so the caller goes on only once,
  // for instance, the world's time has been moved.
  await once(process, 'message');
}

function letParentServeTheBrowser(): void {
  const { chromium }: typeof import('playwright-core') = createRequire(import.meta.url)('playwright-core');
  const open = chromium.launchPersistentContext.bind(chromium);
  chromium.launchPersistentContext = async (profile, options) => {
    // With port 0 the browser picks a free port itself and writes it into a file in its profile,
    // where the parent looks it up.
    const context = await open(profile, { ...options, args: [...(options?.args ?? []), '--remote-debugging-port=0'] });
    // Told before the context is handed over, so the bot opens no page that the practice world
    // does not yet serve.
    await tell({ portFile: join(profile, 'DevToolsActivePort') });
    browserOpenedAt = performance.now();
    game = context;
    return context;
  };
}

/** With a quick hand and in skipped time, until it knows every village again. */
async function playFirstRound(): Promise<void> {
  setHumanPace(50);
  for (const command of ['build.toggle', 'military.toggle'] as const) await commandObject.executeCommand(command);
  const isEveryVillageRead = () => {
    const { villages, build } = botApplication.getStatus();
    return villages.every(({ id }) => id in build.snapshotsByVillageId);
  };
  await playUntil(isEveryVillageRead);
}

async function playOn(): Promise<void> {
  // Fixed before the exchange is asked for, so its time is part of the played time. Skipped time
  // counts as played.
  const endsAt = clock.now() + playedMs;
  // By itself it would exchange only hours later.
  await commandObject.executeCommand('npcExchange.run-now');
  await playUntil(() => clock.now() >= endsAt);
}

async function playUntil(isOver: () => boolean): Promise<void> {
  do {
    // Gives way to whatever is due; without it, a loop of mere jumps would let no other work run.
    await nextTurn();
    if (isHeld()) await pageLock.whenIdle();
    else clock.jump(clock.now() + 60_000);
  } while (isHeld() || !isOver());
}

/** Counts the seconds in which nobody held the page. */
async function measureIdle(): Promise<BenchRow[]> {
  const time = getTimeSource();
  let holds = 0;
  setTimeSource({
    ...time,
    whenPageFollows() {
      holds += 1;
      return time.whenPageFollows();
    },
  });
  let seconds = 0;
  let cpuMs = 0;
  while (seconds < IDLE_SECONDS) {
    await pageLock.whenIdle();
    const before = { holds, cpu: process.cpuUsage() };
    await sleep(1_000);
    const { user, system } = process.cpuUsage(before.cpu);
    // The counter catches a hold that began and ended within the second, the check one that still
    // lasts. Such a second is thrown away and another is measured in its place.
    if (holds > before.holds || isHeld()) continue;
    seconds += 1;
    // The usage comes in microseconds.
    cpuMs += (user + system) / 1_000;
  }
  const { rss, heapUsed } = process.memoryUsage();
  return [
    { name: 'the idle back end, of one core', value: cpuMs / seconds / 10, unit: '%', limit: 1 },
    { name: 'the idle back end, resident', value: rss / MB, unit: 'MB', limit: 150 },
    { name: '  of that its heap', value: heapUsed / MB, unit: 'MB' },
  ];
}
