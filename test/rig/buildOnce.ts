import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildControlPageIn, bundleProgram } from './built.ts';

/** Before the first road: the program and its control page, built from the sources once for all of them. */
export async function setup(): Promise<() => void> {
  const folder = mkdtempSync(join(tmpdir(), 'rig-built-'));
  const [program] = await Promise.all([bundleProgram(), buildControlPageIn(join(folder, 'ui'))]);
  writeFileSync(join(folder, 'program.js'), program);
  process.env.RIG_BUILT = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
