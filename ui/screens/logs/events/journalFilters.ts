import type { ActivityModule } from '../../../../src/core/activityEntry.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { type JournalEvent, MODULES } from './journalEvent.ts';

/** What the owner wants to see; empty texts hold nothing back. */
export type JournalFilters = { module: ActivityModule | ''; villageId: string };

export type FilterStorage = Pick<Storage, 'getItem' | 'setItem'>;

/** The filters in force, and those that are kept for the next time. */
export type FilterChoice = {
  current(): JournalFilters;
  change(patch: Partial<Record<keyof JournalFilters, string>>): void;
  /** One module for this look only. Answers false, and changes nothing, for a module that the journal hasn't. */
  lookAt(module: unknown): boolean;
  /** The owner comes to the journal: what was kept holds again, unless he comes to look at one module. */
  enter(options: { isOpening: boolean }): void;
};

export const FILTER_STORAGE_KEY = 'taloven.eventsJournal.filters';
const DEFAULT_FILTERS: JournalFilters = Object.freeze({ module: '', villageId: '' });

export function createFilterChoice(storage: FilterStorage | null): FilterChoice {
  let current = loadFilters(storage);
  let isModuleTemporary = false;
  let survivesOpening = false;

  return {
    current: () => current,
    change(patch) {
      current = normalizeFilters({ ...current, ...patch });
      if (patch.module !== undefined) isModuleTemporary = false;
      saveFilters(storage, isModuleTemporary ? { ...loadFilters(storage), ...patch } : current);
    },
    lookAt(wanted) {
      const module = MODULES.find((known) => known === wanted);
      if (!module) return false;
      current = { module, villageId: '' };
      isModuleTemporary = true;
      survivesOpening = true;
      return true;
    },
    enter({ isOpening }) {
      if (isOpening && !survivesOpening) {
        current = loadFilters(storage);
        isModuleTemporary = false;
      }
      survivesOpening = false;
    },
  };
}

function normalizeFilters(raw: unknown): JournalFilters {
  const { module, villageId } = fieldsOf(raw);
  return {
    module: MODULES.find((known) => known === module) ?? '',
    villageId: typeof villageId === 'string' && villageId.trim() ? villageId : '',
  };
}

/** What concerns the whole account shows under every village. */
export function matchesFilters(
  event: Pick<JournalEvent, 'module' | 'villageId'>,
  { module, villageId }: JournalFilters,
): boolean {
  if (module && event.module !== module) return false;
  return !villageId || event.villageId === null || event.villageId === villageId;
}

function loadFilters(storage: FilterStorage | null): JournalFilters {
  try {
    return normalizeFilters(JSON.parse(storage?.getItem(FILTER_STORAGE_KEY) ?? 'null'));
  } catch {
    return DEFAULT_FILTERS;
  }
}

/** Where nothing can be written, the filters still hold for as long as the page is open. */
function saveFilters(storage: FilterStorage | null, filters: unknown): void {
  try {
    storage?.setItem(FILTER_STORAGE_KEY, JSON.stringify(normalizeFilters(filters)));
  } catch {}
}
