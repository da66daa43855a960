import { collectedHeapMb } from '../test/rig/heap.ts';
import { DAY, MINUTE, startBot } from '../test/rig/rig.ts';
import type { BenchRow } from './types.ts';

const WARM_CYCLES = 20;
const LAST_CYCLE = 120;

/** What a farm that plays on and on keeps for good. The world and its ledger lie in the same heap. */
export async function bench(): Promise<BenchRow[]> {
  await using bot = await startBot({
    scenario: { incoming: [], farmland: { lists: 2, rows: 8 } },
    files: { 'config/farm.json': { farmEnabled: true } },
    pagePace: 20,
  });
  let cycles = 0;
  bot.commands.onLog(({ message }) => {
    if (message.includes('FARM worker cycle completed')) cycles += 1;
  });
  const heapMbAfter = async (cycle: number) => {
    await bot.until(() => cycles >= cycle, { withinMs: DAY, patienceMs: 20 * MINUTE });
    bot.log.length = 0;
    return collectedHeapMb();
  };

  const warm = await heapMbAfter(WARM_CYCLES);
  const value = (await heapMbAfter(LAST_CYCLE)) - warm;
  return [{ name: `heap growth from farm cycle ${WARM_CYCLES} to ${LAST_CYCLE}`, value, unit: 'MB', limit: 5 }];
}
