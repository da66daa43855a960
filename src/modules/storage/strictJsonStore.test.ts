/*
 * Checks both sides of the strict store on real files: an absent file starts from the initial
 * content, while one that can't be used is refused and keeps its text.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { asRecord, asWholeNumber } from '../../utils/readers.ts';
import { createStrictJsonStore } from './strictJsonStore.ts';

let folder: string;
const store = createStrictJsonStore({
  label: 'GOLD',
  initial: () => ({ spent: 0 }),
  parse(value) {
    const spent = asWholeNumber(asRecord(value)?.spent);
    return spent === null ? null : { spent };
  },
});
const spend = (path: string) => store.update(path, ({ spent }) => ({ spent: spent + 3 }));

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'strict-'));
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  rmSync(folder, { recursive: true });
  vi.restoreAllMocks();
});

test('counts on from nothing', () => {
  // The `world` folder doesn't exist yet, so the first write has to create it. Two updates of 3
  // give 6.
  const path = join(folder, 'world', 'gold.json');
  spend(path);
  spend(path);
  expect(store.read(path)).toEqual({ ok: true, content: { spent: 6 } });
});

// Blank files count as unreadable, unlike absent ones. The last two texts are valid JSON, but
// `parse` answers null for them.
test.each(['', ' \n', '{"spent":', '[]', '{"spent":"much"}'])('refuses %j and leaves it as it is', (text) => {
  const path = join(folder, 'gold.json');
  writeFileSync(path, text);
  expect([store.read(path), spend(path)]).toMatchObject([{ failure: 'unreadable' }, { failure: 'unreadable' }]);
  expect(readFileSync(path, 'utf8')).toBe(text);
});
