/*
 * Checks the choice of discovery work, the discovery session and the fresh read without a browser.
 * Tile sources are scripted lists of events and the store works on test files, so a case fixes
 * what is known, what the source tells and what must be returned or stored. The area around the
 * home is so small that a single tile can decide what is left to do.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { FROM_MAP_DATA, seenAt, tileAt } from '../map/map.fixture.ts';
import { spentEvent, stopEvent, type TileSource, type TileSourceEvent, tileEvent } from '../map/tileSource.ts';
import { at, NOON, openTestStore } from '../state/hero.fixture.ts';
import type { HeroStore } from '../state/heroStore.ts';
import { type DiscoveryScope, prepareDiscovery } from './discoveryPlan.ts';
import { type DiscoverySessionOptions, runOasisDiscoverySession } from './discoverySession.ts';
import { readFreshOasis } from './freshRead.ts';
import type { MapKnowledge } from './mapJournal.ts';
import { HOME, knowing, OASIS_SETTINGS } from './oases.fixture.ts';

/**
 * With a radius of 1, the tiles of THREE_READ and LAST together are the whole area around HOME.
 */
const oasisSettings = { ...OASIS_SETTINGS, radiusFields: 1 };
const SCOPE: DiscoveryScope = {
  oasisSettings,
  villages: [HOME],
  villageIndex: null,
  homeVillageId: null,
  animalsStaleHours: [2, 3],
};
/**
 * Its own area lies around x 9, so nothing that was read around HOME counts for it.
 */
const SECOND = { ...HOME, id: '2', x: 9, isCapital: false };
const THREE_READ = [seenAt(0, 1), seenAt(-1, 0), seenAt(0, -1)];
const LAST = tileAt(1, 0);
/**
 * Everything but LAST is read in full, so the changes to that one tile alone decide what the plan
 * finds.
 */
const lastSeen = (changes: Parameters<typeof seenAt>[2], spent = {}) =>
  knowing([...THREE_READ, seenAt(1, 0, changes)], spent);

const MOVE = spentEvent('move');
const CLICK = spentEvent('click');
/**
 * A tile event with a target stands for a pressed tile; one with a null target came with the map's
 * data.
 */
const PRESSED = tileEvent(LAST, seenAt(1, 0));
const DONE = stopEvent('OASIS_TILES_DONE');

/** An error among the events is thrown at its turn. */
const sourceOf = (events: readonly (TileSourceEvent | Error)[]): TileSource => ({
  // A list without a stop event simply runs out, which is how a source that breaks its contract is
  // played. Events after the one that ends the pass are not reached.
  async *describeTiles() {
    for (const event of events) {
      if (event instanceof Error) throw event;
      yield event;
    }
  },
});

const refusingSpends = (store: HeroStore): HeroStore => ({
  ...store,
  // A state without moves still goes through, so the session's opening write succeeds and the
  // first spend is what fails.
  writeDiscovery: (state) =>
    state.moves.count > 0 ? { ok: false, error: 'hero-state-write-failed' } : store.writeDiscovery(state),
});

beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

// The day allows 100 moves and 500 clicks here. After 97 moves 3 are left, which cuts the
// session's budget to 3. A hover refresh also leaves 4 moves for fresh reads: after 95 moves it
// gets 5 - 4 = 1, after 96 it gets 4 - 4 = 0 and the day counts as spent. A missing animal count
// calls for a dialog only if the map's data gave the observation; a dialog that gave none is not
// opened again.
test.each<{ why: string; known: MapKnowledge; scope?: Partial<DiscoveryScope>; work: object }>([
  {
    why: 'the day cuts the session',
    known: knowing([], { moves: 97 }),
    work: { phase: 'tile-dialogs', budget: { moves: 3, clicks: 20 } },
  },
  { why: 'no click is left', known: knowing([], { clicks: 500 }), work: { code: 'OASIS_BUDGET_DAY' } },
  {
    why: 'the data gave no count',
    known: lastSeen({ ...FROM_MAP_DATA, animals: null }),
    work: { plan: { dialogs: [LAST] } },
  },
  { why: 'nor did the dialog', known: lastSeen({ animals: null }), work: { code: 'OASIS_DISCOVERY_COMPLETE' } },
  {
    why: 'a stale count',
    known: lastSeen({ observedAt: at(-180) }, { moves: 95 }),
    work: { phase: 'hover-refresh', budget: { moves: 1, clicks: 0 } },
  },
  {
    why: 'the last moves are the raids’',
    known: lastSeen({ observedAt: at(-180) }, { moves: 96 }),
    work: { code: 'OASIS_BUDGET_DAY' },
  },
  {
    why: 'the farm’s oasis may go stale',
    known: lastSeen({ observedAt: at(-180), farmListed: true }),
    work: { work: false },
  },
  {
    why: 'the home goes first',
    known: knowing(),
    scope: { villages: [HOME, SECOND], homeVillageId: '2' },
    work: { scanVillage: { id: '2' } },
  },
  {
    why: 'the next village follows a complete one',
    known: lastSeen({}),
    scope: { villages: [HOME, SECOND], oasisSettings: { ...oasisSettings, scope: 'all-villages' } },
    work: { scanVillage: { id: '2' } },
  },
  {
    why: 'no other stands in for a home without a place',
    known: knowing(),
    scope: { villages: [HOME, { ...SECOND, x: null }], homeVillageId: '2' },
    work: { code: 'OASIS_SCAN_VILLAGE_UNRESOLVED' },
  },
])('what is to be done: $why', ({ known, scope, work }) => {
  // Only the fields named in a case are compared, so a case states just the part of the plan that
  // it is about.
  expect(prepareDiscovery({ ...SCOPE, ...scope, ...known, nowMs: NOON })).toMatchObject(work);
});

describe('a session', () => {
  // One source serves both phases, so a case need not know which phase the plan picks. The changes
  // come last and override anything above them.
  const run = (store: HeroStore, source: TileSource, changes: Partial<DiscoverySessionOptions> = {}) =>
    runOasisDiscoverySession({
      ...SCOPE,
      store,
      tileSources: { tileDialogs: source, hoverRefresh: source },
      scanVillageId: null,
      shouldStop: () => null,
      now: () => NOON,
      ...changes,
    });
  // Three of the four tiles are read, which leaves LAST open and sends the session into the dialog
  // phase.
  const openFiles = (clicks = 0) => {
    const files = openTestStore();
    const { oasesState, discovery } = knowing(THREE_READ, { clicks });
    files.put('oases.json', oasesState);
    files.put('discovery.json', discovery);
    return files;
  };

  // Each case spends one move first. A pressed LAST completes the village, but an unknown kind
  // from the map's data leaves it open, so the source's own stop code stands. With 499 clicks
  // stored, one more makes 500 and turns the session's budget stop into the day's. The tile at
  // (5|5) was never asked for, so it breaks the pass off.
  test.each([
    { events: [MOVE, CLICK, PRESSED, DONE], code: 'OASIS_DISCOVERY_COMPLETE' },
    {
      events: [MOVE, tileEvent(null, seenAt(1, 0, { ...FROM_MAP_DATA, kind: 'unknown' })), DONE],
      code: 'OASIS_TILES_DONE',
    },
    { events: [MOVE, CLICK, stopEvent('OASIS_BUDGET_SESSION')], code: 'OASIS_BUDGET_SESSION' },
    { events: [MOVE, CLICK, stopEvent('OASIS_BUDGET_SESSION')], clicks: 499, code: 'OASIS_BUDGET_DAY' },
    { events: [MOVE, tileEvent(tileAt(5, 5), seenAt(5, 5)), DONE], code: 'OASIS_GEOMETRY_MISMATCH' },
    { events: [MOVE], code: 'OASIS_SOURCE_INVALID' },
    { events: [MOVE, new Error('the page is gone')], code: 'OASIS_SOURCE_FAILED' },
  ])('ends with $code, and keeps what it spent', async ({ events, clicks, code }) => {
    // The using declaration disposes of the test files when the test ends, also when an
    // expectation fails.
    using files = openFiles(clicks);
    expect(await run(files.store, sourceOf(events))).toMatchObject({ code, moves: 1 });
    // The stored state must agree with the answer: the move is counted and the same code stands as
    // the last stop, whether the pass ended well or not.
    expect(files.store.readDiscovery()).toMatchObject({ state: { moves: { count: 1 }, lastStop: { code } } });
  });

  // The village index places a village on LAST, the only open tile. The scan is thereby complete
  // with no phase to run, so the absent tile sources do no harm.
  test('records a known village without the page', async () => {
    using files = openFiles();
    const result = await run(files.store, sourceOf([]), { tileSources: null, villageIndex: [[7, 1, 0]] });
    expect(result).toMatchObject({ code: 'OASIS_DISCOVERY_COMPLETE', phase: null, moves: 0 });
    expect(files.store.readDiscovery()).toMatchObject({
      state: { tiles: { [LAST.mapId]: { source: 'village-index' } }, scans: { 1: { completedAt: at(0) } } },
    });
  });

  // The move is counted before its write is tried, so it shows in the result although the store
  // refused it. The click after it is never asked for, hence zero clicks.
  test('goes no further than a spend that cannot be stored', async () => {
    using files = openFiles();
    const result = await run(refusingSpends(files.store), sourceOf([MOVE, CLICK, PRESSED, DONE]));
    expect(result).toMatchObject({ code: 'OASIS_STATE_WRITE_FAILED', moves: 1, clicks: 0 });
  });

  // A blank file is not taken for an empty state. The session ends before its first write, so the
  // file must still be blank afterwards.
  test.each(['oases.json', 'discovery.json'])('does not begin on a blank %s', async (fileName) => {
    using files = openFiles();
    files.put(fileName, '');
    expect(await run(files.store, sourceOf([MOVE, DONE]))).toMatchObject({ code: 'OASIS_STATE_UNREADABLE', moves: 0 });
    expect(files.textOf(fileName)).toBe('');
  });
});

// In this table a move count above zero does two things: it is the day's spending so far, and it
// selects the store that refuses writes. A reading that was already made stays good when its
// dialog then fails to close, but not when it cannot be stored. For a held dialog of the wrong
// tile, the answer must still say that a dialog is open.
test.each([
  {
    why: 'no move is left today',
    moves: 100,
    events: [MOVE, PRESSED],
    result: { fresh: { code: 'OASIS_FRESHNESS_BUDGET' } },
  },
  { why: 'it yields', events: [MOVE, stopEvent('OASIS_YIELDED')], result: { yielded: 'OASIS_YIELDED' } },
  {
    why: 'the dialog stays after it was read',
    events: [PRESSED, stopEvent('OASIS_DIALOG_NOT_CLOSED')],
    result: { fresh: { ok: true } },
  },
  {
    why: 'another tile is held',
    events: [{ ...tileEvent(LAST, seenAt(2, 0)), dialogHeld: true as const }, DONE],
    result: { fresh: { ok: false }, halted: 'OASIS_GEOMETRY_MISMATCH', dialogHeld: true },
  },
  {
    why: 'what was read cannot be stored',
    moves: 1,
    events: [PRESSED, DONE],
    result: { fresh: { ok: false }, stopCode: 'OASIS_STATE_WRITE_FAILED' },
  },
])('a fresh read: $why', async ({ moves = 0, events, result }) => {
  using files = openTestStore();
  const answer = await readFreshOasis({
    tileSource: sourceOf(events),
    home: HOME,
    target: LAST,
    oasisSettings,
    state: knowing([], { moves }),
    store: moves > 0 ? refusingSpends(files.store) : files.store,
    shouldStop: () => null,
    now: () => NOON,
  });
  // A partial match again: a case lists only the fields that set its outcome apart.
  expect(answer).toMatchObject(result);
});
