import { expect, test } from 'vitest';
import type { GoldSpendJournalEntry } from '../../../../src/modules/gold/journalEntry.ts';
import { getBuildGoldJournalDescriptor } from './journalModel.ts';
import { getBuildGoldSettingsDescriptor, parseBuildGoldSettingsForm } from './settingsModel.ts';

const DEFAULTS = { enabled: false, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
const RANGE = { min: 0, max: 100 };
const LIMITS = { dailyCapGold: RANGE, reserveGold: RANGE, secondEntryWaitMinutes: RANGE };

test('broken settings can be replaced; an answer without any leaves nothing to edit', () => {
  const broken = { settings: null, defaults: DEFAULTS, error: 'build-gold-settings-unreadable', spentToday: 2 };
  expect(getBuildGoldSettingsDescriptor(broken)).toMatchObject({
    formValues: DEFAULTS,
    errorText: expect.stringContaining('cannot be read'),
    spentTodayText: 'Spent today: 2 / N.A.',
  });
  expect(getBuildGoldSettingsDescriptor({ error: 'unknown-error' })).toMatchObject({
    formValues: null,
    errorText: 'Gold settings could not be loaded: unknown-error',
  });
  expect(getBuildGoldSettingsDescriptor(null)).toMatchObject({ errorText: null, availabilityNoteText: null });
});

test('only digits within the limits make a number', () => {
  const capOf = (dailyCapGold: string) =>
    parseBuildGoldSettingsForm({ enabled: true, dailyCapGold, reserveGold: '0', secondEntryWaitMinutes: '0' }, LIMITS)
      .values?.dailyCapGold;
  expect(['00012', ' 12 ', '100'].map(capOf)).toEqual([12, 12, 100]);
  expect(['12.0', '-3', '', '1e1', '101'].map(capOf)).toEqual(Array(5).fill(undefined));
});

test.each<[Partial<GoldSpendJournalEntry>, string]>([
  [{}, '09:30 · BUILD · N.A. · 2 gold · finished'],
  [{ dayKey: '2030-05-13' }, '05-13 09:30 · BUILD · N.A. · 2 gold · finished'],
  [{ reason: 'ledger-write-failed' }, 'finished (the gold ledger could not be written)'],
  [{ outcome: 'not-spent', reason: 'finish-now-button-missing' }, 'not spent: no finish-now button'],
  [{ outcome: 'not-spent', reason: 'no-marked-entry' }, 'not spent: Gold: no marked task in the construction queue'],
])('the journal tells %j', (changes, text) => {
  const entry: GoldSpendJournalEntry = {
    ...{ id: '1', at: new Date(2030, 4, 14, 9, 30).toISOString(), dayKey: '2030-05-14', serverKey: 'ts1' },
    ...{ villageId: '7', villageName: null, module: 'build', what: null, gold: 2 },
    ...{ outcome: 'finished', reason: 'queue-finished', ...changes },
  };
  const village = { villageName: null, todayGoldByModule: { build: 2, npc: 0 }, recent: [entry] };
  const counters = { build: { spentToday: null, dailyCap: 50 }, npc: { spentToday: 0, dailyCap: null } };
  const goldJournal = { state: 'loaded', todayKey: '2030-05-14', villages: { 7: village }, counters } as const;
  const journal = getBuildGoldJournalDescriptor({ goldJournal }, '7');
  expect(journal.rows[0]?.text.slice(-text.length)).toBe(text);
  expect(journal.accountCountersText).toBe('Account today: BUILD N.A. / 50 · NPC 0 / no limit');
});
