/*
 * Runs one simulation from the command line: it reads the options, prints the account that the
 * seed draws, plays it and prints the figures. The exit code is 2 for options that cannot be used,
 * 1 when a figure fails, and 0 otherwise.
 */
import { parseArgs } from 'node:util';
import { tribeName } from '../world/model/units.ts';
import { drawAccount } from './account.ts';
import { describe, fails } from './judge/figure.ts';
import { simulate } from './simulate.ts';

const USAGE = 'npm run simulate -- --seed N --hours H [--keep DIR]';

/** Prints one line a figure, and answers the exit code. */
export async function main(args: string[]): Promise<number> {
  const text = { type: 'string' } as const;
  const { values } = parseArgs({ args, options: { seed: text, hours: text, keep: text } });
  const seed = Number(values.seed ?? 1);
  const hours = Number(values.hours ?? 24);
  // Comparisons with NaN are false, so hours that are not a number are turned away along with
  // zero, negatives and Infinity.
  if (!Number.isInteger(seed) || !(hours > 0 && hours < Infinity)) {
    console.error(USAGE);
    return 2;
  }
  const { scenario, villages } = drawAccount(seed);
  const { tribe, plus } = scenario.player ?? {};
  console.log(
    `Seed ${seed}, ${hours} h: ${villages.length} villages, ${tribe && tribeName(tribe)}, ${plus ? 'with' : 'without'} Plus`,
  );
  const figures = await simulate({ seed, hours, keep: values.keep });
  for (const figure of figures) console.log(describe(figure));
  return figures.some(fails) ? 1 : 0;
}
