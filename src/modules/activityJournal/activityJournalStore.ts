import { join } from 'node:path';
import type { ActivityFeed } from '../../core/activityFeed.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { stampOf } from '../../utils/fileStamp.ts';
import { isRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { readJsonFile, writeJsonFile } from '../storage/jsonFile.ts';

export type ActivityJournalStoreOptions = {
  feed: Pick<ActivityFeed, 'getActivityJournal' | 'hydrateActivityJournal' | 'onActivityChange'>;
  /** Where the worlds' files lie; asked for on every use. */
  folder: () => string;
};

/** Keeps the feed's events over restarts, one file a game world. */
export type ActivityJournalStore = {
  /**
   * Fills the feed with the events of the selected world, named by its server key. Events from before the first world
   * was known are that world's; while none is selected they stay with the last one.
   */
  openWorld(worldKey: string | null): void;
  /** Writes now what waits to be written. */
  flush(): void;
};

const WRITE_DELAY_MS = 5_000;

const log = createLogger('ACTIVITY JOURNAL', '📓');

export function createActivityJournalStore({ feed, folder }: ActivityJournalStoreOptions): ActivityJournalStore {
  let openKey: string | null = null;
  let hasUnwritten = false;
  /** Of the file as this program knows it. */
  let knownStamp: string | null = null;
  let timer: NodeJS.Timeout | null = null;

  feed.onActivityChange((_snapshot, { type }) => {
    if (type !== 'event') return;
    hasUnwritten = true;
    writeSoon();
  });

  function writeSoon(): void {
    if (openKey === null || !hasUnwritten) return;
    // A running delay is not begun anew, or a busy bot would never write.
    timer ??= setTimeout(flush, WRITE_DELAY_MS).unref();
  }

  function flush(): void {
    if (timer) clearTimeout(timer);
    timer = null;
    if (openKey === null || !hasUnwritten) return;
    try {
      const path = pathOf(openKey);
      // Another program on the same folder has events of its own there.
      if (stampOf(path) !== knownStamp) feed.hydrateActivityJournal(readEvents(openKey));
      writeJsonFile(path, { version: 1, events: feed.getActivityJournal().events }, { indent: 0 });
      knownStamp = stampOf(path);
      hasUnwritten = false;
    } catch (error) {
      log.warn(`Events could not be saved (${safeErrorMessage(error)}); the next event tries again.`);
    }
  }

  function readEvents(worldKey: string): unknown[] {
    const path = pathOf(worldKey);
    knownStamp = readOr(() => stampOf(path), null);
    const stored = readJsonFile(path);
    if (stored.state === 'missing') return [];
    if (stored.state === 'loaded' && isRecord(stored.value) && Array.isArray(stored.value.events)) {
      return stored.value.events;
    }
    const why = stored.state === 'unreadable' ? stored.message : 'no list of events';
    log.warn(`The stored events could not be read (${why}); the journal starts anew.`);
    return [];
  }

  function pathOf(worldKey: string): string {
    return join(folder(), `${worldKey}.json`);
  }

  return {
    flush,
    openWorld(worldKey) {
      if (worldKey === null || worldKey === openKey) return;
      flush();
      const replace = openKey !== null;
      openKey = worldKey;
      feed.hydrateActivityJournal(readEvents(worldKey), { replace });
      writeSoon();
    },
  };
}
