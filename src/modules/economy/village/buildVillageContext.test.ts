/*
 * Checks that the village context settles the capital question only when exactly one village is
 * marked, that an unknown tribe id yields no tribe, and that a plan's source is told from its id.
 */
import { expect, test } from 'vitest';
import { classifyBuildPlanSpecSource } from '../planning/buildPlanSource.ts';
import { createBuildExecutionVillageContext } from './buildVillageContext.ts';

/**
 * The list holds the same three villages each time, with the given ids marked as capital.
 */
const marked = (...capitals: string[]) => ['123', '124', '125'].map((id) => ({ id, isCapital: capitals.includes(id) }));

test.each([
  { villages: marked('123'), villageId: 123, isCapital: true, why: 'the one marked village' },
  { villages: marked('123'), villageId: '124', isCapital: false, why: 'another is marked' },
  { villages: marked(), villageId: '123', isCapital: null, why: 'none is marked' },
  { villages: marked('123', '124'), villageId: '123', isCapital: null, why: 'two are marked' },
  { villages: marked('123'), villageId: '9', isCapital: null, why: 'not in the list' },
])('capital: $isCapital, $why', ({ villages, villageId, isCapital }) => {
  // The numeric 123 of the first row must still find the village whose id is text.
  const context = createBuildExecutionVillageContext({ villages, villageId, tribeId: 2 });
  expect(context).toEqual({ village: { id: String(villageId), isCapital }, tribe: 'teuton' });
});

test.each([6, '1', 0, null])('the tribe id %j has no catalog tribe', (tribeId) => {
  const context = createBuildExecutionVillageContext({ villages: [], villageId: '', tribeId });
  expect(context).toEqual({ village: null, tribe: null });
});

// The prefix is case-sensitive, and an empty or non-text id has no source.
test.each([
  ['direct-0af3', 'direct'],
  ['Direct-0af3', 'template'],
  ['my-template', 'template'],
  ['', null],
  [5, null],
])('the plan %j comes from: %s', (id, source) => {
  expect(classifyBuildPlanSpecSource(id)).toBe(source);
});
