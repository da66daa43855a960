/*
 * Checks the order rule and the duration reader on plain values, without a page.
 */
import { expect, test } from 'vitest';
import { decideTrainingAction, parseDurationToSeconds, type TrainingChoice } from './trainingDecision.ts';

// A number is the expected amount, a text the reason to skip. 1 % of 50 is rounded down to 0 and
// raised to 1; 150 % is capped at 50.
test.each<[Partial<TrainingChoice>, number | string]>([
  [{}, 10],
  [{ trainMax: 7, amountMode: 'other' }, 7],
  [{ amountMode: 'maxAvailable' }, 50],
  [{ amountMode: 'percentage', amountPercent: 1 }, 1],
  [{ amountMode: 'percentage', amountPercent: 150 }, 50],
  [{ queueTimeSeconds: 14_401 }, 'Queue full'],
  [{ trainMax: 0 }, 'Not enough resources'],
])('the simple rule answers %j with %s', (changes, expected) => {
  const choice = { queueTimeSeconds: 14_400, maxTrainingQueueTime: 14_400, unitId: 3, trainMax: 50, batchSize: 10 };
  const decision = decideTrainingAction({ ...choice, ...changes });
  expect(decision.action === 'train' ? decision.amount : decision.reason).toBe(expected);
});

// Pieces may exceed 59: '1:75:00' is 135 minutes, or 8,100 s.
test('durations are read in up to three pieces', () => {
  const texts = ['1:02:03', '2:30', '45', '1:75:00', 'x:30', '1:2:3:4', ''];
  expect(texts.map(parseDurationToSeconds)).toEqual([3_723, 150, 45, 8_100, 30, 0, 0]);
});
