/*
 * Plays program runs against a temporary folder: each start makes a new feed and a new journal
 * store, so what a later start shows can only have come from the files. The clock is faked, which
 * lets the tests step over the write delay or leave it pending and call flush themselves. Kinds
 * are listed newest first.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type ActivityFeed, createActivityFeed } from '../../core/activityFeed.ts';
import { type ActivityJournalStore, createActivityJournalStore } from './activityJournalStore.ts';

let folder: string;

beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), 'activity-journal-'));
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

/** A process that has just started. */
function start(worldKey: string | null): { feed: ActivityFeed; journal: ActivityJournalStore } {
  const feed = createActivityFeed();
  const journal = createActivityJournalStore({ feed, folder: () => folder });
  journal.openWorld(worldKey);
  return { feed, journal };
}

const record = (feed: ActivityFeed, kind: string) => feed.recordActivity({ module: 'session', kind });
const kinds = (feed: ActivityFeed) => feed.getActivityJournal().events.map(({ kind }) => kind);

test('events come back after a restart, those from before the world was known with them', () => {
  const { feed, journal } = start(null);
  record(feed, 'loggedIn');
  // With no world open there is no file name to write to, so the event stays waiting in the feed.
  journal.flush();
  expect(readdirSync(folder)).toEqual([]);

  // The first world to open doesn't replace what the feed holds, and the waiting event starts the
  // delay of 5,000 ms.
  journal.openWorld('ts1');
  vi.advanceTimersByTime(5_000);
  expect(kinds(start('ts1').feed)).toEqual(['loggedIn']);

  record(feed, 'worldEntered');
  journal.flush();
  expect(kinds(start('ts1').feed)).toEqual(['worldEntered', 'loggedIn']);
});

test('a busy bot writes once per delay and does not put it off', () => {
  const { feed } = start('ts1');
  // The delay starts with the event at 0 s and ends at 5 s, so one write takes in the events of
  // seconds 0 to 4. Were it begun anew each time, nothing would be stored yet.
  for (let second = 0; second < 5; second += 1) {
    record(feed, 'loggedIn');
    vi.advanceTimersByTime(1_000);
  }
  expect(kinds(start('ts1').feed)).toHaveLength(5);
  expect(vi.getTimerCount()).toBe(0);
});

test('each world has its own events', () => {
  const { feed, journal } = start('ts1');
  record(feed, 'first');
  journal.openWorld('ts2');
  expect(kinds(feed)).toEqual([]);
  record(feed, 'second');
  // Null leaves ts2 open, so 'between' is written to its file when ts1 opens. Only the three real
  // changes, to ts2, ts1 and ts2 again, raise the generation to 3.
  journal.openWorld(null);
  record(feed, 'between');
  journal.openWorld('ts1');
  expect(kinds(feed)).toEqual(['first']);
  journal.openWorld('ts2');
  expect(kinds(feed)).toEqual(['between', 'second']);
  expect(feed.getActivityJournal().journalGeneration).toBe(3);
});

test('two programs on one folder keep the events of both', () => {
  const early = start('ts1');
  const { feed, journal } = start('ts1');
  record(feed, 'first');
  journal.flush();
  vi.advanceTimersByTime(1);
  record(early.feed, 'second');
  // This program opened the world before the file existed, so the file's stamp is not the one it
  // knows and it takes in 'first' before writing.
  early.journal.flush();
  record(feed, 'third');
  journal.flush();
  expect(kinds(start('ts1').feed).toSorted()).toEqual(['first', 'second', 'third']);
});

test('a broken file is put aside, and the journal starts anew', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  writeFileSync(join(folder, 'ts1.json'), '{"events": [');
  const { feed, journal } = start('ts1');
  expect(warn).toHaveBeenCalledOnce();
  record(feed, 'loggedIn');
  journal.flush();
  expect(kinds(start('ts1').feed)).toEqual(['loggedIn']);
  expect(readdirSync(folder)).toContain('ts1.json.damaged');
});
