/*
 * Drives a feed through its public methods and checks what it records, keeps and announces. Each
 * test gets a fresh feed whose clock reads a shared variable, so moving that variable ages events
 * without waiting. Events, alerts and stored journals are covered in turn, with listeners showing
 * which calls count as news.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ActivityInput } from './activityEntry.ts';
import { type ActivityFeed, type ActivitySnapshot, createActivityFeed } from './activityFeed.ts';

const DAY = 24 * 60 * 60_000;

let now: number;
let feed: ActivityFeed;

beforeEach(() => {
  now = Date.parse('2026-03-01T12:00:00.000Z');
  feed = createActivityFeed(() => now);
});

const sent = (count: number): ActivityInput => ({ module: 'farm', kind: 'listsSent', params: { count } });
const counts = (events: ActivitySnapshot['events']) => events.map(({ params }) => params.count);

describe('events', () => {
  test('are recorded clean and told to listeners, whatever these do', () => {
    const heard = vi.fn();
    // This listener is added before the other, so its error would keep the second from hearing if
    // it were not contained.
    feed.onActivityChange(() => {
      throw new Error('listener');
    });
    const end = feed.onActivityChange(heard);

    // The blank, NaN and null values are dropped, the number 4711 becomes text, the long text is
    // cut to 120 characters, the detail left empty vanishes and the last one keeps six of its
    // seven fields.
    const recorded = feed.recordActivity({
      module: 'attackDetection',
      kind: 'newAttack',
      villageId: 4711,
      villageName: '  Rome ',
      params: { count: 2, arrival: 'x'.repeat(200), blank: ' ', never: Number.NaN, none: null, sure: false },
      details: [{ from: 'Troy' }, { none: null }, { a: 1, b: 2, c: 3, d: 4, e: 5, f: 6, g: 7 }],
    });

    expect(recorded).toBe(true);
    const event = feed.getActivitySnapshot().latestEvent;
    // No severity was given, so error comes from the default for attackDetection.newAttack.
    expect(event).toEqual({
      id: expect.stringMatching(/^[a-z0-9-]{1,48}$/),
      module: 'attackDetection',
      kind: 'newAttack',
      severity: 'error',
      villageId: '4711',
      villageName: 'Rome',
      params: { count: 2, arrival: 'x'.repeat(120), sure: false },
      details: [{ from: 'Troy' }, { a: 1, b: 2, c: 3, d: 4, e: 5, f: 6 }],
      at: '2026-03-01T12:00:00.000Z',
    });
    expect(heard).toHaveBeenCalledExactlyOnceWith(feed.getActivitySnapshot(), { type: 'event' });

    end();
    feed.recordActivity(sent(1));
    expect(heard).toHaveBeenCalledOnce();
  });

  test.each([
    { why: 'an unknown module', raw: { module: 'weather', kind: 'rain' } },
    { why: 'a kind that is no name', raw: { module: 'farm', kind: 'Lists sent' } },
    { why: 'parameters that are a list', raw: { module: 'farm', kind: 'listsSent', params: [1] } },
    { why: 'a parameter that is no name', raw: { module: 'farm', kind: 'listsSent', params: { 'a-b': 1 } } },
    {
      why: 'nine parameters',
      raw: { module: 'farm', kind: 'listsSent', params: Object.fromEntries([...'abcdefghi'].map((name) => [name, 1])) },
    },
  ])('are refused for $why', ({ raw }) => {
    // The cast lets through shapes the compiler would reject; refusal comes as false, not as an
    // exception.
    expect(feed.recordActivity(raw as ActivityInput)).toBe(false);
    expect(feed.getActivitySnapshot().latestEvent).toBeNull();
  });

  test('show newest first, 50 in the snapshot, 5000 of the last seven days in the journal', () => {
    for (let count = 1; count <= 5_010; count += 1) feed.recordActivity(sent(count));
    expect(counts(feed.getActivitySnapshot().events)).toEqual(Array.from({ length: 50 }, (_, index) => 5_010 - index));
    const { events } = feed.getActivityJournal();
    expect(events).toHaveLength(5_000);
    // Of 5010 events the first ten are pushed out, so the oldest one left is number 11.
    expect(events.at(-1)?.params.count).toBe(11);
    // The clock stands still here, so all ids share their time part and only the padded base-36
    // counter orders them: 00000z comes before 000010.
    expect(events.every(({ id }, index) => index === 0 || id < String(events[index - 1]?.id))).toBe(true);

    // One millisecond past seven days puts every earlier event outside the kept time.
    now += 7 * DAY + 1;
    feed.recordActivity(sent(1));
    // Read the journal before the snapshot: reading it is what drops outdated events and discards
    // the cached snapshot.
    expect(counts(feed.getActivityJournal().events)).toEqual([1]);
    expect(counts(feed.getActivitySnapshot().events)).toEqual([1]);
  });
});

test('an alert stands until it is cleared and is news only when it changes', () => {
  const heard: string[] = [];
  feed.onActivityChange(({ alerts }, { type }) => heard.push(`${type} ${alerts.map(({ key }) => key)}`));
  const covered = { module: 'session', kind: 'pageCovered', level: 'error' } as const;

  expect(feed.setActivityAlert('session:pageCovered', covered)).toBe(true);
  expect(feed.setActivityAlert('build:12|x', { ...covered, module: 'build', level: 'warning' })).toBe(true);
  // The later time alone makes no change, because alerts are compared without regard to when they
  // were set.
  now += 1_000;
  expect(feed.setActivityAlert('session:pageCovered', covered)).toBe(false);
  // A changed alert is taken out and added again, which moves it to the front of the snapshot.
  expect(feed.setActivityAlert('session:pageCovered', { ...covered, kind: 'pageCoveredStopped' })).toBe(true);
  expect(feed.setActivityAlert('no such key', covered)).toBe(false);
  expect(feed.clearActivityAlert('session:pageCovered')).toBe(true);
  expect(feed.clearActivityAlert('session:pageCovered')).toBe(false);

  // Seven calls lead to four messages, since the repeated alert, the invalid key and the second
  // clearing announce nothing.
  expect(heard).toEqual([
    'alert-set session:pageCovered',
    'alert-set build:12|x,session:pageCovered',
    'alert-set session:pageCovered,build:12|x',
    'alert-cleared build:12|x',
  ]);
});

test('stored events join the journal or take its place, and the generation tells', () => {
  const earlier = createActivityFeed(() => now - DAY);
  earlier.recordActivity(sent(1));
  earlier.recordActivity(sent(2));
  // The journal gives its events newest first, and the two broken entries must be skipped without
  // spoiling the rest.
  const stored = [...earlier.getActivityJournal().events, { id: 'broken' }, null];

  feed.recordActivity(sent(3));
  expect(feed.hydrateActivityJournal(stored)).toBe(true);
  expect(counts(feed.getActivityJournal().events)).toEqual([3, 2, 1]);
  expect(feed.getActivitySnapshot().journalGeneration).toBe(1);

  // Both ids are already held, so nothing is added and the generation stays at 1.
  expect(feed.hydrateActivityJournal(stored)).toBe(false);
  expect(feed.getActivityJournal().journalGeneration).toBe(1);

  // An empty replacement still counts as a change while the journal holds events; the second one
  // finds it empty already.
  expect(feed.hydrateActivityJournal([], { replace: true })).toBe(true);
  expect(feed.hydrateActivityJournal([], { replace: true })).toBe(false);
  expect(feed.getActivityJournal()).toEqual({ events: [], journalGeneration: 2 });
});
