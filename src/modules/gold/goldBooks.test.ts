/*
 * Runs both gold books against real files in a fresh temporary folder, on a clock that the tests
 * move by whole days. The ledger and the journal are built once and ask for the folder at each
 * call, so each test meets its own files. What a test reads back has gone through the disk, and a
 * broken file is made by writing its text straight into that folder.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createGoldSpendJournal, type GoldSpendInput, openJournalEntry } from './goldSpendJournal.ts';
import { createGoldSpendLedger } from './goldSpendLedger.ts';

const DAY = 24 * 3_600_000;
const SPEND: GoldSpendInput = {
  module: 'build',
  serverHost: 'https://ts1.example.com',
  villageId: '7',
  villageName: 'Oakford',
  what: null,
  gold: 2,
  outcome: 'finished',
  reason: 'queue-finished',
};

let folder = '';
const ledger = createGoldSpendLedger('build', () => folder);
const journal = createGoldSpendJournal(() => folder);
/**
 * Moves only the mocked date; nothing waits.
 */
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms);

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'gold-'));
  // Months count from zero, so this is noon on 14 May, the day that the stored texts below name.
  // Whole days from noon stay clear of midnight even where the clocks change by an hour.
  vi.setSystemTime(new Date(2030, 4, 14, 12));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

// The charges make 2 + 3 = 5, and giving back the second leaves 2; the other module has a file of
// its own and stays at 0.
test('a ledger counts its own module for one local day, and gives back only what that day was charged', () => {
  const first = ledger.chargeGoldSpend(2);
  const second = ledger.chargeGoldSpend(3);
  if (!first.ok || !second.ok) throw new Error('Not charged.');
  ledger.giveBack(second);
  expect([ledger.getSpentToday(), createGoldSpendLedger('npc', () => folder).getSpentToday()]).toEqual([2, 0]);

  pass(DAY);
  expect(ledger.chargeGoldSpend(4)).toMatchObject({ spentToday: 4 });
  // This charge carries yesterday's day key, which no longer matches the stored one, so the 4
  // stays.
  ledger.giveBack(first);
  expect(ledger.getSpentToday()).toBe(4);
});

// One day back, the stored day is tomorrow and its 2 still counts, so 2 + 4 = 6 stays under that
// later day and holds when it comes. Two days back, the stored day is neither today nor tomorrow:
// the count starts from 0, and the 4 is gone a day later.
test.each([
  { days: 1, spent: [2, 6, 6], why: 'no day begins anew' },
  { days: 2, spent: [0, 4, 0], why: 'the day that lay ahead is forgotten' },
])('when the clock goes back by $days days, $why', ({ days, spent }) => {
  ledger.chargeGoldSpend(2);
  pass(-days * DAY);
  const before = ledger.getSpentToday();
  ledger.chargeGoldSpend(4);
  const after = ledger.getSpentToday();
  pass(DAY);
  expect([before, after, ledger.getSpentToday()]).toEqual(spent);
});

test.each(['', '{"dayKey":', '[]', '{"dayKey":"2030-05-14","spentGold":-1}'])('a ledger of %j is unknown', (text) => {
  const path = join(folder, 'buildGoldSpend.json');
  writeFileSync(path, text);
  expect(ledger.getSpentToday()).toBeNull();
  expect(ledger.chargeGoldSpend(2)).toMatchObject({ ok: false, reason: 'ledger-unreadable' });
  expect(readFileSync(path, 'utf8')).toBe(text);
  // Only this option lets a charge replace the unreadable text, and it counts from 0.
  expect(ledger.chargeGoldSpend(2, { replacesUnreadable: true })).toMatchObject({ spentToday: 2 });
});

test("the journal sums today, keeps thirty days and shows one world's entries", () => {
  expect(journal.summarizeGoldSpendJournal(SPEND).state).toBe('missing');
  journal.appendGoldSpendJournalEntry({ ...SPEND, reason: 'too-old' });
  pass(29 * DAY);
  journal.appendGoldSpendJournalEntry({ ...SPEND, reason: 'earlier' });
  pass(2 * DAY);
  journal.appendGoldSpendJournalEntry({ ...SPEND, serverHost: 'https://ts2.example.com' });
  journal.appendGoldSpendJournalEntry({ ...SPEND, module: 'npc', gold: 3, reason: 'exchange' });
  const note = openJournalEntry(journal, SPEND);
  // Both notes go to one entry: the second takes the place of the first, so the 2 gold told here
  // is no longer in the sum.
  note({ gold: 2, outcome: 'outcome-not-proven', reason: 'press-failed-after-charge' });
  note({ gold: 0, outcome: 'not-spent', reason: 'reserve' });

  const village = journal.summarizeGoldSpendJournal(SPEND).villages['7'];
  // The other world's 2 gold and the 2 from two days ago are left out, and the replaced entry adds
  // 0.
  expect(village?.todayGoldByModule).toEqual({ build: 0, npc: 3 });
  expect(village?.recent.map(({ reason }) => reason)).toEqual(['reserve', 'exchange', 'earlier']);
});

test('the journal refuses a senseless entry, and never writes over a file that it cannot read', () => {
  expect(journal.appendGoldSpendJournalEntry({ ...SPEND, gold: 1.5 })).toEqual({ ok: false, code: 'entry-invalid' });
  writeFileSync(join(folder, 'goldSpendJournal.json'), '{');
  expect(journal.appendGoldSpendJournalEntry(SPEND)).toEqual({ ok: false, code: 'read-failed' });
  // The summary still finds the broken file, so the refused entry did not replace it.
  expect(journal.summarizeGoldSpendJournal(SPEND).state).toBe('unreadable');
});
