import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { configureLaunch, getLaunch } from '../src/application/launch.ts';
import { configureAppDataRoot, resolveDefaultAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from '../src/modules/storage/categories.ts';
import { loadEnvFile } from '../src/utils/envFile.ts';
import { CodedError, safeErrorMessage } from '../src/utils/errors.ts';
import { letGo } from '../src/utils/letGo.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { playAlone, say } from './alone.ts';
import { createDesktop } from './desktop.ts';
import { type Ending, endOnInterrupt } from './ending.ts';
import { planLaunch } from './launch.ts';
import { readOptions } from './options.ts';
import { openControlWindow } from './window.ts';

/** The composed system. It is loaded late, because it reads then how the program was started. */
type BackEnd = typeof import('../index.ts');

const PAGE_FOLDER = fileURLToPath(new URL('../ui', import.meta.url));

/** Runs until the owner closes the window or interrupts the program; answers its exit code. */
export async function main(args: readonly string[]): Promise<number> {
  const ending = endOnInterrupt(() => say('stopping'));
  try {
    const { forSeconds, pace, ...options } = readOptions(args);
    loadEnvFile('.env');
    const { launch, isPractice, notice } = await planLaunch({ pace, ...options });
    say(notice);
    if (forSeconds !== undefined) setTimeout(ending.end, forSeconds * 1000);
    if (isPractice) {
      configureAppDataRoot({ injectedRoot: `${resolveDefaultAppDataRoot()}-practice` });
      // An attack in the practice world is no reason to call the owner.
      delete process.env.TELEGRAM_BOT_TOKEN;
    }
    if (pace !== undefined) setHumanPace(pace);
    configureLaunch(launch);

    const backEnd = await import('../index.ts');
    try {
      ending.signal.throwIfAborted();
      if (!launch.headless) await runInWindow(backEnd, ending);
      else {
        backEnd.configureDesktop(createDesktop(backEnd.commandObject).desktop);
        serveLifecycle(backEnd, { byDefault: false });
        await playAlone(backEnd, isPractice, ending);
      }
    } finally {
      await backEnd.shutDown();
      say('stopped');
    }
    return 0;
  } catch (error) {
    if (error === ending.signal.reason) return 0;
    if (!(error instanceof CodedError)) throw error;
    say(error.message);
    return 1;
  }
}

/** The bot starts when the owner wants it to. */
async function runInWindow(backEnd: BackEnd, { signal, ended }: Ending): Promise<void> {
  const { commandObject: commands, configureDesktop } = backEnd;
  const profileFolder = join(resolveStorageCategoryDir(STORAGE_CATEGORY.PROFILES), 'control_page');
  const { browserPath } = getLaunch();
  const { desktop, askIn } = createDesktop(commands);
  configureDesktop(desktop);
  serveLifecycle(backEnd, { byDefault: true });

  let fate: unknown;
  do {
    const window = await openControlWindow({ commands, pageFolder: PAGE_FOLDER, profileFolder, browserPath }, signal);
    askIn(window.dialogs);
    fate = await Promise.race([window.gone, ended]);
    await window.close();
    // The bot plays on when only the page that shows it has broken down.
  } while (fate === 'crashed');
}

/** Other programs of the owner may start and stop the bot, unless the environment says otherwise. */
function serveLifecycle({ startLifecycleServer }: BackEnd, { byDefault }: { byDefault: boolean }): void {
  const { QUELMAR_LIFECYCLE_CONTROL: wanted } = process.env;
  if (wanted ? wanted === '1' : byDefault) letGo(startLifecycleServer(), (error) => say(safeErrorMessage(error)));
}
