import { isAbsolute } from 'node:path';
import type { Launch } from '../src/application/launch.ts';
import { validateRequiredCredentials } from '../src/config/config.ts';
import { APP_DATA_DIR_ENV_VAR, resolveDefaultAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import { CodedError, safeErrorMessage } from '../src/utils/errors.ts';
import { wordFrontPage } from './frontPage.ts';
import { type Options, wrongOptions } from './options.ts';

export type LaunchPlan = {
  launch: Launch;
  isPractice: boolean;
  /** What the owner should know of this choice. */
  notice: string;
};

/** Farming raids only in worlds of the game's own domain; none of these addresses is ever asked for. */
const PRACTICE_DOMAIN = 'practice.travian.com';
/** Gives every module something to do within minutes. */
const FIRST_LOOK = new URL('../world/scenarios/firstLook.json', import.meta.url);

/** Decides which game is played: the owner's, or without an account a practice world. */
export async function planLaunch(options: Options, env: NodeJS.ProcessEnv = process.env): Promise<LaunchPlan> {
  const { missing } = validateRequiredCredentials(env);
  const headless = options.headless || !hasDisplay(env);
  // Elsewhere a press in the game's window leaves the keyboard where it is.
  const common = { headless, ...(!headless && process.platform === 'linux' && { wordFrontPage }) };
  if (options.practice || missing.length > 0) {
    const way = missing.length > 0 ? `; for the real game, set ${missing.join(' and ')} in .env` : '';
    const launch = { ...common, ...(await practiceWorld(options)) };
    return { launch, isPractice: true, notice: `playing the practice world${way}` };
  }
  const misplaced = (['pace', 'scenario', 'ledger'] as const).find((name) => options[name] !== undefined);
  if (misplaced) throw wrongOptions(`--${misplaced} is for the practice world; add --practice`);
  const { TRAVIAN_USERNAME: username, TRAVIAN_PASSWORD: password } = env;
  return { launch: { ...common, username, password }, isPractice: false, notice: 'playing the real game' };
}

/** Practice has a data folder of its own, beside the real game's: neither ever reads the other's switches. Answers it. */
export function keepPracticeApart(env: NodeJS.ProcessEnv): string {
  const real = env[APP_DATA_DIR_ENV_VAR]?.trim() || resolveDefaultAppDataRoot(env);
  const folder = `${real.replace(/[\\/]+$/, '')}-practice`;
  if (!isAbsolute(folder)) {
    // The data root would pass it over, and take the real game's folder.
    const problem = `${APP_DATA_DIR_ENV_VAR} must be the absolute path of a folder, not "${real}"`;
    throw new CodedError('wrong-data-folder', problem);
  }
  env[APP_DATA_DIR_ENV_VAR] = folder;
  // An attack in the practice world is no reason to call the owner, and no workspace is to hear of it.
  delete env.TELEGRAM_BOT_TOKEN;
  delete env.TALOVEN_CONTROL_PLANE_URL;
  return folder;
}

async function practiceWorld({ scenario, ledger }: Options): Promise<Partial<Launch>> {
  const { createPracticeWorld } = await import('../world/world.ts');
  const { censusOf, residentsOf } = await import('../world/census.ts');
  try {
    const world = createPracticeWorld({ scenario: scenario ?? FIRST_LOOK, ledger, domain: PRACTICE_DOMAIN });
    const { name: username, password } = world.state().player;
    // Not through a control plane: with one, the bot would be a member of a workspace, and play only under its lease.
    const worldDataGateway: Launch['worldDataGateway'] = {
      callAuthenticated: async (_, { host }) => ({
        ok: true,
        body: censusOf(residentsOf(world.state()), { host, now: Date.now() }),
      }),
    };
    const { attach: prepareContext, lobbyUrl } = world;
    return { isPractice: true, prepareContext, lobbyUrl, username, password, worldDataGateway };
  } catch (error) {
    throw wrongOptions(`This practice world can't be made: ${safeErrorMessage(error)}`);
  }
}

function hasDisplay({ DISPLAY, WAYLAND_DISPLAY }: NodeJS.ProcessEnv): boolean {
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
}
