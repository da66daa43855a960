import { expect, test, vi } from 'vitest';
import { decideMarketCycle } from '../decide/decideMarketCycle.ts';
import { decisionInput, goods, MINUTE, NOW, STARVING, village } from '../market.fixture.ts';
import { createStarvationAlerts } from './starvationAlerts.ts';

test.each([
  { crop: 100, alerts: 0, why: 'it can wait for the attack to pass' },
  { crop: 99, alerts: 1, why: 'its troops starve before that' },
])('a village under attack with $crop crop for an hour: $alerts alerts, as $why', ({ crop, alerts }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const sendAlert = vi.fn();
  const alertStarvation = createStarvationAlerts(sendAlert);
  const attacked = { ...STARVING, stock: goods({ crop }), incomingAttackEarliestMs: NOW + MINUTE };
  const villages = [village('1', attacked), village('2')];
  const decision = decideMarketCycle(decisionInput({ villages }));
  for (let cycles = 0; cycles < 2; cycles += 1) alertStarvation(decision, villages, [], NOW);
  expect(sendAlert).toHaveBeenCalledTimes(alerts);
});
