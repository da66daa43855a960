/*
 * Checks the two judgements drawn from a training page: whether an order arrived, and which tribe
 * the units prove. Both tables vary a small base case, and the order cases sit right on the edge
 * of the tolerance to pin it down.
 */
import { expect, test } from 'vitest';
import { pageWith, UNIT } from '../military.fixture.ts';
import { deriveTribeIdFromObservedUnits, observedUnitsFromTrainingPage } from './observedUnits.ts';
import { type OrderEvidence, verifyTrainingOrder } from './orderVerification.ts';
import type { TrainingQueueRow } from './trainingPage.ts';

const ROW: TrainingQueueRow = { unitClass: 'u1', count: 10, seconds: 600, finishClock: null, cancellable: true };
const queueOf = (endSeconds: number, ...rows: TrainingQueueRow[]) => ({
  queue: { known: true as const, endSeconds, rows },
});
const UNKNOWN = { queue: { known: false, endSeconds: null, rows: null } } as const;

// The edges follow from the base order. Ten units need 580 + 600 - 30 = 1,150 seconds, so 1,149
// fails. A hundred units at 90 seconds need 580 + 9,000 - 450 = 9,130. The rows that are not
// cancellable or have another count must not pass as the order.
test.each<[Partial<OrderEvidence>, string]>([
  [{ after: queueOf(600, ROW, ROW) }, 'queue-row'],
  [{ after: queueOf(600, ROW) }, 'not-found'],
  [{ after: queueOf(600, ROW, { ...ROW, cancellable: false }, { ...ROW, count: 9 }) }, 'not-found'],
  [{ after: queueOf(1_150) }, 'queue-end'],
  [{ after: queueOf(1_149) }, 'not-found'],
  [{ after: queueOf(9_130), amount: 100, secondsPerUnit: 90 }, 'queue-end'],
  [{ after: queueOf(9_129), amount: 100, secondsPerUnit: 90 }, 'not-found'],
  [{ after: queueOf(9_000), secondsPerUnit: null }, 'not-found'],
  [{ after: UNKNOWN }, 'inconclusive'],
  [{ before: UNKNOWN }, 'inconclusive'],
])('an order with %j is judged %s', (changes, expected) => {
  const order = { unitClass: 'u1', amount: 10, secondsPerUnit: 60, elapsedSeconds: 20 };
  const { status, signal } = verifyTrainingOrder({
    ...order,
    before: queueOf(600, ROW),
    after: queueOf(1_200),
    ...changes,
  });
  // A confirmed order is compared by its signal, so a case also fails when the right verdict comes
  // from the wrong proof.
  expect(signal ?? status).toBe(expected);
});

// In the second case "t02" counts as unit 2 and "t11" is dropped, so its foreign class does no
// harm. The null cases are two tribes at once, a class that does not fit the id, a number above
// 100 and a missing class.
test.each([
  [{ t1: 'u1', t10: 'u10' }, 1],
  [{ t1: 'u21', t02: 'u22', t11: 'u5' }, 3],
  [{ t1: 'u21', t2: 'u12' }, null],
  [{ t3: 'u22' }, null],
  [{ t1: 'u101' }, null],
  [{ t1: 'u21', t2: null }, null],
])('the units %j prove the tribe %s', (classes, tribeId) => {
  const units = Object.entries(classes).map(([troopId, unitClass]) => ({ ...UNIT, troopId, unitClass }));
  expect(deriveTribeIdFromObservedUnits(observedUnitsFromTrainingPage(pageWith(0, { units })) ?? [])).toBe(tribeId);
});
