/*
 * Checks which price the question names: the projected spend goes before the cost of the last
 * manual run, and with neither there is none.
 */
import { expect, test } from 'vitest';
import { IDLE_NPC } from '../preview/npcExchange.ts';
import { describeNpcQuestion } from './npcQuestion.ts';

test.each([
  { reason: 'daily-limit-reached', projectedSpend: 3, goldCost: 5, named: '3', why: 'the dialog has just shown it' },
  { reason: 'no-limit-configured', projectedSpend: null, goldCost: 3, named: '3', why: 'an earlier one cost that' },
  { reason: 'ledger-unreadable', projectedSpend: null, goldCost: null, named: undefined, why: 'nobody has seen it' },
])('the question names the price $named: $why', ({ goldCost, named, why, ...decision }) => {
  const lastResult = { success: true, redeemed: true, step: 'redeemed', goldCost } as never;
  const question = describeNpcQuestion(decision, { ...IDLE_NPC, manual: { ...IDLE_NPC.manual, lastResult } });
  // Without a price the pattern matches nothing, and the optional chain gives the undefined that
  // the third row expects.
  expect(/asked (\d+) gold/.exec(question)?.[1]).toBe(named);
});
