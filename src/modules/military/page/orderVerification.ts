/*
 * Judges from the queue before and after a press whether a training order went through. A new
 * matching row is looked for first, and only without one is the end of the queue compared with the
 * end that the order should bring. Two unreadable or half-readable observations give no verdict
 * either way, which is kept apart from an order that was not found.
 */
import type { TrainingQueue, TrainingQueueRow } from './trainingPage.ts';

export type OrderSignal = 'queue-row' | 'queue-end';

export type OrderVerdict =
  { status: 'confirmed'; signal: OrderSignal } | { status: 'not-found' | 'inconclusive'; signal: null };

export type OrderEvidence = {
  before: { queue: TrainingQueue };
  after: { queue: TrainingQueue };
  unitClass: string | null;
  amount: number;
  /**
   * Null or zero rules out the proof by queue end, since the order's length is then unknown.
   */
  secondsPerUnit: number | null;
  /** Since the page before was read. */
  elapsedSeconds: number;
};

const MIN_QUEUE_END_TOLERANCE_SECONDS = 30;
const QUEUE_END_TOLERANCE_RATIO = 0.05;

/** An order shows as one more row of its own, or as a queue that ends its time later. */
export function verifyTrainingOrder(evidence: OrderEvidence): OrderVerdict {
  const { unitClass, amount, secondsPerUnit, elapsedSeconds } = evidence;
  const before = evidence.before.queue;
  const after = evidence.after.queue;
  if (!before.known || !after.known) return { status: 'inconclusive', signal: null };

  const isOrder = (row: TrainingQueueRow) => row.cancellable && row.unitClass === unitClass && row.count === amount;
  // The counts are compared because an equal order may already have stood in the queue; finding
  // one such row afterwards would prove nothing.
  if (unitClass && after.rows.filter(isOrder).length > before.rows.filter(isOrder).length) {
    return { status: 'confirmed', signal: 'queue-row' };
  }

  const batchSeconds = amount * (secondsPerUnit ?? 0);
  // The old queue has run on since it was read, but never below zero. With 600 seconds left, 20
  // elapsed and 10 units of 60 seconds, the end should be 580 + 600 = 1,180.
  const expectedEnd = Math.max(0, before.endSeconds - Math.max(0, elapsedSeconds)) + batchSeconds;
  // The ratio takes over from the 30 seconds once a batch lasts longer than about ten minutes:
  // 9,000 seconds allow 450. Only an end that comes too early counts against the order.
  const tolerance = Math.max(MIN_QUEUE_END_TOLERANCE_SECONDS, Math.round(batchSeconds * QUEUE_END_TOLERANCE_RATIO));
  const endsLater = batchSeconds > 0 && after.endSeconds >= expectedEnd - tolerance;
  return endsLater ? { status: 'confirmed', signal: 'queue-end' } : { status: 'not-found', signal: null };
}
