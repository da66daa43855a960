import { expect, test } from 'vitest';
import { scrollOptionsForDistance } from './farScroll.ts';
import type { Scroller } from './scroll.page.ts';
import { gesturePx, nextScrollStep, SAFE_MARGINS, wheelEvents } from './scrollPlan.ts';

const viewport = { width: 1280, height: 720 };
const at = { x: 640, y: 360 };
const boxAt = (y: number, height = 40, x = 300) => ({ x, y, width: 100, height });
const scroller = (changes: Partial<Scroller>): Scroller => ({
  box: { x: 0, y: 0, ...viewport },
  above: 1_000,
  below: 1_000,
  wheelUp: at,
  wheelDown: at,
  ...changes,
});
const page = scroller({});
const list = scroller({ box: { x: 0, y: 200, width: 400, height: 300 } });
const listBelow = scroller({ box: { x: 0, y: 900, width: 400, height: 300 }, wheelUp: null, wheelDown: null });

test.each([
  { box: boxAt(300), scrollers: [page], step: { kind: 'in-place' }, why: 'inside' },
  { box: boxAt(118.6), scrollers: [page], step: { kind: 'in-place' }, why: 'a pixel off' },
  { box: boxAt(-100, 900), scrollers: [page], step: { kind: 'in-place' }, why: 'taller than the zone, over all of it' },
  { box: boxAt(700), scrollers: [page], step: { direction: 1, least: 140, most: 580 }, why: 'below' },
  { box: boxAt(20), scrollers: [page], step: { direction: -1, least: 100, most: 540 }, why: 'above' },
  { box: boxAt(20), scrollers: [scroller({ above: 0 })], step: { kind: 'in-place' }, why: 'in view at the very top' },
  { box: boxAt(900), scrollers: [scroller({ below: 0 })], step: { reason: 'no-scroll-room' }, why: 'past the end' },
  {
    box: boxAt(300, 40, 1_250),
    scrollers: [page],
    step: { reason: 'no-vertical-distance' },
    why: 'cut off at the side',
  },
  {
    box: boxAt(900),
    scrollers: [scroller({ wheelDown: null })],
    step: { reason: 'no-safe-wheel-point' },
    why: 'no place',
  },
  {
    box: boxAt(550),
    scrollers: [list, page],
    step: { scroller: 0, least: 90 },
    why: 'hidden in a list: the list first',
  },
  { box: boxAt(300), scrollers: [list, page], step: { kind: 'in-place' }, why: 'shown by the list' },
  {
    box: boxAt(2_000),
    scrollers: [listBelow, page],
    step: { scroller: 1, least: 600 },
    why: 'the list itself is out of view',
  },
])('next step: $why', ({ box, scrollers, step }) => {
  expect(nextScrollStep({ box, viewport, scrollers }, SAFE_MARGINS)).toMatchObject(step);
});

test.each([
  { least: 140, most: 580, room: 5_000, maxStepPx: 400, notchPx: 100, allowed: [200, 300, 400], why: 'whole notches' },
  { least: 2_000, most: 2_400, room: 5_000, maxStepPx: 400, notchPx: 100, allowed: [400], why: 'the longest gesture' },
  { least: 2_000, most: 2_400, room: 5_000, maxStepPx: 1_200, notchPx: 100, allowed: [1_200], why: 'far down' },
  { least: 300, most: 700, room: 120, maxStepPx: 400, notchPx: 100, allowed: [200], why: 'to the end of the page' },
  { least: 350, most: 700, room: 900, maxStepPx: 400, notchPx: 400, allowed: [400], why: 'one finger drag' },
])('a gesture: $why', ({ maxStepPx, notchPx, allowed, ...turn }) => {
  for (const draw of [0, 0.5, 0.99]) {
    const distance = gesturePx({ scroller: 0, at, direction: 1, ...turn }, { maxStepPx, notchPx }, () => draw);
    expect(allowed).toContain(distance);
  }
});

test('a gesture too fine for whole notches ends inside the zone', () => {
  const turn = { scroller: 0, at, direction: 1, least: 110, most: 130, room: 900 } as const;
  const distance = gesturePx(turn, { maxStepPx: 400, notchPx: 100 }, () => 0.5);
  expect(distance).toBeGreaterThanOrEqual(110);
  expect(distance).toBeLessThanOrEqual(130);
});

test.each([
  { distance: 300, notchPx: 100, events: [100, 100, 100] },
  { distance: 125, notchPx: 100, events: [100, 25] },
  { distance: 1_200, notchPx: 100, events: [300, 300, 300, 300] },
  { distance: 1_200, notchPx: 400, events: [400, 400, 400] },
])('$distance px are turned as $events', ({ distance, notchPx, events }) => {
  expect(wheelEvents(distance, notchPx)).toEqual(events);
});

test.each([
  { box: null, options: {} },
  { box: boxAt(Number.NaN), options: {} },
  { box: boxAt(3_540), options: {} },
  { box: boxAt(3_541), options: { maxStepPx: 1_200, maxAttempts: 6 } },
  { box: boxAt(-200_000), options: { maxStepPx: 1_200, maxAttempts: 60 } },
])('limits for a target at $box.y: $options', ({ box, options }) => {
  expect(scrollOptionsForDistance(box, null)).toEqual(options);
});
