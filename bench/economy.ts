import { createExpandedBuildProposal } from '../src/modules/economy/proposals/buildProposal.ts';
import { wholeVillage } from '../src/modules/economy/proposals/wholeVillage.fixture.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const LIMIT = { unit: 'ms', limit: 50 };

/** The largest plan there is: a new village to its maximum, asked for in the best and in the worst order. */
export async function bench(): Promise<BenchRow[]> {
  const inOrder = wholeVillage('roman', false);
  const { template } = inOrder;
  const lastFirst = { ...inOrder, template: { ...template, steps: [...template.steps].reverse() } };
  return [
    { name: 'whole village planned', value: medianMs(() => createExpandedBuildProposal(inOrder)), ...LIMIT },
    {
      name: 'whole village planned, last things first',
      value: medianMs(() => createExpandedBuildProposal(lastFirst)),
      ...LIMIT,
    },
  ];
}
