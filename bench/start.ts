import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { configureLaunch } from '../src/application/launch.ts';
import { configureAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import * as dataRoots from '../src/modules/storage/dataRoots.ts';
import { initializeRuntimeStorage } from '../src/modules/storage/runtimeStorage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { createPracticeWorld } from '../world/world.ts';
import type { BenchRow } from './types.ts';

const RUNS = 5;

/** The whole bot in the practice world, with a quick hand: from the open browser until every worker has begun. */
export async function bench(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-start-'));
  const world = createPracticeWorld();
  const { name: username, password } = world.state().player;
  let browserUpAt = Number.NaN;
  configureAppDataRoot({ injectedRoot: join(folder, 'data') });
  initializeRuntimeStorage({ skip: true });
  for (const root of Object.values(dataRoots)) {
    if ('envVar' in root) process.env[root.envVar] = join(folder, 'stores');
  }
  configureLaunch({
    browserPath: process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium',
    headless: true,
    lobbyUrl: world.lobbyUrl,
    username,
    password,
    async prepareContext(context) {
      await world.attach(context);
      browserUpAt = performance.now();
    },
  });
  setHumanPace(20);
  const { botApplication, sessionSetup, shutDown } = await import('../index.ts');
  try {
    await botApplication.start();
    sessionSetup.selectGameWorldCommand(sessionSetup.getSessionSetupStateCommand().worlds[0]?.wuid);
    for (let i = 0; i < RUNS; i++) {
      const { bot } = await botApplication.start();
      console.log('TOOK', bot.state, performance.now() - browserUpAt);
      await botApplication.stop();
    }
    return [];
  } finally {
    await shutDown();
    rmSync(folder, { recursive: true, force: true });
  }
}
