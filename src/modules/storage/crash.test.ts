/*
 * Checks that a kill in the middle of a save never leaves a broken settings file. A small writer
 * program is bundled once and run by several processes, each in a folder of its own. The test
 * counts the saves they report, kills them at a random moment and compares the file with that
 * count.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { buildSync } from 'esbuild';
import { expect, test } from 'vitest';
import { asRecord } from '../../utils/readers.ts';

const CHILDREN = 8;
const FEWEST_SAVES = 40;
/**
 * A random rest up to this long lets the kills fall on different points of a save.
 */
const LONGEST_REST_MS = 20;

/** Saves one settings file over and over, and names each save once it is done. */
const WRITER = `
  import { writeSync } from 'node:fs';
  import { createJsonStore } from './jsonStore.ts';
  const store = createJsonStore({ folder: () => process.argv[2], fileName: 'farm.json', label: 'FARM', content: 'FARM' });
  for (let save = 1; ; save += 1) {
    store.save({ save, targets: Array(4_000).fill(save) });
    writeSync(1, save + ' ');
  }
`;

test('a process killed while it saves leaves the file whole: the last save, or the one under way', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'crash-'));
  const program = join(folder, 'writer.mjs');
  // Bundled because plain Node runs it from the temporary folder, where the relative import of the
  // store would not resolve.
  buildSync({
    stdin: { contents: WRITER, resolveDir: import.meta.dirname },
    outfile: program,
    bundle: true,
    platform: 'node',
    format: 'esm',
  });

  await Promise.all(Array.from({ length: CHILDREN }, (_, child) => killWhileSaving(join(folder, `${child}`))));

  async function killWhileSaving(home: string): Promise<void> {
    const writer = spawn(process.execPath, [program, home], { stdio: ['ignore', 'pipe', 'inherit'] });
    // Listens before the kill, so the event can't be missed.
    const closed = once(writer, 'close');
    let done = 0;
    writer.stdout.setEncoding('utf8').on('data', (text: string) => {
      // Each save prints one space, so "1 2 " splits into three parts and counts as two, even if a
      // chunk cuts a number apart.
      done += text.split(' ').length - 1;
    });
    while (done < FEWEST_SAVES) await once(writer.stdout, 'data');
    await pause(Math.random() * LONGEST_REST_MS);
    writer.kill('SIGKILL');
    // Comes after the output has ended, so the count is final.
    await closed;

    const stored = asRecord(JSON.parse(readFileSync(join(home, 'farm.json'), 'utf8')));
    // The kill may fall between a finished save and its report, hence one more.
    expect([done, done + 1]).toContain(stored?.save);
    // The list repeats the save's number, so a mixture of two saves would show.
    expect(stored?.targets).toEqual(Array(4_000).fill(stored?.save));
    expect(readdirSync(home).filter((file) => file.includes('damaged'))).toEqual([]);
  }
});
