import type { RollbackReport } from './failure.ts';

/** Something that was written, and how it is taken back. */
export type Written = { key: string; restore(): void };

/** The last one first; one that fails doesn't hold up the others. */
export function rollBack(written: readonly Written[]): RollbackReport {
  const notRestored = new Set<string>();
  for (const { key, restore } of written.toReversed()) {
    try {
      restore();
    } catch {
      notRestored.add(key);
    }
  }
  return { rolledBack: notRestored.size === 0, notRestored: [...notRestored] };
}
