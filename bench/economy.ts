import { createExpandedBuildProposal } from '../src/modules/economy/buildProposal.ts';
import { wholeVillage } from '../src/modules/economy/wholeVillage.fixture.ts';
import type { BenchRow } from './types.ts';

const RUNS = 30;
const LIMIT_MS = 50;

/** The largest plan there is: a new village to its maximum, asked for in the best and in the worst order. */
export async function bench(): Promise<BenchRow[]> {
  const inOrder = wholeVillage('roman', false);
  const { template } = inOrder;
  const lastFirst = { ...inOrder, template: { ...template, steps: [...template.steps].reverse() } };
  return [
    { name: 'whole village planned', ...measure(() => createExpandedBuildProposal(inOrder)) },
    { name: 'whole village planned, last things first', ...measure(() => createExpandedBuildProposal(lastFirst)) },
  ];
}

/** The median of many runs, the first ones left out. */
function measure(run: () => unknown): Omit<BenchRow, 'name'> {
  const times = Array.from({ length: 2 * RUNS }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  const value = times.slice(RUNS).sort((a, b) => a - b)[RUNS / 2] ?? Number.NaN;
  return { value, unit: 'ms', limit: LIMIT_MS };
}
