/*
 * Tests the two guards around a queue file: the lock that keeps others out, and the revision check
 * that refuses to overwrite a change. Lock files are written by hand with a chosen owner and age,
 * and a second `createQueueFile` plays the other writer.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { emptyEnvelope } from '../tasks/taskEnvelope.ts';
import { SCOPE } from '../tasks/tasks.fixture.ts';
import { createQueueFile } from './queueFile.ts';
import { createQueueLock, lockFilePathFor } from './queueLock.ts';
import { temporaryStore } from './temporaryStore.fixture.ts';

const coded = (code: string) => expect.objectContaining({ code: `bot-build-task-store-${code}` });
/**
 * The lock id is one this process does not hold, so its own pid alone does not make the lock
 * count.
 */
const heldBy = (pid: number) => JSON.stringify({ pid, lockId: 'theirs' });

// Without a `refusal` the old lock is replaced and the work runs. `spawnSync` returns after its
// child has ended, so that pid is a dead one. The empty file is refused at 0 seconds and replaced
// at 60, on either side of the ten-second grace.
test.each([
  { why: 'a live process, however long ago', text: heldBy(process.ppid), ageS: 86_400, refusal: 'lock-held' },
  { why: 'a dead process', text: heldBy(spawnSync(process.execPath, ['--version']).pid), ageS: 0 },
  { why: 'a dead process that had this one’s id', text: heldBy(process.pid), ageS: 0 },
  { why: 'nobody', text: '{}', ageS: 0 },
  { why: 'a process that is just writing it', text: '', ageS: 0, refusal: 'lock-file-invalid' },
  { why: 'a process that died before writing it', text: '', ageS: 60 },
])('a lock of $why: $refusal', ({ text, ageS, refusal }) => {
  const { tasksRootDir: folder } = temporaryStore();
  // `utimesSync` takes seconds, not milliseconds.
  const madeAt = Date.now() / 1000 - ageS;
  writeFileSync(lockFilePathFor(folder), text);
  utimesSync(lockFilePathFor(folder), madeAt, madeAt);
  const work = () => createQueueLock()(folder, () => 'done');
  if (refusal) expect(work).toThrow(coded(refusal));
  else expect(work()).toBe('done');
  // A refused lock stays for its owner; a lock taken over is gone once the work is done.
  expect(existsSync(lockFilePathFor(folder))).toBe(refusal !== undefined);
});

test('the lock is not taken twice, is let go after a failure, and never another’s', () => {
  const { tasksRootDir: folder } = temporaryStore();
  const withQueueLock = createQueueLock();
  // The inner call's error passes through the outer one, which must still let go: the next line
  // could not take the lock otherwise.
  expect(() => withQueueLock(folder, () => withQueueLock(folder, () => null))).toThrow(coded('lock-held'));
  // The work swaps in another owner's lock, and the release must leave it because the id differs.
  withQueueLock(folder, () => writeFileSync(lockFilePathFor(folder), heldBy(process.ppid)));
  expect(readFileSync(lockFilePathFor(folder), 'utf8')).toBe(heldBy(process.ppid));
});

test('a write is refused when the file is no longer the one that was read', () => {
  const path = join(temporaryStore().tasksRootDir, 'queue.json');
  const mine = createQueueFile();
  const theirs = createQueueFile();
  const at = (revision: number) => ({ ...emptyEnvelope(SCOPE), revision });
  mine.persistEnvelope(path, at(1), 0);
  theirs.persistEnvelope(path, at(2), 1);
  // The other writer has changed the stamp, so the revision is read from disk: 2 where 1 was
  // expected.
  expect(() => mine.persistEnvelope(path, at(2), 1)).toThrow(coded('concurrent-modification'));
  writeFileSync(path, '{');
  expect(() => mine.persistEnvelope(path, at(2), 1)).toThrow(coded('malformed-json'));
  rmSync(path);
  expect(() => mine.persistEnvelope(path, at(2), 1)).toThrow('disappeared');
});
