import { fork } from 'node:child_process';
import { on } from 'node:events';
import { readFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { TEST_BROWSER } from '../../test/leanBrowser.ts';
import type { Bot } from '../../test/rig/rig.ts';
import type { BenchRow } from '../types.ts';
import type { Report, Terms } from './playAlone.ts';

/**
 * The built program in a process of its own, on the folder of a bot that has ended. Its browser is served from here, so
 * that process holds nothing of the practice world; the browser's own processes are not counted.
 */
export async function* measureAlone({ world, files, stage }: Bot, playedMs: number): AsyncGenerator<BenchRow> {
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
  for await (const [report] of on(program, 'message', { close: ['exit'] })) {
    if ('rows' in report) yield* report.rows;
    else await attend(report);
    program.send('done');
  }
  if (program.exitCode !== 0) throw new Error('The program failed while it was measured.');

  async function attend(report: Exclude<Report, { rows: BenchRow[] }>): Promise<void> {
    if ('skippedMs' in report) {
      world.skip(report.skippedMs);
      await world.showTime();
      return;
    }
    const [port] = readFileSync(report.portFile, 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    for (const context of browser.contexts()) await world.attach(context);
  }
}
