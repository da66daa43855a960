/*
 * Checks that a held JSON file keeps its newest content in memory while writing fails, and puts it
 * on disk once writing works again. Only the rename step is made to fail, so the rest runs on a
 * real temporary folder.
 */
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createHeldJsonFile } from './heldJsonFile.ts';
import { replaceFile } from './replaceFile.ts';

vi.mock(import('./replaceFile.ts'), async (original) => ({ replaceFile: vi.fn((await original()).replaceFile) }));

test('what a full disk does not take is read from memory, told once, and written as soon as it can be', () => {
  const folder = mkdtempSync(join(tmpdir(), 'held-'));
  let path = join(folder, 'sent.json');
  const warn = vi.fn();
  const file = createHeldJsonFile(() => path, { warn });
  const stored = () => JSON.parse(readFileSync(path, 'utf8'));
  file.write({ sent: 1 });

  vi.mocked(replaceFile).mockImplementation(() => {
    // The random text differs on each failure, yet one warning results, as it is worded from the
    // code.
    throw Object.assign(new Error(`no space left ${Math.random()}`), { code: 'ENOSPC' });
  });
  for (const sent of [2, 3]) {
    file.write({ sent });
    expect(file.read()).toEqual({ state: 'loaded', value: { sent } });
  }
  expect(stored()).toEqual({ sent: 1 });
  expect(warn.mock.calls).toEqual([["sent.json can't be written (ENOSPC); its content is held in memory meanwhile."]]);

  // The held value belongs to sent.json, so another path reads its own, absent file.
  path = join(folder, 'another.json');
  expect(file.read()).toEqual({ state: 'missing' });
  path = join(folder, 'sent.json');

  // The reset brings back the real function, so read() writes the held 3 before it reads the disk.
  vi.mocked(replaceFile).mockReset();
  expect(file.read()).toEqual({ state: 'loaded', value: { sent: 3 } });
  expect(stored()).toEqual({ sent: 3 });
});
