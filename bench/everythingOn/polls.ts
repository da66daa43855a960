import { createStatusRelay } from '../../desktop/statusRelay.ts';
import type { Bot } from '../../test/rig/rig.ts';
import { VIEWS } from '../../ui/shell/views.ts';
import { medianMs } from '../medianMs.ts';
import type { BenchRow } from '../types.ts';

/** The page's own timers go so many times quicker: all that repeats on a screen keeps its share of a poll. */
const HASTE = 10;
const POLLS = 5;
const RUNS = 3;

export function measureStatus({ status }: Bot): BenchRow[] {
  const relay = createStatusRelay();
  const poll = (known: number) => JSON.stringify(relay(status(), known));
  const whole = () => JSON.stringify(status());
  return [
    { name: 'the status', value: medianMs(status, 100), unit: 'ms', limit: 10 },
    { name: 'the status as the text of a poll', value: medianMs(poll, 100), unit: 'ms', limit: 10 },
    {
      name: `the status as a whole text of ${(whole().length / 1e6).toFixed(1)} MB`,
      value: medianMs(whole),
      unit: 'ms',
    },
  ];
}

/**
 * The processor time of the real window from one poll to the next: the call through the browser library, the answer
 * taken in and drawn, the clocks moved. The browser's layout and painting are not counted.
 */
export async function measurePolls(bot: Bot): Promise<BenchRow[]> {
  const page = await bot.screen();
  await page.addInitScript(hastenTimers, HASTE);
  await page.reload();
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });

  const rows: BenchRow[] = [];
  for (const screen of Object.keys(VIEWS)) {
    await page.locator(`.nav-item[data-view="${screen}"]`).click();
    let least = Number.POSITIVE_INFINITY;
    for (let run = 0; run <= RUNS; run += 1) {
      const before = await readScriptMs();
      await page.evaluate(awaitSeconds, POLLS);
      least = Math.min(least, ((await readScriptMs()) - before) / POLLS);
    }
    rows.push({ name: `a poll with nothing new, ${screen}`, value: least, unit: 'ms', limit: 4 });
  }
  return rows;

  async function readScriptMs(): Promise<number> {
    const { metrics } = await session.send('Performance.getMetrics');
    // An answer comes in as a command of the browser library, and all that it sets off counts there.
    const counted = metrics.filter(({ name }) => ['ScriptDuration', 'DevToolsCommandDuration'].includes(name));
    return counted.reduce((ms, { value }) => ms + 1_000 * value, 0);
  }
}

function hastenTimers(haste: number): void {
  const repeat = window.setInterval.bind(window);
  Reflect.set(window, 'setInterval', (run: () => void, everyMs: number) => repeat(run, everyMs / haste));
}

function awaitSeconds(seconds: number): Promise<void> {
  return new Promise((resolve) => {
    let left = seconds;
    const timer = window.setInterval(() => {
      left -= 1;
      if (left > 0) return;
      window.clearInterval(timer);
      resolve();
    }, 1_000);
  });
}
