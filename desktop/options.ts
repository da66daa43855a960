import { parseArgs } from 'node:util';
import { CodedError, safeErrorMessage } from '../src/utils/errors.ts';
import { asDecimal, within } from '../src/utils/readers.ts';

export type Options = {
  help: boolean;
  practice: boolean;
  headless: boolean;
  /** A file that says what differs from the usual practice world. */
  scenario?: string | undefined;
  /** A file that takes down what happens in the practice world. */
  ledger?: string | undefined;
  pace?: number | undefined;
  forSeconds?: number | undefined;
};

const LIST = '--practice, --scenario FILE, --pace N, --headless, --for SECONDS, --ledger FILE';
export const HELP = `Plays Travian for one player.

  npm start -- [options]

  --practice        the practice world, also with an account
  --scenario FILE   what is different in the practice world
  --pace N          a hand N times quicker there
  --ledger FILE     takes down whatever happens there
  --headless        no window; look in over HTTP
  --for SECONDS     stops after a while
  --help            this text

For the real game, set TRAVIAN_USERNAME and TRAVIAN_PASSWORD in a file .env in this folder.`;

const OPTIONS = {
  help: { type: 'boolean', default: false, short: 'h' },
  practice: { type: 'boolean', default: false },
  headless: { type: 'boolean', default: false },
  scenario: { type: 'string' },
  ledger: { type: 'string' },
  pace: { type: 'string' },
  for: { type: 'string' },
} as const;
const LONGEST_SECONDS = 2_000_000;

/** Reads the command line; throws a one-line explanation of what is wrong with it. */
export function readOptions(args: readonly string[], env: NodeJS.ProcessEnv = process.env): Options {
  const { help, practice, headless, scenario, ledger, pace, for: seconds } = parse([...keptByNpm(env), ...args]);
  return {
    help,
    practice,
    headless,
    scenario,
    ledger,
    pace: numberFrom('--pace', pace, 1, 1000),
    forSeconds: numberFrom('--for', seconds, 0, LONGEST_SECONDS),
  };
}

export function wrongOptions(problem: string): CodedError {
  return new CodedError('wrong-options', `${problem}. Options: ${LIST}`);
}

/** Without two dashes before them, npm keeps options for itself, and cuts them off from a value that stands apart. */
function keptByNpm(env: NodeJS.ProcessEnv): string[] {
  return Object.entries(OPTIONS).flatMap(([name, { type }]) => {
    const kept = env[`npm_config_${name}`];
    if (!kept) return [];
    if (type === 'boolean') return `--${name}`;
    if (kept === 'true') throw wrongOptions(`npm has kept --${name} for itself; write npm start -- --${name}=…`);
    return `--${name}=${kept}`;
  });
}

function parse(args: readonly string[]) {
  try {
    return parseArgs({ args: [...args], options: OPTIONS }).values;
  } catch (error) {
    // The first sentence says what is wrong, the rest is advice for other programs.
    throw wrongOptions(safeErrorMessage(error)?.split(/\.\s/)[0] ?? 'Unknown option');
  }
}

function numberFrom(name: string, text: string | undefined, least: number, most: number): number | undefined {
  if (text === undefined) return undefined;
  const value = within(least, most, asDecimal)(text);
  if (value === null) throw wrongOptions(`${name} takes a number from ${least} to ${most}, not "${text}"`);
  return value;
}
