import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Figure } from './judge/figure.ts';
import { judge } from './judge/judge.ts';
import { readLines } from './judge/ledger.ts';
import { LEDGER_FILE, play, type Run } from './play.ts';

/** Plays and judges; what was written stays only in a folder that is named to keep it. */
export async function simulate({ keep, ...run }: Omit<Run, 'folder'> & { keep?: string }): Promise<Figure[]> {
  const folder = keep ?? mkdtempSync(join(tmpdir(), 'simulation-'));
  mkdirSync(folder, { recursive: true });
  try {
    await play({ ...run, folder });
    return judge(readLines(join(folder, LEDGER_FILE)));
  } finally {
    if (!keep) rmSync(folder, { recursive: true, force: true });
  }
}
