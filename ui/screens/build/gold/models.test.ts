/*
 * Checks the texts and values the gold models produce for settings, form input, journal rows, save
 * results and the village status. Most cases are tables that pair a small change with the text it
 * should lead to, while journalOf and the status test fill in the rest of the data. The expected
 * texts are English dictionary wording, so rewording an entry there means changing it here as
 * well.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { GoldFinishStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { GoldSpendJournalEntry } from '../../../../src/modules/gold/journalEntry.ts';
import { setLanguage } from '../../../i18n/translate.ts';
import { getBuildGoldVillageStatusDescriptor } from '../../../parts/build/goldStatus.ts';
import { getBuildGoldJournalDescriptor } from './journalModel.ts';
import {
  describeBuildGoldSaveResult,
  getBuildGoldSettingsDescriptor,
  parseBuildGoldSettingsForm,
} from './settingsModel.ts';

const DEFAULTS = { enabled: false, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
const RANGE = { min: 0, max: 100 };
const LIMITS = { dailyCapGold: RANGE, reserveGold: RANGE, secondEntryWaitMinutes: RANGE };

test('broken settings can be replaced; an answer without any leaves nothing to edit', () => {
  // The defaults fill the form, but the cap in the spent text comes from stored settings alone, so
  // it reads N.A. although the defaults hold 50.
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
  // A null answer means nothing has been loaded, which is no error; the case above has an answer
  // without settings and does report one.
  expect(getBuildGoldSettingsDescriptor(null)).toMatchObject({ errorText: null, availabilityNoteText: null });
});

test('only digits within the limits make a number', () => {
  const capOf = (dailyCapGold: string) =>
    parseBuildGoldSettingsForm({ enabled: true, dailyCapGold, reserveGold: '0', secondEntryWaitMinutes: '0' }, LIMITS)
      .values?.dailyCapGold;
  // Leading zeros and outer spaces are accepted, and 100 passes because the upper limit itself is
  // allowed.
  expect(['00012', ' 12 ', '100'].map(capOf)).toEqual([12, 12, 100]);
  // Number alone would read 12.0 as 12 and 1e1 as 10, so it is the digit pattern that turns them
  // down. 101 passes the pattern and fails on the range. One bad field makes values null, hence
  // undefined.
  expect(['12.0', '-3', '', '1e1', '101'].map(capOf)).toEqual(Array(5).fill(undefined));
});

/**
 * Builds the descriptor for a journal of one entry in village 7, with the changes laid over a
 * finished build entry of the journal's today. The two nulls in the counters are deliberate cases:
 * an unknown build sum reads N.A., and a missing npc cap reads "no limit".
 */
function journalOf(changes: Partial<GoldSpendJournalEntry>) {
  const entry: GoldSpendJournalEntry = {
    id: '1',
    at: new Date(2030, 4, 14, 9, 30).toISOString(),
    dayKey: '2030-05-14',
    serverKey: 'ts1',
    villageId: '7',
    villageName: null,
    module: 'build',
    what: null,
    gold: 2,
    outcome: 'finished',
    reason: 'queue-finished',
    ...changes,
  };
  const village = { villageName: null, todayGoldByModule: { build: 2, npc: 0 }, recent: [entry] };
  const counters = { build: { spentToday: null, dailyCap: 50 }, npc: { spentToday: 0, dailyCap: null } };
  const goldJournal = { state: 'loaded', todayKey: '2030-05-14', villages: { 7: village }, counters } as const;
  return getBuildGoldJournalDescriptor({ goldJournal }, '7');
}

test.each<[Partial<GoldSpendJournalEntry>, string]>([
  [{}, '09:30 · BUILD · N.A. · 2 gold · finished'],
  [{ dayKey: '2030-05-13' }, '05-13 09:30 · BUILD · N.A. · 2 gold · finished'],
  [{ reason: 'ledger-write-failed' }, 'finished (the gold ledger could not be written)'],
  [{ outcome: 'not-spent', reason: 'finish-now-button-missing' }, 'not spent: no finish-now button'],
  [{ outcome: 'not-spent', reason: 'no-marked-entry' }, 'not spent: Gold: no marked task in the construction queue'],
])('the journal tells %j', (changes, text) => {
  const journal = journalOf(changes);
  // Only the end of the row is compared, so a case about the reason can leave out time, module and
  // gold.
  expect(journal.rows[0]?.text.slice(-text.length)).toBe(text);
  expect(journal.accountCountersText).toBe('Account today: BUILD N.A. / 50 · NPC 0 / no limit');
});

test('the journal names buildings in the language of the page, and as the game does where it has no name for them', () => {
  setLanguage('de');
  // The language is shared by all tests in this file and the others expect English, so it is set
  // back even when an assertion fails.
  onTestFinished(() => void setLanguage('en'));
  const orders = ['Clay Pit', 'Waterworks'].map((buildingName) => ({ buildingName, targetLevel: 8 }));
  const [row] = journalOf({ what: { kind: 'build-orders', orders } }).rows;
  expect(row?.text).toContain(' · Lehmgrube Stufe 8, Waterworks Stufe 8 · ');
});

// Each text is a part of the full message. The code ending in -x shows that a storage refusal is
// recognised with a suffix, and the last case that a message is preferred to the code.
test.each<[Parameters<typeof describeBuildGoldSaveResult>[0], string]>([
  [{ success: true, error: null, errors: [], settings: DEFAULTS }, 'Gold settings saved.'],
  [{ success: false, error: 'inspection-mode-active' }, 'Inspection mode is read-only. Disable'],
  [{ success: false, error: 'storage-persistence-blocked-x' }, 'Saving is off until the storage'],
  [
    { success: false, error: 'build-gold-settings-invalid', errors: [{ field: 'reserveGold', code: 'invalid' }] },
    'Not saved, invalid values: Untouchable reserve',
  ],
  [{ success: false, error: 'build-gold-settings-write-failed' }, 'Not saved: the settings file could not be written.'],
  [{ success: false, error: 'unknown-error', message: 'gone' }, 'Not saved: gone'],
])('a save that answers %j is told', (answer, text) => {
  expect(describeBuildGoldSaveResult(answer)).toContain(text);
});

/**
 * Months count from zero, so 4 is May. Both times are built from local parts and lie one day
 * apart, which lets one press fall on the current day and the other on the day before.
 */
const AT = new Date(2030, 4, 14, 14, 5).toISOString();
const DAY_BEFORE = new Date(2030, 4, 13, 14, 5).toISOString();
const pressed = (outcome: string, at = AT) => ({ press: { outcome, reason: 'daily-cap', at, price: 2 } });

test.each<[Partial<GoldFinishStatus> | null, string]>([
  [null, 'Gold: N.A.'],
  [pressed('done'), 'Gold: queue finished for 2 gold at 14:05'],
  [pressed('done', DAY_BEFORE), 'Gold: queue finished for 2 gold at 13.05 14:05'],
  [pressed('unknown'), 'Gold: press result N.A.; it is counted as spent and nothing more is pressed until'],
  [pressed('refused'), 'Gold: press refused (daily-cap), nothing spent'],
  [{ decision: 'finish', price: 2 }, 'Gold: finishing the construction queue (2 gold)'],
  [{ decision: 'wait', details: { waitUntil: AT } }, 'Gold: waiting for a second order until 14:05'],
  [{ reason: 'daily-cap' }, 'Gold: daily BUILD cap reached'],
  [{ reason: 'queue-over-limit' }, 'Gold: not now (queue-over-limit)'],
])('the village stands at %j; a press goes before the decision', (changes, text) => {
  // The clock stands at AT, so a press at AT shows only 14:05, while the one a day earlier also
  // shows its date, 13.05.
  vi.useFakeTimers({ now: new Date(AT) });
  onTestFinished(() => void vi.useRealTimers());
  const nothing = { decision: 'skip', reason: null, price: null, details: null, decidedAt: AT, press: null } as const;
  // Null changes spread nothing, so the map stays empty and village 7 has no status at all; the
  // other cases are laid over a neutral skip without a press.
  const goldFinishByVillageId = { ...(changes && { 7: { ...nothing, ...changes } }) };
  expect(getBuildGoldVillageStatusDescriptor({ goldFinishByVillageId }, '7').text).toContain(text);
});
