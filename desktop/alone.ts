import { configureLaunch } from '../src/application/launch.ts';
import { validateRequiredCredentials } from '../src/config/config.ts';
import { loadEnvFile } from '../src/utils/envFile.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';
import { letGo } from '../src/utils/letGo.ts';
import { type Ending, endOnInterrupt } from './ending.ts';

type BackEnd = Pick<typeof import('../index.ts'), 'botApplication' | 'sessionSetup' | 'startControlServer'>;

export const say = (text: string | null) => console.log(`taloven: ${text}`);

/** Settles how the back end plays when it is run as the program itself; without an account it ends here. */
export function prepareToPlayAlone(): void {
  loadEnvFile('.env');
  const { missing } = validateRequiredCredentials();
  if (missing.length > 0) {
    say(`set ${missing.join(' and ')} first, or try the practice world: npm start`);
    process.exit(1);
  }
  configureLaunch({ headless: true, browserPath: process.env.TALOVEN_BROWSER });
}

export async function playUntilInterrupted(backEnd: BackEnd & { shutDown(): Promise<void> }): Promise<void> {
  await playAlone(
    backEnd,
    false,
    endOnInterrupt(() => say('stopping')),
  );
  await backEnd.shutDown();
  process.exit(0);
}

/** Plays without a window until the end: nobody is there to start the bot, and who looks in does it over HTTP. */
export async function playAlone(backEnd: BackEnd, isPractice: boolean, { ended }: Ending): Promise<void> {
  letGo(
    backEnd.startControlServer().then(({ host, port }) => say(`running without a window; see http://${host}:${port}`)),
  );
  letGo(enterGame(backEnd, isPractice), (error) => say(safeErrorMessage(error)));
  await ended;
}

async function enterGame({ botApplication, sessionSetup }: BackEnd, isPractice: boolean): Promise<void> {
  await botApplication.start();
  const { state, worlds } = sessionSetup.getSessionSetupStateCommand();
  if (state !== 'world-selection-required') return;
  const [world] = worlds;
  if (!isPractice || !world) return say('choose the game world in the window first: start without --headless');
  sessionSetup.selectGameWorldCommand(world.wuid);
  await sessionSetup.continueSessionEstablishmentCommand();
}
