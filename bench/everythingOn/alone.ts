import { fork } from 'node:child_process';
import { on } from 'node:events';
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { TEST_BROWSER } from '../../test/leanBrowser.ts';
import type { Bot } from '../../test/rig/rig.ts';
import type { BenchRow } from '../types.ts';
import type { Costs, Report, Terms } from './playAlone.ts';

/**
 * The built program in a process of its own, on the folder of a bot that has ended. Its browser is served from here, so
 * that process holds nothing of the practice world; the browser's own processes are not counted.
 */
export async function measureAlone({ world, files, stage }: Bot, playedMs: number): Promise<BenchRow[]> {
  const { name: username, password } = world.state().player;
  const terms: Terms = {
    launch: { browserPath: TEST_BROWSER, headless: true, lobbyUrl: world.lobbyUrl, username, password },
    skippedMs: stage.clock.skippedMs(),
    playedMs,
  };
  const env = { ...process.env, TRAVIAN_APP_DATA_DIR: files.path(), QUELMAR_CONTROL_PORT: '0' };
  const program = fork(new URL('./playAlone.js', import.meta.url), [JSON.stringify(terms)], {
    env,
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  let costs: Costs | null = null;
  for await (const [report] of on(program, 'message', { close: ['exit'] })) {
    costs = (await attend(report)) ?? costs;
    program.send('done');
  }
  if (!costs) throw new Error('The program ended before it was measured.');
  return rowsOf(costs);

  async function attend(report: Report): Promise<Costs | null> {
    if ('costs' in report) return report.costs;
    if ('skippedMs' in report) {
      world.skip(report.skippedMs);
      await world.showTime();
      return null;
    }
    const [port] = readFileSync(report.portFile, 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    for (const context of browser.contexts()) await world.attach(context);
    return null;
  }
}

function rowsOf({ startMs, corePercent, residentMb, heapMb, holds }: Costs): BenchRow[] {
  return [
    { name: 'a running bot after its browser is open, at pace 20', value: startMs, unit: 'ms', limit: 5_000 },
    { name: 'the idle back end, of one core', value: corePercent, unit: '%', limit: 1 },
    { name: 'the idle back end, resident', value: residentMb, unit: 'MB', limit: 150 },
    { name: '  of that its heap', value: heapMb, unit: 'MB' },
    ...holds,
  ];
}
