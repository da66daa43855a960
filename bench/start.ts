import { loadBot } from '../test/rig/rig.ts';
import { median } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const RUNS = 5;
const PACE = 20;

/** The whole bot in the practice world, from the open browser until everybody works. */
export async function bench(): Promise<BenchRow[]> {
  let browserOpenedAt = Number.NaN;
  const onBrowserOpen = () => {
    browserOpenedAt = performance.now();
  };
  await using bot = await loadBot({ pace: PACE, skipsTime: false, onBrowserOpen });
  const times: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    await bot.start();
    times.push(performance.now() - browserOpenedAt);
    await bot.commands.stopBot();
  }
  return [{ name: `start at pace ${PACE}, browser open`, value: median(times), unit: 'ms', limit: 5_000 }];
}
