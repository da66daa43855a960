/*
 * Folds neighbouring entries with the same groupKey into one group that has a single sentence and
 * target. Entries keep their order, and a different entry in between starts a new run.
 */
import type { AuditEntry } from './auditEntry.ts';

/** What one actor did again and again, with nothing else in between. */
export type AuditGroup = Saying & { newest: AuditEntry; events: AuditEntry[] };

export type Saying = Pick<AuditEntry, 'sentence' | 'targetName'>;

export function groupDualAuditEvents(entries: readonly AuditEntry[]): AuditGroup[] {
  const runs: AuditEntry[][] = [];
  for (const entry of entries) {
    const run = runs.at(-1);
    if (run?.[0]?.groupKey === entry.groupKey) run.push(entry);
    else runs.push([entry]);
  }
  return runs.map(groupOf);
}

function groupOf(events: AuditEntry[]): AuditGroup {
  const newest = events.reduce((latest, entry) => (entry.sequence > latest.sequence ? entry : latest));
  // Sentences are separate objects, so they are compared as JSON text; one differing target is
  // enough for the general line.
  const sayings = new Set(events.map(({ sentence, targetName }) => JSON.stringify([sentence, targetName])));
  const { sentence, targetName } =
    sayings.size === 1 ? newest : { sentence: { key: newest.actionKey }, targetName: null };
  return { newest, events, sentence, targetName };
}
