/*
 * Takes the program from its command line to its exit code. Options, .env files, the choice of
 * game and the browser are settled in that order and stored with configureLaunch before the back
 * end is imported. One Ending is shared by the --for timer, the packaging's quit, the window loop
 * and headless play, so each can end or notice the end of the same run. Once the back end is
 * loaded and its diagnostics are kept, it is shut down however play ends.
 */
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { configureLaunch, getLaunch, getProfilesFolder, type Packaging } from '../src/application/launch.ts';
import { configureAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from '../src/modules/storage/categories.ts';
import { loadEnvFiles } from '../src/utils/envFile.ts';
import { CodedError, safeErrorMessage } from '../src/utils/errors.ts';
import { letGo } from '../src/utils/letGo.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { createHostWithoutWindow, playAlone, say } from './alone.ts';
import { createDesktop } from './desktop.ts';
import { type Ending, watchForEnd } from './ending.ts';
import { keepFailureDiagnostics } from './failureDiagnostics.ts';
import { keepPlaying } from './keepPlaying.ts';
import { keepPracticeApart, planLaunch } from './launch.ts';
import { checkMachine, type InstallBrowser } from './machine.ts';
import { HELP, readOptions } from './options.ts';
import { keepHeapSmall } from './smallHeap.ts';
import { type ControlWindow, openControlWindow } from './window.ts';

/** The composed system. It is loaded late, because it reads then how the program was started. */
type BackEnd = typeof import('../index.ts');

/** The window that is open now. */
type Shown = { window?: ControlWindow };

/**
 * quit is left out because main supplies it from its own Ending.
 */
type Surroundings = { installBrowser?: InstallBrowser; packaging?: Omit<Packaging, 'quit'> };

const PAGE_FOLDER = fileURLToPath(new URL('../ui', import.meta.url));

/** Runs until the owner closes the window or interrupts the program; answers its exit code. */
export async function main(args: readonly string[], { installBrowser, packaging }: Surroundings = {}): Promise<number> {
  keepHeapSmall();
  const ending = watchForEnd(say);
  try {
    const { forSeconds, pace, ...options } = readOptions(args);
    if (options.help) {
      console.log(HELP);
      return 0;
    }
    // Must come before planLaunch, which looks for the account in process.env.
    loadEnvFiles();
    const { launch, isPractice, notice } = await planLaunch({ pace, ...options });
    // Rewrites the data folder in process.env, so it has to precede checkMachine, which places the
    // profiles there.
    const practiceFolder = isPractice ? keepPracticeApart(process.env) : null;
    if (packaging) configureAppDataRoot({ packaged: true, injectedRoot: practiceFolder });
    // A pace that gets this far belongs to practice: planLaunch refuses it for the real game.
    if (pace !== undefined) setHumanPace(pace);
    const machine = await checkMachine(process.env, installBrowser);
    say(notice);
    // The longest time allowed, 2,000,000 seconds, gives 2,000,000,000 ms, still below the
    // 2,147,483,647 that setTimeout can hold.
    if (forSeconds !== undefined) setTimeout(ending.end, forSeconds * 1000);
    const shown: Shown = {};
    configureLaunch({
      ...launch,
      ...machine,
      packaging: packaging && { ...packaging, quit: ending.end },
      // Looks into shown at each call, because the window opens later and may be replaced; without
      // one the answer is null.
      findWindowPlace: async (game) => (await shown.window?.findPlaceBeside(game)) ?? null,
    });

    const backEnd = await import('../index.ts');
    const diagnosticsFolder = resolveStorageCategoryDir(STORAGE_CATEGORY.DIAGNOSTICS);
    const untilDiagnosticsWritten = keepFailureDiagnostics(backEnd.diagnostics, diagnosticsFolder);
    try {
      // The end may have come during the import. The reason thrown here passes through the
      // shutdown below and is recognised in the outer catch.
      ending.signal.throwIfAborted();
      if (!launch.headless) await runInWindow(backEnd, ending, shown);
      else {
        backEnd.configureDesktop(createHostWithoutWindow(backEnd.commandObject));
        serveLifecycle(backEnd, { byDefault: false });
        await playAlone(backEnd, isPractice, ending);
      }
    } finally {
      // A poor shutdown is recorded before exitCode is read, so it can still count.
      if (!(await backEnd.shutDown())) ending.fail('the bot did not stop in good order');
      await untilDiagnosticsWritten();
      say('stopped');
    }
    return ending.exitCode();
  } catch (error) {
    if (error === ending.signal.reason) return ending.exitCode();
    // Only a CodedError is worded for the owner; anything else is thrown on with its stack.
    if (!(error instanceof CodedError)) throw error;
    say(error.message);
    return 1;
  }
}

/** The bot starts when the owner wants it to. */
async function runInWindow(backEnd: BackEnd, { signal, ended }: Ending, shown: Shown): Promise<void> {
  const { commandObject: commands, configureDesktop, coverGame } = backEnd;
  const profileFolder = join(getProfilesFolder(), 'control_page');
  const { browserPath } = getLaunch();
  const { desktop, askIn } = createDesktop(commands);
  configureDesktop(desktop);
  serveLifecycle(backEnd, { byDefault: true });

  // Started once, outside the loop and without waiting, so a reopened window does not start a
  // second player.
  letGo(keepPlaying(backEnd.botApplication, { hasWindow: true, signal }));
  let fate: unknown;
  do {
    const window = await openControlWindow(
      { commands, coverGame, pageFolder: PAGE_FOLDER, profileFolder, browserPath },
      signal,
    );
    askIn(window.dialogs);
    shown.window = window;
    // Only a crash opens a new window; a closed one or the end of the run leaves the loop.
    fate = await Promise.race([window.gone, ended]);
    await window.close();
    // The bot plays on when only the page that shows it has broken down.
  } while (fate === 'crashed');
}

/** Other programs of the owner may start and stop the bot, unless the environment says otherwise. */
function serveLifecycle({ startLifecycleServer }: BackEnd, { byDefault }: { byDefault: boolean }): void {
  const { QUELMAR_LIFECYCLE_CONTROL: wanted } = process.env;
  // "1" turns the server on and any other text, such as "0", turns it off; unset or empty leaves
  // the default, on with a window and off without. A failed start is reported and play goes on.
  if (wanted ? wanted === '1' : byDefault) letGo(startLifecycleServer(), (error) => say(safeErrorMessage(error)));
}
