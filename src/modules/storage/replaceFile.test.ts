/*
 * Counts how often replaceFile calls rename, using a fake one that fails by script, so no real
 * files are needed.
 */
import { expect, test, vi } from 'vitest';
import { readOr } from '../../utils/readOr.ts';
import { replaceFile } from './replaceFile.ts';

// Three busy codes leave the fourth try to succeed, ENOSPC is not tried again, and nine failures
// outlast the limit of six tries.
test.each([
  { failures: ['EBUSY', 'EPERM', 'EACCES'], tries: 4, isReplaced: true },
  { failures: ['ENOSPC'], tries: 1, isReplaced: false },
  { failures: Array<string>(9).fill('EBUSY'), tries: 6, isReplaced: false },
])('after $failures.0 a file is tried $tries times', ({ failures, tries, isReplaced }) => {
  const left = [...failures];
  const rename = vi.fn(() => {
    const code = left.shift();
    if (code) throw Object.assign(new Error(code), { code });
  });
  const replace = () => {
    replaceFile('a', 'b', rename);
    return true;
  };
  expect([readOr(replace, false), rename.mock.calls.length]).toEqual([isReplaced, tries]);
});
