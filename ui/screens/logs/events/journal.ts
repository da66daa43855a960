import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { letGo } from '../../../parts/letGo.ts';
import { type JournalEvent, mergeJournalEvents } from './journalEvent.ts';

/** The page's copy of the back end's journal. */
export type Journal = {
  /** Newest first. */
  events(): readonly JournalEvent[];
  /** Whether it has been read once, with or without success. */
  isLoaded(): boolean;
  load(): Promise<void>;
  /** Takes in the newest events and answers those that were new. A journal of another generation is read anew. */
  applySnapshot(snapshot: unknown): JournalEvent[];
};

export type JournalDeps = Pick<CommandObject, 'getActivityJournal'> & { onLoaded(): void };

export function createJournal({ getActivityJournal, onLoaded }: JournalDeps): Journal {
  let events: readonly JournalEvent[] = [];
  let generation: number | null = null;
  let isLoaded = false;
  let isLoading = false;

  async function load(): Promise<void> {
    if (isLoading) return;
    isLoading = true;
    const answer = fieldsOf(await getActivityJournal().catch(() => null));
    if (Array.isArray(answer.events)) {
      events = mergeJournalEvents([], answer.events).events;
      generation = generationIn(answer) ?? generation;
    }
    isLoaded = true;
    isLoading = false;
    onLoaded();
  }

  return {
    events: () => events,
    isLoaded: () => isLoaded,
    load,
    applySnapshot(snapshot) {
      const fields = fieldsOf(snapshot);
      const merged = mergeJournalEvents(events, Array.isArray(fields.events) ? fields.events : []);
      events = merged.events;

      const newest = generationIn(fields);
      if (isLoaded && generation !== null && newest !== null && newest !== generation) {
        generation = newest;
        letGo(load());
      }
      return merged.added;
    },
  };
}

function generationIn({ journalGeneration }: Readonly<Record<string, unknown>>): number | null {
  return typeof journalGeneration === 'number' && Number.isInteger(journalGeneration) ? journalGeneration : null;
}
