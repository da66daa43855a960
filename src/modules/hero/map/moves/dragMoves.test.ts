/*
 * Runs `dragMapSteps` against a fake map that keeps two places: the true middle and the typed
 * coordinates. The loop in `move` counts spent events while the fake adds up pauses, and both
 * totals are merged with the final result. Each case then checks just the fields it names.
 */
import { expect, test } from 'vitest';
import type { Coordinates } from '../../../../utils/worldMap.ts';
import { TIMING } from '../../state/hero.fixture.ts';
import { viewOf } from '../map.fixture.ts';
import type { DragResult } from '../page/mapDrag.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import { dragMapSteps } from './dragMoves.ts';

type Setting = { to: number; moves?: number; drags?: DragResult[]; haltsAfterMs?: number; submitFails?: boolean };

const OK = { ok: true, reason: null } as const;
const DRAGGED: DragResult = { ...OK, dispatched: true, retryable: false, stop: false };
const COVERED: DragResult = { ok: false, reason: 'point-covered', dispatched: false, retryable: true, stop: false };
const UNRELEASED: DragResult = {
  ok: false,
  reason: 'drag-release-unproven',
  dispatched: true,
  retryable: false,
  stop: true,
};

async function move({ to, moves = 4, drags = [], haltsAfterMs = Number.POSITIVE_INFINITY, submitFails }: Setting) {
  let middle: Coordinates = { x: 0, y: 0 };
  const typed = { ...middle };
  const tally = { spent: 0, pausedMs: 0 };
  // Fails the test if a move touches a part of the adapter it should not need.
  const unused = () => {
    throw new Error('A move has no use for this.');
  };
  const map: MapPageAdapter = {
    openMap: unused,
    armMapPositionResponse: unused,
    clickTile: unused,
    hoverMap: unused,
    hoverTile: unused,
    dialogCount: unused,
    waitForDialog: unused,
    readDialog: unused,
    closeDialog: unused,
    capabilities: { hover: true, mouseDrag: true, networkResponses: true },
    readView: async () => ({ ok: true, view: viewOf(middle), inputs: { x: String(typed.x), y: String(typed.y) } }),
    async pause([ms]) {
      tally.pausedMs += ms;
    },
    async enterCoordinate(axis, value) {
      typed[axis] = value;
      return OK;
    },
    async submitCoordinates() {
      // The map moves even when the submit is told to fail, as the click did go out.
      middle = { ...typed };
      return submitFails ? { ok: false, reason: 'submit-click-failed', clicked: true } : { ...OK, clicked: true };
    },
    async dragMap(way) {
      const result = drags.shift() ?? DRAGGED;
      // The map follows the pointer: dragging 240 px to the left moves the middle 4 fields east.
      // Screen y grows downwards, so its sign is turned.
      if (result.ok)
        middle = { x: middle.x + (way.from.x - way.to.x) / 60, y: middle.y - (way.from.y - way.to.y) / 60 };
      return result;
    },
  };
  const steps = dragMapSteps(
    map,
    { x: to, y: 0 },
    {
      timings: { ...TIMING, recentrePollMs: [1, 1] },
      armResponse: false,
      // Read afresh on each call. The generator resumes only after the loop has counted its last
      // yield, so the figure is up to date.
      movesLeft: () => moves - tally.spent,
      shouldHalt: () => (tally.pausedMs >= haltsAfterMs ? 'OASIS_YIELDED' : null),
      // One half makes `jitter` return 0, which keeps such draws even.
      random: () => 0.5,
    },
  );
  // Stepped by hand because `for await` would drop the generator's return value, which holds the
  // result.
  for (;;) {
    const step = await steps.next();
    if (step.done) return { fallback: null, ...step.value, ...tally };
    tally.spent += 1;
  }
}

// For the tile at 10, two drags of 4 fields end at 8 with one pause between them, hence 8,000 ms.
// With just two moves allowed it is typed before any drag, so one move is spent. Three refusals in
// a row spend nothing themselves; the single move is the typed one.
test.each<Setting & { why: string; end: object }>([
  { why: 'a tile in reach costs nothing', to: 3, moves: 0, end: { ok: true, spent: 0, centre: { x: 0 } } },
  { why: 'one drag lands on it', to: 4, end: { spent: 1, pausedMs: 0, centre: { x: 4 }, fallback: null } },
  { why: 'drags end once it is in reach', to: 10, end: { spent: 2, pausedMs: 8_000, centre: { x: 8 } } },
  { why: 'a far one is typed', to: 19, end: { spent: 1, centre: { x: 19 }, fallback: 'far-jump' } },
  { why: 'so is one that needs too many drags', to: 10, moves: 2, end: { spent: 1, fallback: 'drag-budget' } },
  { why: 'no move is left', to: 4, moves: 0, end: { spent: 0, reason: 'move-budget' } },
  { why: 'covered twice, it plans again', to: 4, drags: [COVERED, COVERED], end: { ok: true, fallback: null } },
  {
    why: 'covered three times, it types',
    to: 4,
    drags: [COVERED, COVERED, COVERED],
    end: { spent: 1, fallback: 'point-covered' },
  },
  {
    why: 'a drag that went wrong stays spent',
    to: 4,
    drags: [UNRELEASED],
    end: { spent: 1, reason: UNRELEASED.reason },
  },
  { why: 'so does a submit', to: 19, submitFails: true, end: { spent: 1, moved: true, reason: 'submit-click-failed' } },
  {
    why: 'a halt cuts the pause short',
    to: 10,
    haltsAfterMs: 700,
    end: { spent: 1, pausedMs: 1_000, reason: 'OASIS_YIELDED' },
  },
])('$why', async ({ end, ...setting }) => {
  expect(await move(setting)).toMatchObject(end);
});
