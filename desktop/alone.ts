import { configureLaunch } from '../src/application/launch.ts';
import { validateRequiredCredentials } from '../src/config/config.ts';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { createLogger } from '../src/logging/logger.ts';
import { loadEnvFiles } from '../src/utils/envFile.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';
import { letGo } from '../src/utils/letGo.ts';
import { createDesktop } from './desktop.ts';
import { type Ending, watchForEnd } from './ending.ts';
import { isOwnersTurn, keepPlaying } from './keepPlaying.ts';
import { checkMachine } from './machine.ts';
import { keepHeapSmall } from './smallHeap.ts';

type BackEnd = Pick<typeof import('../index.ts'), 'botApplication' | 'sessionSetup' | 'startControlServer'>;
type Start = BackEnd['botApplication']['start'];

const log = createLogger('CONTROL UI', '🌐');

export const say = (text: string | null) => console.log(`taloven: ${text}`);

/** Settles how the back end plays when it is run as the program itself; without an account it ends here. */
export async function prepareToPlayAlone(): Promise<void> {
  keepHeapSmall();
  loadEnvFiles();
  const { missing } = validateRequiredCredentials();
  try {
    if (missing.length > 0) throw new Error(`set ${missing.join(' and ')} first, or try the practice world: npm start`);
    configureLaunch({ headless: true, ...(await checkMachine(process.env)) });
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
  letGo(enterAndPlay(backEnd, isPractice, signal));
  await ended;
}

async function enterAndPlay(backEnd: BackEnd, isPractice: boolean, signal: AbortSignal): Promise<void> {
  const { start, startAgain, ...watched } = backEnd.botApplication;
  const enter = (begin: Start) => enterGame(begin, backEnd, isPractice);
  await enter(start).catch((error: unknown) => say(safeErrorMessage(error)));
  await keepPlaying({ ...watched, startAgain: () => enter(startAgain) }, { hasWindow: false, signal });
}

async function enterGame(start: Start, { sessionSetup }: BackEnd, isPractice: boolean): Promise<void> {
  const { bot } = await start();
  const { state, worlds } = sessionSetup.getSessionSetupStateCommand();
  if (state !== 'world-selection-required') return;
  const [world] = worlds;
  if (isPractice && world) {
    sessionSetup.selectGameWorldCommand(world.wuid);
    await sessionSetup.continueSessionEstablishmentCommand();
  } else if (isOwnersTurn(bot.reason)) {
    say('choose the game world in the window first: start without --headless');
  }
}
