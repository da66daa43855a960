/*
 * Keeps a JSON file that maps each recorded starter id to its outcome and the time it was
 * recorded. Reading and recording both go through one strict store, with `readState` deciding
 * whether the stored value is usable and `contentOf` turning a failed answer into a thrown
 * `CodedError`. Recording merges into what is stored, so ids from earlier calls stay.
 */
import { join } from 'node:path';
import { CodedError } from '../../../utils/errors.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { asRecord, asText, recordOf } from '../../../utils/readers.ts';
import { createStrictJsonStore, type StrictAnswer } from '../../storage/strictJsonStore.ts';
import type { StarterSeedDecision } from './starterTemplates.ts';

/** Which starters this device has been offered. Both operations throw when the file can't be used. */
export type StarterSeedRecord = {
  loadStarterTemplateSeedState(): StarterSeedState;
  recordStarterTemplatesSeeded(entries: readonly StarterSeedDecision[]): void;
};

type StarterSeedState = { seeded: Record<string, SeedEntry> };

type SeedEntry = { outcome: string; at: string };

const FILE_NAME = 'starterTemplateSeed.json';
const FAILURE_CODE = {
  unreadable: 'build-starter-template-seed-malformed',
  unwritable: 'build-starter-template-seed-write-failed',
} as const;

const asEntry = recordOf<SeedEntry>({ outcome: asText, at: asText });

export function createStarterSeedRecord({ folder }: { folder: () => string }): StarterSeedRecord {
  const store = createStrictJsonStore({ label: 'BUILD TEMPLATES', initial: () => ({ seeded: {} }), parse: readState });
  const path = () => join(folder(), FILE_NAME);

  return {
    loadStarterTemplateSeedState: () => contentOf(store.read(path())),
    recordStarterTemplatesSeeded(entries) {
      const at = nowIso();
      // All entries of one call share the same time. An id that is already stored gets the new
      // outcome and time, because `added` is spread last.
      const added = Object.fromEntries(entries.map(({ id, outcome }) => [id, { outcome, at }]));
      contentOf(store.update(path(), ({ seeded }) => ({ seeded: { ...seeded, ...added } })));
    },
  };
}

function readState(value: unknown): StarterSeedState | null {
  const stored = asRecord(asRecord(value)?.seeded);
  if (!stored) return null;
  const entries = Object.entries(stored).map(([id, entry]) => [id, asEntry(entry)] as const);
  // One bad entry spoils the whole state: of three entries with one unreadable, two are sound, and
  // 2 against 3 gives null rather than a record that has silently lost an id.
  const sound = entries.flatMap(([id, entry]) => (entry ? [[id, entry] as const] : []));
  return sound.length === entries.length ? { seeded: Object.fromEntries(sound) } : null;
}

function contentOf(answer: StrictAnswer<StarterSeedState>): StarterSeedState {
  if (answer.ok) return answer.content;
  throw new CodedError(FAILURE_CODE[answer.failure], `${FILE_NAME}: ${answer.message}`);
}
