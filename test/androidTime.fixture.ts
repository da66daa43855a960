/** Loaded into a phone's back end before its entry: a quick hand, and a date that skips when the test says so. */
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { pageLock } from '../src/core/pageLock.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { setTimeSource } from '../src/utils/timeSource.ts';
import { createSkippingClock } from './rig/skippingClock.ts';

/** It answers all that it has skipped so far. Time stands while a request is out, unless that is held on purpose. */
export type SkipOrder = { upToMs: number; heldRequests: number };

const wallNow = Date.now;
const fetchForReal = fetch;
const clock = createSkippingClock({
  booksSavedTime: false,
  pagePace: Number(process.env.PAGE_PACE),
  wallNow,
  onSkip() {},
  async showTime() {},
});
let requests = 0;

Date.now = clock.now;
globalThis.Date = new Proxy(Date, {
  construct: (Real, args, as) => Reflect.construct(Real, args.length > 0 ? args : [clock.now()], as),
});
globalThis.fetch = async (...request) => {
  requests += 1;
  try {
    const response = await fetchForReal(...request);
    return response.body ? new Response(await response.arrayBuffer(), response) : response;
  } finally {
    requests -= 1;
  }
};
setHumanPace(50);
setTimeSource(clock.join(() => false));

const test = connect(Number(process.env.CLOCK_PORT), '127.0.0.1').setNoDelay();
createInterface({ input: test }).on('line', async (line) => test.write(`${await skip(JSON.parse(line))}\n`));

async function skip({ upToMs, heldRequests }: SkipOrder): Promise<number> {
  const isBusy = () => pageLock.getPageLockSnapshot().holder !== null || requests > heldRequests;
  for (const limitAt = clock.now() + upToMs; clock.now() < limitAt && !isBusy(); await nextTurn()) clock.jump(limitAt);
  return clock.skippedMs();
}
