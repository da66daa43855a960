import { parseArgs } from 'node:util';
import { CodedError, safeErrorMessage } from '../src/utils/errors.ts';
import { asDecimal, within } from '../src/utils/readers.ts';

export type Options = {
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
const LONGEST_SECONDS = 2_000_000;

/** Reads the command line; throws a one-line explanation of what is wrong with it. */
export function readOptions(args: readonly string[]): Options {
  const { practice, headless, scenario, ledger, pace, for: seconds } = parse(args);
  return {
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

function parse(args: readonly string[]) {
  try {
    const { values } = parseArgs({
      args: [...args],
      options: {
        practice: { type: 'boolean', default: false },
        headless: { type: 'boolean', default: false },
        scenario: { type: 'string' },
        ledger: { type: 'string' },
        pace: { type: 'string' },
        for: { type: 'string' },
      },
    });
    return values;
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
