import { computeInactiveFinderView } from '../src/modules/farm/inactive/finderView.ts';
import { dataOf, HOST, NOON } from '../src/modules/farm/inactive/plantedWorld.fixture.ts';
import { crowdOf } from '../world/census.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

export async function bench(): Promise<BenchRow[]> {
  const villages = Array.from({ length: 20 }, (_, index) => ({
    vid: 10 + index,
    name: `Own ${index + 1}`,
    x: 4 * (index % 5),
    y: 4 * Math.floor(index / 5),
    population: [500],
  }));
  const response = dataOf([{ uid: 2, name: 'Ada', allianceId: 0, tribe: 3, villages }, ...crowdOf(20_000)]);
  const ownVillages = villages.map(({ vid, ...village }) => ({ id: String(vid), ...village }));
  const view = () => computeInactiveFinderView({ response, worldHost: HOST, ownVillages, filters: {}, nowMs: NOON });
  if (view().rows.length === 0) throw new Error('The finder found nobody, so nothing is measured.');

  const name = 'farm candidates among 20,000 players with 60,000 villages, from 20 of our own';
  return [{ name, value: medianMs(view, 10), unit: 'ms', limit: 150 }];
}
