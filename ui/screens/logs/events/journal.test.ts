/*
 * Tests how the journal reads, merges, loads, filters and words its events. The event helper fills
 * in a complete event, so that a case names just the fields it is about. Requests and storage are
 * replaced by small objects in memory, some of which fail on purpose. The expected texts are
 * English, so the language is set back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setLanguage } from '../../../i18n/translate.ts';
import { describeEventDetails, formatEventClock, listVillageOptions, nameDays } from './eventTexts.ts';
import { createJournal } from './journal.ts';
import { type JournalEvent, mergeJournalEvents, normalizeJournalEvent } from './journalEvent.ts';
import { createFilterChoice, FILTER_STORAGE_KEY, matchesFilters } from './journalFilters.ts';

const AT = '2026-12-26T12:00:00.000Z';

afterEach(() => void setLanguage('en'));

/**
 * The given fields are spread last and win. Events without an at of their own share one time,
 * which the merge test uses for its ties.
 */
function event(id: string, fields: Partial<JournalEvent> = {}): JournalEvent {
  const entry = { module: 'farm', kind: 'listsSent', severity: 'success' } as const;
  return { id, ...entry, villageId: null, villageName: null, params: {}, details: [], at: AT, ...fields };
}

// Each case but the first spoils a single field of a complete event, so the null can be laid to
// that field.
test.each([
  { raw: null, why: 'nothing' },
  { raw: { ...event('1'), id: ' ' }, why: 'no id' },
  { raw: { ...event('1'), kind: '' }, why: 'no kind' },
  { raw: { ...event('1'), module: 'weather' }, why: 'a module that the journal has not' },
  { raw: { ...event('1'), at: 'yesterday' }, why: 'no time' },
])('is no event: $why', ({ raw }) => {
  expect(normalizeJournalEvent(raw)).toBeNull();
});

test('an event keeps what can be shown', () => {
  // Of the 43 details 41 can be shown: the bare text and the entry whose one value is undefined
  // drop out. The 28 expected below therefore show that the number is limited too, and the nested
  // deep is cut out of its entry.
  const raw = {
    ...event('1'),
    severity: 'loud',
    villageId: ' ',
    details: [{ target: '(1|2)', deep: {} }, 'text', { lost: undefined }, ...Array(40).fill({ sent: true })],
  };
  const read = normalizeJournalEvent(raw);
  // An unknown severity falls back to info and a blank village id to null, where a bad id or kind
  // would cost the whole event.
  expect(read).toMatchObject({ severity: 'info', villageId: null });
  expect(read?.details.slice(0, 2)).toEqual([{ target: '(1|2)' }, { sent: true }]);
  expect(read?.details).toHaveLength(28);
});

test('merges newest first, each event once, and says what is new', () => {
  const held = [event('b', { kind: 'first' })];
  const later = event('a', { at: '2026-12-26T12:00:01.000Z' });
  // With a limit of 3, a leads by its later time. The other three share a time, and a0 is the one
  // that falls out. The second b is dropped in favour of the held one, and a, given twice, is
  // taken once.
  const merged = mergeJournalEvents(held, [event('b', { kind: 'second' }), event('c'), later, later, event('a0')], 3);
  expect(merged.events.map(({ id }) => id)).toEqual(['a', 'c', 'b']);
  expect(merged.events[2]?.kind).toBe('first');
  // Neither b, which was held already, nor a0, which found no room, is told as new.
  expect(merged.added.map(({ id }) => id)).toEqual(['c', 'a']);
});

test('reads the whole journal again when its generation changes, but not before it was read once', async () => {
  const answers = [
    { events: [event('old')], journalGeneration: 4 },
    { events: [event('world')], journalGeneration: 5 },
  ];
  // The two answers are given in turn; a request after them is rejected.
  const getActivityJournal = vi.fn(async () => answers.shift() ?? Promise.reject(new Error('gone')));
  const onLoaded = vi.fn();
  const journal = createJournal({ getActivityJournal, onLoaded });
  const ids = () => journal.events().map(({ id }) => id);

  // The event is taken in, but the generation 3 starts no request as long as nothing was loaded.
  expect(journal.applySnapshot({ events: [event('x')], journalGeneration: 3 })).toHaveLength(1);
  expect(getActivityJournal).not.toHaveBeenCalled();
  // Two loads at the same time share one request. Its answer replaces what was there, so x is gone
  // afterwards.
  await Promise.all([journal.load(), journal.load()]);
  expect(getActivityJournal).toHaveBeenCalledTimes(1);
  expect(ids()).toEqual(['old']);

  // Generation 4 is the one just read and changes nothing; 5 makes the journal read again.
  // applySnapshot returns the added events and no promise for that, hence the waiting for
  // onLoaded.
  journal.applySnapshot({ events: [], journalGeneration: 4 });
  journal.applySnapshot({ events: [], journalGeneration: 5 });
  await vi.waitFor(() => expect(onLoaded).toHaveBeenCalledTimes(2));
  expect(ids()).toEqual(['world']);

  // No answer is left, so a request made now would fail; the events must outlast it.
  await journal.load();
  expect(ids()).toEqual(['world']);
});

test('a journal that cannot be read counts as read and fills from what comes in', async () => {
  const journal = createJournal({ getActivityJournal: () => Promise.reject(new Error('gone')), onLoaded: () => {} });
  await journal.load();
  // Otherwise the screen would go on saying that it loads, though nothing more is on its way.
  expect(journal.isLoaded()).toBe(true);
  journal.applySnapshot({ events: [event('x')], journalGeneration: 1 });
  expect(journal.events()).toHaveLength(1);
});

// The event lies in village 7 unless a case says otherwise. The null of the last case is kept, as
// a default replaces just undefined: an event of the whole account passes the filter for village
// 8.
test.each([
  { filters: { module: '', villageId: '' }, matches: true },
  { filters: { module: 'farm', villageId: '7' }, matches: true },
  { filters: { module: 'build', villageId: '' }, matches: false },
  { filters: { module: '', villageId: '8' }, matches: false },
  { filters: { module: '', villageId: '8' }, villageId: null, matches: true },
] as const)('filters $filters, village $villageId: $matches', ({ filters, matches, villageId = '7' }) => {
  expect(matchesFilters(event('1', { villageId }), filters)).toBe(matches);
});

test('a look at one module is never saved and ends with the next opening', () => {
  // The surplus field more must not come through into the filters.
  const stored = new Map([[FILTER_STORAGE_KEY, '{"module":"build","villageId":"","more":1}']]);
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  const filters = createFilterChoice(storage);
  expect(filters.current()).toEqual({ module: 'build', villageId: '' });

  expect(filters.lookAt('weather')).toBe(false);
  expect(filters.lookAt('farm')).toBe(true);
  // The look was asked for before this opening and has to survive it; the next opening ends it.
  filters.enter({ isOpening: true });
  expect(filters.current()).toEqual({ module: 'farm', villageId: '' });
  filters.change({ villageId: '12' });
  expect(filters.current()).toEqual({ module: 'farm', villageId: '12' });
  // The village chosen during the look is saved, but beside it stands build, the module chosen
  // before, and not farm.
  expect(JSON.parse(stored.get(FILTER_STORAGE_KEY) ?? '')).toEqual({ module: 'build', villageId: '12' });

  filters.enter({ isOpening: true });
  expect(filters.current()).toEqual({ module: 'build', villageId: '12' });
  // An unknown module is read as no module filter, and the village stays.
  filters.change({ module: 'weather' });
  expect(filters.current()).toEqual({ module: '', villageId: '12' });
});

// No storage at all, one that holds broken JSON, and one that throws on reading and writing: the
// filters start empty and a choice still holds in memory.
test.each([
  null,
  { getItem: () => '{broken', setItem: () => {} },
  {
    getItem: () => {
      throw new Error('refused');
    },
    setItem: () => {
      throw new Error('refused');
    },
  },
])('filters hold without a storage to rely on', (storage) => {
  const filters = createFilterChoice(storage);
  expect(filters.current()).toEqual({ module: '', villageId: '' });
  filters.change({ module: 'hero' });
  expect(filters.current().module).toBe('hero');
});

test('offers the villages of the account, of the journal, and the chosen one', () => {
  const villages = [
    { id: '1', name: ' Holt ' },
    { id: '2', name: '' },
  ];
  const events = [
    event('a', { villageId: '3', villageName: 'Ashby' }),
    event('b', { villageId: '1', villageName: 'X' }),
  ];
  // Sorted by name, so the two villages that show their ids come first. Village 1 keeps the
  // account's name, trimmed, although an event calls it X.
  expect(listVillageOptions(villages, events, '9')).toEqual([
    { id: '2', name: '2' },
    { id: '9', name: '9' },
    { id: '3', name: 'Ashby' },
    { id: '1', name: 'Holt' },
  ]);
});

test('tells everything of an event', () => {
  const told = event('a', {
    at: '2026-12-26T19:05:07.000Z',
    villageId: '1',
    params: { count: 3, sure: false },
    details: [{ list: 'Oases', sent: 14 }, { list: 'Night' }],
  });
  expect(
    describeEventDetails(told, [{ id: '1', name: 'Holt' }]).map(({ label, value }) => `${label} = ${value}`),
  ).toEqual([
    'Module = FARM (farm)',
    'Kind = listsSent',
    'Severity = Success',
    'Village = Holt',
    'Village ID = 1',
    'Time = 2026-12-26T19:05:07.000Z',
    'count = 3',
    'sure = false',
    '#1 = list: Oases · sent: 14',
    '#2 = list: Night',
  ]);
  // Without a village id the event is told as one of the account.
  expect(describeEventDetails(event('a'), [])).toContainEqual({ key: 'village', label: 'Village', value: 'Account' });
});

test('times are those of the device', () => {
  // Built from the device's own time, so the expected hours hold in any time zone. Month 11 is
  // December, as months count from 0.
  const local = (hour: number, day = 26) => new Date(2026, 11, day, hour, 5, 9).toISOString();
  expect(formatEventClock(local(2))).toBe('02:05:09');
  expect(formatEventClock('soon')).toBe('--:--:--');
  // 23:05 and 00:05 of the same day share one heading, and the day before gets its own.
  expect(nameDays([{ at: local(23) }, { at: local(0) }, { at: local(23, 25) }])).toEqual([
    'Sat 26 Dec',
    null,
    'Fri 25 Dec',
  ]);
});
