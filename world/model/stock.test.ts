/*
 * Lets a village run out of crop and follows the famine until production feeds the troops again.
 */
import { expect, test } from 'vitest';
import { readScenario } from '../scenario.ts';
import { createPracticeWorld } from '../world.ts';
import { netProductionOf } from './stock.ts';

const HOUR = 3_600_000;

test('troops starve once the crop is gone, until the village can feed the rest', () => {
  const scenario = readScenario(new URL('../scenarios/starving.json', import.meta.url));
  const practice = createPracticeWorld({ scenario, clock: () => 0 });
  // The hours add up over the calls, since they share one world: 3.9, then 4.9, then 1,004.9.
  const after = (hours: number) => {
    practice.advance(hours * HOUR);
    const world = practice.state();
    const [village] = world.villages;
    return { phalanxes: village?.troops.t1, netCrop: village && netProductionOf(world, village)[3] };
  };
  const famines = () => practice.ledger.of('change').filter(({ change }) => change === 'troops starved');

  expect(after(3.9)).toEqual({ phalanxes: 2_836, netCrop: -1_200 });
  expect(famines()).toEqual([]);
  expect(after(1).phalanxes).toBeLessThan(2_820);
  expect(famines()[0]).toMatchObject({ facts: { village: 20001 } });
  // The shortage was 1,200 crop an hour and a phalanx eats one, so 2,836 less 1,200 remain.
  expect(after(1_000)).toEqual({ phalanxes: 1_636, netCrop: 0 });
});
