import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { configureLaunch } from '../src/application/launch.ts';
import { configureAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import * as dataRoots from '../src/modules/storage/dataRoots.ts';
import { initializeRuntimeStorage } from '../src/modules/storage/runtimeStorage.ts';
import { createPracticeWorld } from '../world/world.ts';

export type PracticeBot = Awaited<ReturnType<typeof composePracticeBot>>;

/**
 * The whole program as it is composed, stopped, with a practice world chosen and its data in a folder of its own. There
 * is one in a process.
 */
export async function composePracticeBot({ onBrowserOpen = () => {} }: { onBrowserOpen?: () => void } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'practice-bot-'));
  configureAppDataRoot({ injectedRoot: join(folder, 'data') });
  initializeRuntimeStorage({ skip: true });
  for (const root of Object.values(dataRoots)) {
    if ('envVar' in root) process.env[root.envVar] = join(folder, 'stores');
  }
  const world = createPracticeWorld();
  const { name: username, password } = world.state().player;
  configureLaunch({
    browserPath: process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium',
    headless: true,
    lobbyUrl: world.lobbyUrl,
    username,
    password,
    async prepareContext(context) {
      await world.attach(context);
      onBrowserOpen();
    },
  });

  const { botApplication, sessionSetup, commandObject, shutDown } = await import('../index.ts');
  // The first start ends with the question which world to play.
  await botApplication.start();
  const [choice] = sessionSetup.getSessionSetupStateCommand().worlds;
  sessionSetup.selectGameWorldCommand(choice?.wuid);
  await botApplication.stop();

  return {
    ...{ world, botApplication, commandObject },
    async [Symbol.asyncDispose]() {
      await shutDown();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
