/*
 * Loads, writes and removes queue files, and remembers the last verdict for each path. A
 * remembered verdict counts only while the file's stamp and the scope asked for are the same;
 * otherwise the file is read and checked again. A write first compares revisions, then replaces
 * the file and remembers what it wrote, so the next load need not parse it.
 */
import { rmSync } from 'node:fs';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { stampOf } from '../../../utils/fileStamp.ts';
import { asRecord } from '../../../utils/readers.ts';
import { readTextFile } from '../../../utils/textFile.ts';
import { writeFileWhole } from '../../storage/jsonFile.ts';
import type { BotBuildTaskStoreEnvelope, BuildScope } from '../tasks/taskEnvelope.ts';
import { assertValidEnvelope } from './envelopeChecks.ts';
import { createEnvelopeSerializer } from './envelopeText.ts';
import { BotBuildTaskStoreError, BOT_BUILD_TASK_STORE_ERROR_CODE as CODE, demandOfFile } from './storeError.ts';
import type { QueueLoadResult } from './storeTypes.ts';

/** Reads and writes queue files. What was read and checked is kept for as long as its file is unchanged. */
export type QueueFile = {
  /**
   * An absent file is a normal answer, `missing` with revision 0; a damaged one is thrown.
   */
  loadRawEnvelope(path: string, scope: BuildScope): QueueLoadResult;
  /** The caller holds the lock; the revision is a second guard against writing over somebody else's change. */
  persistEnvelope(path: string, envelope: BotBuildTaskStoreEnvelope, expectedRevision: number): void;
  /**
   * Removing a file that is not there is no error.
   */
  remove(path: string): void;
};

/** A damaged file's verdict is kept as well: it would be asked for on every poll until somebody mends the file. */
type Checked = BuildScope & { stamp: string | null; verdict: QueueLoadResult | BotBuildTaskStoreError };

const MISSING: QueueLoadResult = { state: 'missing', envelope: null, revision: 0 };

export function createQueueFile(): QueueFile {
  // Belongs to one `createQueueFile` call. Another instance or process is noticed only through the
  // file's stamp.
  const checkedByPath = new Map<string, Checked>();
  const serializeEnvelope = createEnvelopeSerializer();

  return {
    loadRawEnvelope(path, scope) {
      // The stamp is taken before the read, so that a change in between shows as one the next time.
      const stamp = stampOf(path);
      if (stamp === null) return MISSING;
      const { serverHost, villageId } = scope;
      const known = checkedByPath.get(path);
      // The scope is part of the match because the envelope was checked against it: a verdict for
      // one village says nothing about another.
      const isKnown = known?.stamp === stamp && known.serverHost === serverHost && known.villageId === villageId;
      const verdict = isKnown ? known.verdict : judge(readTextFile(path), scope);
      // Must come before the throw, or a damaged file's verdict would not be kept.
      checkedByPath.set(path, { serverHost, villageId, stamp, verdict });
      if (verdict instanceof BotBuildTaskStoreError) throw verdict;
      return verdict;
    },

    persistEnvelope(path, envelope, expectedRevision) {
      // Has to run before the write, which would replace the very revision it compares.
      demandRevision(path, expectedRevision);
      writeFileWhole(path, serializeEnvelope(envelope));
      const { serverHost, villageId } = envelope;
      // The stamp is taken after the write, so it is the new file's. The envelope is kept by
      // reference and handed out by later loads, so nobody may change it after this call.
      checkedByPath.set(path, { serverHost, villageId, stamp: stampOf(path), verdict: loaded(envelope) });
    },

    remove(path) {
      rmSync(path, { force: true });
      checkedByPath.delete(path);
    },
  };

  function demandRevision(path: string, expectedRevision: number): void {
    const stamp = stampOf(path);
    if (stamp === null) {
      const message = 'The scoped queue file disappeared since it was last loaded.';
      // No file is right only for a first write, which expects revision 0. Expecting 1 here means
      // that a stored queue has vanished.
      demandOfFile(expectedRevision === 0, CODE.CONCURRENT_MODIFICATION, message, { expectedRevision });
      return;
    }
    const known = checkedByPath.get(path);
    // A matching stamp spares the read. An error verdict has no revision, so a damaged file is
    // read again and refused there.
    const actualRevision =
      known?.stamp === stamp && 'revision' in known.verdict ? known.verdict.revision : readRevision(path);
    const message = 'The scoped queue changed since it was last loaded.';
    const details = { expectedRevision, actualRevision };
    demandOfFile(actualRevision === expectedRevision, CODE.CONCURRENT_MODIFICATION, message, details);
  }
}

/**
 * Store errors and malformed JSON are returned, not thrown, so that the caller can remember them.
 * Anything unexpected is thrown and not remembered.
 */
function judge(text: string, scope: BuildScope): Checked['verdict'] {
  try {
    const parsed: unknown = JSON.parse(text);
    assertValidEnvelope(parsed, scope);
    return loaded(parsed);
  } catch (error) {
    if (error instanceof BotBuildTaskStoreError) return error;
    if (!(error instanceof SyntaxError)) throw error;
    const message = `Bot BUILD task store file contains malformed JSON: ${safeErrorMessage(error)}`;
    return new BotBuildTaskStoreError(CODE.MALFORMED_JSON, message);
  }
}

/**
 * Reads just the revision, without checking the envelope. JSON that is no record, or has no
 * revision, gives null, which equals no expected number and so refuses the write.
 */
function readRevision(path: string): unknown {
  const text = readTextFile(path);
  try {
    return asRecord(JSON.parse(text))?.revision ?? null;
  } catch {
    throw new BotBuildTaskStoreError(CODE.MALFORMED_JSON, 'Cannot persist over an existing malformed queue file.');
  }
}

function loaded(envelope: BotBuildTaskStoreEnvelope): QueueLoadResult {
  return { state: 'loaded', envelope, revision: envelope.revision };
}
