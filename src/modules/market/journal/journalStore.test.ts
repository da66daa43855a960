/*
 * Runs the journal store against a real file in a temporary folder, with the clock fixed at NOW.
 * Each test writes a starting journal, calls the store, and then compares the raw file with what
 * is expected, because the store's own read returns converted entries and would hide a change to
 * the stored fields.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { HOUR, NOW } from '../market.fixture.ts';
import { createMarketJournalStore } from './journalStore.ts';

function journalWith(content: unknown) {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'market-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Must be the path the store works out from the world's address; elsewhere the store would not
  // meet this content.
  const path = join(folder, 'ts1.example.com', 'journal.json');
  mkdirSync(dirname(path));
  writeFileSync(path, JSON.stringify(content));
  const store = createMarketJournalStore({
    folder: () => folder,
    getSelectedGameWorldUrl: () => 'https://ts1.example.com/',
    now: () => NOW,
  });
  return { store, stored: () => JSON.parse(readFileSync(path, 'utf8')) };
}

// A foreign version, an entry that is no object, and JSON that is no object: all three are valid
// JSON, so the refusal comes from the shape alone.
test.each([{ version: 2, entries: [] }, { version: 1, entries: [7] }, 'text'])(
  '%j is never taken for empty',
  (content) => {
    const { store, stored } = journalWith(content);
    const refusal = { ok: false, error: 'market-journal-unreadable' };
    expect([store.read(), store.record([{ status: 'skipped' }]), store.update('a', {})]).toEqual([
      refusal,
      refusal,
      refusal,
    ]);
    expect(stored()).toEqual(content);
  },
);

test('a patch changes one entry, keeps its id, and leaves all that the program does not know', () => {
  const odd = { id: 'b', donorId: 7, arrivalAtMs: 'soon' };
  const { store, stored } = journalWith({
    version: 1,
    note: 'mine',
    entries: [{ id: 'a', status: 'unverified' }, odd],
  });
  expect(store.update('c', {})).toEqual({ ok: false, error: 'market-journal-entry-not-found' });
  store.update('a', { id: 'z', status: 'sent' });
  expect(stored()).toEqual({ version: 1, note: 'mine', entries: [{ id: 'a', status: 'sent' }, odd] });
  expect(store.read()).toMatchObject({ entries: [{}, { donorId: '7', arrivalAtMs: null }] });
});

// An arrival exactly one hour ago is no longer kept, one a millisecond later is; an unsettled
// offer is kept at 167 hours and not at 168.
test.each([
  { oldest: { status: 'sent', arrivalAtMs: NOW - HOUR }, stays: false },
  { oldest: { status: 'sent', arrivalAtMs: NOW - HOUR + 1 }, stays: true },
  { oldest: { status: 'sent' }, stays: true },
  { oldest: { status: 'unverified', arrivalAtMs: 1, pairBlockedUntil: NOW + 1 }, stays: true },
  { oldest: { status: 'offer-unverified', createdAt: NOW - 167 * HOUR }, stays: true },
  { oldest: { status: 'offer-unverified', createdAt: NOW - 168 * HOUR }, stays: false },
  { oldest: { status: 'offer-unverified', createdAt: NOW, settledAt: NOW }, stays: false },
])('in a full journal $oldest stays: $stays', ({ oldest, stays }) => {
  // With the oldest entry these make 500, so the one recorded below forces exactly one out.
  const others = Array.from({ length: 499 }, (_, count) => ({ status: 'skipped', count }));
  const { store, stored } = journalWith({ version: 1, entries: [oldest, ...others] });
  store.record([{ status: 'refused' }]);
  expect(stored().entries).toEqual([stays ? oldest : others[0], ...others.slice(1), { status: 'refused' }]);
});
