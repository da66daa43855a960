import { configureLaunch } from '../src/application/launch.ts';
import { validateRequiredCredentials } from '../src/config/config.ts';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { createLogger } from '../src/logging/logger.ts';
import { MINUTE_MS, SECOND_MS } from '../src/utils/durations.ts';
import { loadEnvFiles } from '../src/utils/envFile.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';
import { letGo } from '../src/utils/letGo.ts';
import { wait } from '../src/utils/wait.ts';
import { createDesktop } from './desktop.ts';
import { type Ending, watchForEnd } from './ending.ts';
import { checkMachine } from './machine.ts';
import { keepHeapSmall } from './smallHeap.ts';

type BackEnd = Pick<typeof import('../index.ts'), 'botApplication' | 'sessionSetup' | 'startControlServer'>;
type Start = BackEnd['botApplication']['start'];

/**
 * What another start gets over: once the internet, the proxy, the control plane or the game is back, and after a crash
 * of the browser or a worker. A login that was sent is not among them, or the password would go out again and again.
 */
const PASSING_FAILURES: readonly unknown[] = [
  'gameplay-blocked-executor-not-held:NETWORK_ERROR',
  'gameplay-blocked-executor-not-held:SERVER_ERROR',
  'gameplay-blocked-executor-not-held:executor-lease-lapsed',
  'proxy-unreachable',
  'proxy-timeout',
  'proxy-tunnel-refused',
  'lobby-unreachable',
  'page-not-recognised',
  'selected-world-not-listed',
  'world-entry-failed',
  'login-form-not-found',
  'browser-launch-failed',
  'browser-gone',
  'worker-failed',
  'previous-run-not-over',
];
const CRASHES: readonly unknown[] = ['browser-gone', 'worker-failed'];
const NEXT_LOOK_MS = [5 * SECOND_MS, 15 * SECOND_MS] as const;
const NEXT_TRY_MS = [2 * MINUTE_MS, 4 * MINUTE_MS] as const;
/** After so long a crash has nothing to do with the one before. */
const PLAYED_WELL_MS = 5 * MINUTE_MS;

const log = createLogger('CONTROL UI', '🌐');

export const say = (text: string | null) => console.log(`taloven: ${text}`);

/** Settles how the back end plays when it is run as the program itself; without an account it ends here. */
export function prepareToPlayAlone(): void {
  keepHeapSmall();
  loadEnvFiles();
  const { missing } = validateRequiredCredentials();
  try {
    if (missing.length > 0) throw new Error(`set ${missing.join(' and ')} first, or try the practice world: npm start`);
    configureLaunch({ headless: true, ...checkMachine(process.env) });
  } catch (error) {
    say(safeErrorMessage(error));
    process.exit(1);
  }
}

/** It has the owner's secure storage, without which a member's device can't ask for control; nobody answers its questions. */
export const createHostWithoutWindow = (commands: CommandObject) => createDesktop(commands).desktop;

export async function playUntilInterrupted(backEnd: BackEnd & { shutDown(): Promise<boolean> }): Promise<void> {
  const ending = watchForEnd(say);
  await playAlone(backEnd, false, ending);
  if (!(await backEnd.shutDown())) ending.fail('the bot did not stop in good order');
  process.exit(ending.exitCode());
}

/** Plays without a window until the end: nobody is there to start the bot, and who looks in does it over HTTP. */
export async function playAlone(backEnd: BackEnd, isPractice: boolean, { ended, signal }: Ending): Promise<void> {
  letGo(
    backEnd.startControlServer().then(({ host, port }) => log.info(`http://${host}:${port}`)),
    (error) => log.error(`Failed to start: ${safeErrorMessage(error)}`),
  );
  letGo(keepPlaying(backEnd, isPractice, signal));
  await ended;
}

async function keepPlaying(backEnd: BackEnd, isPractice: boolean, signal: AbortSignal): Promise<void> {
  const { botApplication } = backEnd;
  const enter = (start: Start) =>
    enterGame(start, backEnd, isPractice).catch((error: unknown) => say(safeErrorMessage(error)));
  const getReason = () => botApplication.getStatus().bot.reason;
  let lastCrashAt = Number.NEGATIVE_INFINITY;
  await enter(botApplication.start);
  for (;;) {
    await wait(...NEXT_LOOK_MS, { signal });
    const reason = getReason();
    // An attack may be about to land: only a crash that comes back at once has to wait.
    const isNewCrash = CRASHES.includes(reason) && Date.now() - lastCrashAt > PLAYED_WELL_MS;
    if (PASSING_FAILURES.includes(reason) && !isNewCrash) await wait(...NEXT_TRY_MS, { signal });
    if (signal.aborted) return;
    // Whoever stops or starts it over HTTP leaves another reason, or none.
    if (!PASSING_FAILURES.includes(getReason())) continue;
    await enter(botApplication.startAgain);
    if (CRASHES.includes(reason)) lastCrashAt = Date.now();
  }
}

async function enterGame(start: Start, { sessionSetup }: BackEnd, isPractice: boolean): Promise<void> {
  const { bot } = await start();
  const { state, worlds } = sessionSetup.getSessionSetupStateCommand();
  if (state !== 'world-selection-required') return;
  const [world] = worlds;
  if (isPractice && world) {
    sessionSetup.selectGameWorldCommand(world.wuid);
    await sessionSetup.continueSessionEstablishmentCommand();
  } else if (!PASSING_FAILURES.includes(bot.reason)) {
    say('choose the game world in the window first: start without --headless');
  }
}
