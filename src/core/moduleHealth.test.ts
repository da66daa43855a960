import { expect, test } from 'vitest';
import { reportWorkerCycleHealth, type WorkOutcome } from './moduleHealth.ts';

test.each<{ outcome: WorkOutcome; noted: unknown[] }>([
  { outcome: { result: null }, noted: ['ok', 'end'] },
  { outcome: { result: { ok: true } }, noted: ['ok', 'end'] },
  { outcome: { result: { ok: false, reason: 'NO_PAGE' } }, noted: ['NO_PAGE', 'end'] },
  { outcome: { threw: true, error: 'without a code' }, noted: ['UNCLASSIFIED', 'end'] },
])('closes a cycle that ended as $outcome with $noted', ({ outcome, noted }) => {
  const notes: unknown[] = [];
  const note = (what: unknown) => notes.push(what) > 0;
  const recorder = {
    beginCycle: () => note('begin'),
    endCycle: () => note('end'),
    recordOk: () => note('ok'),
    recordError: (_key: string | null, code: unknown) => note(code),
  };
  reportWorkerCycleHealth(recorder, 'build', outcome);
  expect(notes).toEqual(noted);
});
