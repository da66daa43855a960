import { setHumanPace } from '../src/utils/pace.ts';
import { composePracticeBot } from '../test/practiceBot.fixture.ts';
import { median } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const RUNS = 5;
const PACE = 20;

/** The whole bot in the practice world, from the open browser until everybody works. */
export async function bench(): Promise<BenchRow[]> {
  const { log, warn, error } = console;
  Object.assign(console, { log() {}, warn() {}, error() {} });
  setHumanPace(PACE);
  try {
    let browserOpenedAt = Number.NaN;
    const noteTime = () => {
      browserOpenedAt = performance.now();
    };
    await using bot = await composePracticeBot({ onBrowserOpen: noteTime });
    const { start, stop } = bot.botApplication;
    const times: number[] = [];
    for (let run = 0; run < RUNS; run += 1) {
      const { state } = (await start()).bot;
      if (state !== 'running') throw new Error(`The bot did not start: ${state}`);
      times.push(performance.now() - browserOpenedAt);
      await stop();
    }
    return [{ name: `start at pace ${PACE}, browser open`, value: median(times), unit: 'ms', limit: 5_000 }];
  } finally {
    setHumanPace(1);
    Object.assign(console, { log, warn, error });
  }
}
