import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** All that the tests of a run lay down for a while lies in one folder, which goes with them. */
export function setup(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'taloven-'));
  process.env.TMPDIR = folder;
  return () => {
    try {
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    } catch {
      // A browser that is still ending may write once more.
    }
  };
}
