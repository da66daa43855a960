/*
 * Runs one life of the program against the simulated world, from loading to shutdown or kill.
 * `beginLife` loads a fresh copy on a machine of its own, sets its time, pace and launch, composes
 * the back end and gives it the desktop's services. The life joins the stage's clock and reports
 * when it is busy, so that time is not skipped under it. The control window opens only when first
 * asked for, and then follows the same clock. Lives share the stage, and the data folder carries
 * over what one leaves to the next.
 */
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import type { ControlWindow } from '../../desktop/window.ts';
import type { HostServices } from '../../src/composition/host.ts';
import type { Config } from '../../src/config/config.ts';
import { letGo } from '../../src/utils/letGo.ts';
import { followClock, keepClock } from '../../world/clock.page.ts';
import { TEST_BROWSER, WINDOW_BROWSER } from '../leanBrowser.ts';
import { buildControlPageIn, loadProgram } from './built.ts';
import { createMachine, type MachineSetting } from './machine.ts';
import type { Stage } from './stage.ts';

export type LifeSetting = Omit<MachineSetting, 'now'> & {
  stage: Stage;
  /** The data folder, and one for what the rig needs beside it. */
  folder: string;
  scratch: string;
  pace: number;
  manifest: object;
  tune(config: Config): void;
  /** Whether its host starts it again after a crash, as the program's window does. */
  startsAgain: boolean;
  /** The X display on which its windows open; without one there are none. */
  display: string | undefined;
  /**
   * Everything must be given but `safeStorage`, for which the program's own storage steps in.
   */
  desktop: Partial<HostServices> & Omit<HostServices, 'safeStorage'>;
  onBrowserOpen(context: BrowserContext): unknown;
};

/** The program from being loaded to its end, as one process of it would live. */
export type Life = Awaited<ReturnType<typeof beginLife>>;

/** While the bot starts and stops it uses its browser without holding the page. */
const IN_BETWEEN = ['starting', 'stopping'];

export async function beginLife({
  stage,
  folder,
  scratch,
  pace,
  manifest,
  tune,
  startsAgain,
  display,
  desktop,
  onBrowserOpen,
  ...setting
}: LifeSetting) {
  const { world, clock, followers } = stage;
  const headless = display === undefined;
  const browserPath = headless ? TEST_BROWSER : WINDOW_BROWSER;
  const env = { ...setting.env, TRAVIAN_APP_DATA_DIR: folder, DISPLAY: display };
  const machine = createMachine({ ...setting, now: clock.now, env });
  const program = await loadProgram(machine);
  // These are filled in later, by the browser's opening and by `openScreen`, so the functions
  // below read them at the time of the call.
  let context: BrowserContext | undefined;
  let screen: Promise<Page> | undefined;
  let controlWindow: ControlWindow | undefined;
  let isOver = false;
  // Counts as busy until the back end exists and its real state can be asked.
  let isChanging = () => true;

  // The life is busy while the page is held, an answer from the net is due, or the bot starts or
  // stops.
  const time = clock.join(
    () => program.pageLock.getPageLockSnapshot().holder !== null || machine.isWaitingForNet() || isChanging(),
  );
  const { name: username, password } = world.state().player;
  program.setTimeSource(time);
  program.setHumanPace(pace);
  // Changes the manifest object in place, and before `compose`, so that the back end is built with
  // the changed values.
  Object.assign(program.readAppManifest() ?? {}, manifest);
  program.configureLaunch({
    browserPath,
    headless,
    // Without a control window there is nothing to stand beside, and the answer is null.
    findWindowPlace: async (game) => (await controlWindow?.findPlaceBeside(game)) ?? null,
    wordFrontPage: headless ? undefined : program.wordFrontPage,
    lobbyUrl: world.lobbyUrl,
    username,
    password,
    async prepareContext(opened) {
      context = opened;
      // The world has to be attached before the caller sees the context, so that whatever it does
      // there already meets the world.
      await world.attach(opened);
      await onBrowserOpen(opened);
    },
  });
  const backEnd = await program.compose();
  tune(backEnd.foundation.config);
  const ownStorage = program.createSecureStorage(() => join(folder, 'state', 'secure-storage.key'));
  // Each service looks up `desktop` only when called, so a test can swap one during a life.
  // `safeStorage` is the exception: it is chosen once, here.
  const facilities: HostServices = {
    safeStorage: desktop.safeStorage ?? ownStorage,
    confirm: (request) => desktop.confirm(request),
    reviewSignIn: (request) => desktop.reviewSignIn(request),
    tellSignInUndecided: () => desktop.tellSignInUndecided(),
    saveText: (file) => desktop.saveText(file),
    chooseFile: () => desktop.chooseFile(),
    openInBrowser: (url) => desktop.openInBrowser(url),
  };
  backEnd.configureDesktop(facilities);
  if (startsAgain) letGo(program.keepPlaying(backEnd.botApplication, { hasWindow: true }));
  isChanging = () => {
    const state = backEnd.foundation.runtimeState.getLifecycleState();
    // A start that waits for another device to stop has no browser yet.
    if (state === 'starting' && backEnd.executorAuthority.getPublicState().handoverRemainingMs > 0) return false;
    return IN_BETWEEN.includes(state);
  };

  return {
    program,
    backEnd,
    kill,
    killBrowser: machine.killBrowsers,
    isOver: () => isOver,
    tab: () => context?.pages()[0],
    // Keeps the promise, not the page, so that two callers at once get the same window.
    screen: () => (screen ??= openScreen()),
    // After a kill the back end is not asked again, but the machine is still switched off.
    async shutDown(): Promise<void> {
      if (!isOver) await backEnd.shutDown();
      await kill();
    },
  };

  // Ends the life as a dying process would, without a tidy stop of the bot. It leaves the clock
  // first, so that a dead life cannot hold up time for the others.
  async function kill(): Promise<void> {
    isOver = true;
    time.leave();
    const gone = machine.switchOff();
    // The ports of a process are free once it has ended.
    letGo(backEnd.stopServers(), () => {});
    await gone;
  }

  async function openScreen(): Promise<Page> {
    const pageFolder = join(scratch, 'ui');
    const profileFolder = join(scratch, 'window');
    await buildControlPageIn(pageFolder);
    controlWindow = await program.openControlWindow(
      {
        commands: backEnd.commandObject,
        coverGame: backEnd.coverGame,
        pageFolder,
        profileFolder,
        browserPath,
        headless,
      },
      new AbortController().signal,
    );
    const { page } = controlWindow;
    // A page that is closing or loading cannot be reached; the failure is dropped, since
    // `domcontentloaded` brings the next chance.
    const follow = () => page.evaluate(followClock, clock.skippedMs()).catch(() => {});
    if (headless) await page.setViewportSize({ width: 1280, height: 900 });
    // The init script serves only documents loaded from now on, so the one already open gets the
    // same by hand. Both come before `follow`, which tells the page how much time was skipped.
    await page.addInitScript(keepClock, 1);
    await page.evaluate(keepClock, 1);
    await follow();
    followers.add(follow);
    // A reloaded page has lost the skipped time and must be told again. A closed one leaves the
    // set, so that the stage does not keep calling it.
    page.on('domcontentloaded', follow).once('close', () => followers.delete(follow));
    return page;
  }
}
