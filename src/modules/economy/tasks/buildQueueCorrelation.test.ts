/*
 * Checks how a press is matched to a new entry in the game's queue, and how stored proofs are read
 * back later. Queues are written as short text rows, so each case shows the read before and the
 * read after side by side. The last test feeds real correlation results through the evidence
 * format into the stored-correlation reader, so it also guards the agreement between the two
 * modules.
 */
import { expect, test } from 'vitest';
import { correlateDispatchedAttemptToQueueEntry } from './buildQueueCorrelation.ts';
import { collectScopeQueueCorrelations, toCorrelationEvidenceRef } from './storedCorrelations.ts';
import { attemptOf, metaOf, NOW } from './tasks.fixture.ts';

/** Rows such as "13 woodcutter 1"; a dash is a row without identity. */
function queueOf(rows: string[]) {
  const entries = rows.map((row) => {
    const [id = '', key = '', level] = row.split(' ');
    const queueEntryId = id === '-' ? null : id;
    return {
      queueEntryId,
      observedBuildingKey: key,
      buildingName: key,
      targetLevel: Number(level),
      remainingSeconds: 90,
    };
  });
  return { complete: true, villageId: '7', observedAt: NOW, entries };
}

/**
 * The changes touch the earlier read alone, which is enough to make the two reads disagree.
 */
const correlate = (before: string[], after: string[], changes = {}) =>
  correlateDispatchedAttemptToQueueEntry({
    beforeQueue: { ...queueOf(before), ...changes },
    afterQueue: queueOf(after),
    attempt: { slotId: 3, buildingKey: 'woodcutter', attemptedTargetLevel: 1 },
  });

// One row without an id moves the whole comparison from ids to shapes, as in the eighth case. Two
// empty reads also go by shape, which is why the last case reports a delta that is not unique and
// not a missing new entry.
test.each([
  [['11 woodcutter 1'], ['11 woodcutter 1', '13 woodcutter 1'], 'post-dispatch-queue-delta'],
  [['11 cropland 3'], ['13 woodcutter 1'], 'concurrent-queue-mutation'],
  [['11 cropland 3'], ['11 cropland 3'], 'no-new-queue-entry'],
  [[], ['13 woodcutter 1', '14 woodcutter 1'], 'multiple-new-queue-entries'],
  [[], ['13 woodcutter 1', '13 woodcutter 1'], 'duplicate-queue-entry-id'],
  [[], ['13 cropland 1'], 'building-key-mismatch'],
  [[], ['13 woodcutter 2'], 'target-level-mismatch'],
  [['11 woodcutter 1'], ['11 woodcutter 1', '- woodcutter 1'], 'post-dispatch-semantic-delta'],
  [['- cropland 3'], ['- woodcutter 1', '- clayPit 1'], 'concurrent-queue-mutation'],
  [[], [], 'semantic-delta-not-unique'],
])('%j, then %j: %s', (before, after, expected) => {
  const { reason, correlation } = correlate(before, after);
  // A success has a null reason, so one expected column serves for both rejections and proofs.
  expect(reason ?? correlation.correlationSource).toBe(expected);
});

test('a read that is incomplete, or of another village, proves nothing', () => {
  expect(correlate([], ['13 woodcutter 1'], { complete: false }).reason).toBe('pre-observation-incomplete');
  expect(correlate([], ['13 woodcutter 1'], { villageId: '8' }).reason).toBe('scope-mismatch');
});

test('a proof is replayed for as long as its construction may be queued', () => {
  // A rejected correlation is null and becomes an empty list, which adds no evidence.
  const proof = (id: string) =>
    [correlate([], [`${id} woodcutter 1`]).correlation ?? []].flat().map(toCorrelationEvidenceRef);
  const attempts = [
    attemptOf('observed-completed', { evidenceRefs: proof('10') }),
    attemptOf('observed-pending', { evidenceRefs: [...proof('11'), ...proof('12')] }),
    attemptOf('observed-pending', { evidenceRefs: proof('-') }),
    attemptOf(null, { evidenceRefs: proof('13') }),
  ];
  // Entry 10 is left out because its construction is completed, and the proof without an id is
  // left out too. Of 11 and 12 on one attempt the later counts. An attempt with no outcome yet
  // still keeps its proof, 13.
  expect(collectScopeQueueCorrelations({ taskMeta: { a: metaOf(attempts) } })).toMatchObject([
    { queueEntryId: '12', slotId: 3, finishesAt: '2026-01-01T10:01:30.000Z' },
    { queueEntryId: '13' },
  ]);
});
