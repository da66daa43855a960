/*
 * Keeps one JSON file of gold spends for all worlds and sums it up by village for one world. An
 * entry is checked by the same reader that parses the file, then takes the place of the one with
 * its id or goes to the end. Old entries are dropped both on writing and on reading. Callers that
 * report a spend in stages go through the opener at the end, which remembers the stored entry
 * between calls.
 */
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { resolveServerKey } from '../../game/serverKey.ts';
import { createLogger } from '../../logging/logger.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { asRecord, listOf } from '../../utils/readers.ts';
import { createStrictJsonStore } from '../storage/strictJsonStore.ts';
import { type GoldSpendModule, getTodayKey } from './goldSpendLedger.ts';
import { type GoldSpendJournalEntry, type GoldSpendResult, readJournalEntry } from './journalEntry.ts';

/** What gold went for, for the owner to read. No limit rests on it, so its failures stop nothing. */
export type GoldSpendJournal = {
  /** With an earlier entry, in its place. */
  appendGoldSpendJournalEntry(input: GoldSpendInput, earlier?: GoldSpendJournalEntry | null): JournalAnswer;
  summarizeGoldSpendJournal(world: { serverHost: string | null }): GoldJournalSummary;
};

export type GoldSpend = Pick<GoldSpendJournalEntry, 'module' | 'villageId' | 'villageName' | 'what'> & {
  serverHost: string | null;
};

export type GoldSpendInput = GoldSpend & GoldSpendResult;

/**
 * The stored entry comes back so that a caller can hand it in again as the earlier one.
 */
type JournalAnswer =
  { ok: true; entry: GoldSpendJournalEntry } | { ok: false; code: 'entry-invalid' | 'read-failed' | 'write-failed' };

export type GoldJournalSummary = {
  state: 'loaded' | 'missing' | 'unreadable';
  todayKey: string;
  villages: Record<string, VillageGoldSummary>;
};

type VillageGoldSummary = {
  villageName: string | null;
  todayGoldByModule: Record<GoldSpendModule, number>;
  /** Newest first. */
  recent: GoldSpendJournalEntry[];
};

const KEPT_MS = 30 * 24 * 3_600_000;
/**
 * Counted over all worlds and villages together, since they share the file.
 */
const KEPT_ENTRIES = 1_000;
/**
 * Counted for each village, and only for the list: the day's sums take in older entries too.
 */
const RECENT_ENTRIES = 20;

const log = createLogger('GOLD JOURNAL', '🪙');

export function createGoldSpendJournal(folder: () => string): GoldSpendJournal {
  const path = () => join(folder(), 'goldSpendJournal.json');
  const store = createStrictJsonStore<{ schemaVersion: 1; entries: GoldSpendJournalEntry[] }>({
    label: 'GOLD JOURNAL',
    initial: () => ({ schemaVersion: 1, entries: [] }),
    parse(raw) {
      const entries = listOf(readJournalEntry)(asRecord(raw)?.entries);
      // When the list reader gives nothing, that is passed on, so a bad file does not pass for an
      // empty journal.
      return entries && { schemaVersion: 1, entries };
    },
  });

  return {
    appendGoldSpendJournalEntry(input, earlier) {
      // An earlier entry lends its id, time and day: a spend begun before midnight and ended after
      // it stays on the day it began.
      const { id = randomUUID(), at = nowIso(), dayKey = getTodayKey() } = earlier ?? {};
      // The reader for stored entries checks new ones too, before the file is touched, so a bad
      // entry can't spoil the file for the next read.
      const entry = readJournalEntry({ ...input, id, at, dayKey, serverKey: resolveServerKey(input.serverHost) });
      if (!entry) return fail('entry-invalid');
      const written = store.update(path(), (journal) => ({
        ...journal,
        entries: keptOf([...journal.entries.filter((other) => other.id !== id), entry]),
      }));
      return written.ok ? { ok: true, entry } : fail(written.failure === 'unreadable' ? 'read-failed' : 'write-failed');
    },

    summarizeGoldSpendJournal({ serverHost }) {
      const todayKey = getTodayKey();
      const stored = store.read(path());
      if (!stored.ok) return { state: 'unreadable', todayKey, villages: {} };
      const serverKey = resolveServerKey(serverHost);
      // Filtered again here, because entries grow too old even when nothing is written.
      const entries = keptOf(stored.content.entries).filter((entry) => entry.serverKey === serverKey);
      // The store answers a missing file with the empty start content, so only the disk can tell
      // the two apart.
      return { state: existsSync(path()) ? 'loaded' : 'missing', todayKey, villages: byVillage(entries, todayKey) };
    },
  };
}

/** The entry of one spend: told before the press as unproven, and again when it has ended, it keeps the last word. */
export function openJournalEntry(
  journal: Pick<GoldSpendJournal, 'appendGoldSpendJournalEntry'>,
  spend: GoldSpend,
): (result: GoldSpendResult) => void {
  let earlier: GoldSpendJournalEntry | null = null;
  return (result) => {
    const written = journal.appendGoldSpendJournalEntry({ ...spend, ...result }, earlier);
    // After a failed write the old value stays: the next result replaces the last entry that was
    // stored, or becomes a new one if none was.
    if (written.ok) earlier = written.entry;
  };
}

function fail(code: 'entry-invalid' | 'read-failed' | 'write-failed'): JournalAnswer {
  log.warn(`Entry not recorded (${code}); the spend itself is unaffected.`);
  return { ok: false, code };
}

function keptOf(entries: readonly GoldSpendJournalEntry[]): GoldSpendJournalEntry[] {
  const oldestMs = Date.now() - KEPT_MS;
  // The end of the list is kept, so of 1,200 entries the first 200 go. A time that can't be parsed
  // gives NaN, fails the comparison and drops its entry.
  return entries.filter(({ at }) => Date.parse(at) > oldestMs).slice(-KEPT_ENTRIES);
}

function byVillage(entries: readonly GoldSpendJournalEntry[], todayKey: string): GoldJournalSummary['villages'] {
  const villages = new Map<string, VillageGoldSummary>();
  // Walking backwards puts the last written first, which both the name and the recent list below
  // rely on.
  for (const entry of entries.toReversed()) {
    const village = villages.get(entry.villageId) ?? {
      villageName: null,
      todayGoldByModule: { npc: 0, build: 0 },
      recent: [],
    };
    // The first name met wins, so the newest known name is shown and an entry without one does not
    // blank it.
    village.villageName ??= entry.villageName;
    // Stands apart from the length check below, so a village with 25 spends today has all 25
    // summed while 20 are listed.
    if (entry.dayKey === todayKey) village.todayGoldByModule[entry.module] += entry.gold;
    if (village.recent.length < RECENT_ENTRIES) village.recent.push(entry);
    villages.set(entry.villageId, village);
  }
  return Object.fromEntries(villages);
}
