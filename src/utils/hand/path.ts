import type { Point } from '../gamePage.ts';
import { clamp } from '../numbers.ts';
import { HAND_LIMITS } from './limits.ts';

export type PathStep = Point & { atMs: number };
export type PathPlan = { durationMs: number; steps: number; overshootPx?: number; random: () => number };

const SHORTEST_MOVE_MS = 60;
const OVERSHOOT_FROM_PX = 200;
/** With an overshoot the pointer is there after this share of the time and comes back in the rest. */
const ARRIVAL = 0.85;

/** Longer ways take longer, but not in proportion: far ways are travelled faster. */
export function moveDurationMs(distance: number, random: () => number): number {
  const typicalMs = 90 + 85 * Math.log2(distance / 30 + 1);
  return clamp(typicalMs * between(0.85, 1.15, random), SHORTEST_MOVE_MS, HAND_LIMITS.moveDurationMaxMs);
}

/** Now and then a far movement runs a few pixels past its end. */
export function drawOvershootPx(distance: number, random: () => number): number {
  return distance >= OVERSHOOT_FROM_PX && random() < 0.35 ? between(3, 9, random) : 0;
}

/** A slightly bent way that starts and ends slowly; the last step is exactly the end. */
export function planPath(from: Point, to: Point, { durationMs, steps, overshootPx = 0, random }: PathPlan): PathStep[] {
  const way = { x: to.x - from.x, y: to.y - from.y };
  const distance = Math.hypot(way.x, way.y);
  const ahead = distance > 0 ? { x: way.x / distance, y: way.y / distance } : { x: 0, y: 0 };
  const side = random() < 0.5 ? -1 : 1;
  const bends = [between(0.03, 0.16, random), between(0.02, 0.12, random)].map((share) => side * share * distance);
  const arrival = overshootPx > 0 ? ARRIVAL : 1;

  let atMs = 0;
  return Array.from({ length: steps }, (_, index) => {
    atMs += (durationMs / steps) * between(2 - HAND_LIMITS.moveStepJitterMax, HAND_LIMITS.moveStepJitterMax, random);
    if (index === steps - 1) return { x: to.x, y: to.y, atMs };

    const time = (index + 1) / steps;
    const done = eased(Math.min(1, time / arrival));
    const along = distance * done + overshootPx * beyond(time);
    const aside = bow(done, bends[0] ?? 0, bends[1] ?? 0);
    return {
      x: Math.max(0, Math.round(from.x + ahead.x * along - ahead.y * aside)),
      y: Math.max(0, Math.round(from.y + ahead.y * along + ahead.x * aside)),
      atMs,
    };
  });
}

/** The course of a hand that speeds up and slows down without a jerk. */
function eased(time: number): number {
  return time ** 3 * (10 - 15 * time + 6 * time ** 2);
}

/** How much of the overshoot shows: all of it on arrival, nothing at the end. */
function beyond(time: number): number {
  const start = 2 * ARRIVAL - 1;
  return time > start ? Math.sin((Math.PI * (time - start)) / (1 - start)) : 0;
}

/** Distance from the straight line, drawn by two pulls at a third and two thirds of the way. */
function bow(done: number, first: number, second: number): number {
  const left = 1 - done;
  return 3 * left * done * (left * first + done * second);
}

function between(min: number, max: number, random: () => number): number {
  return min + (max - min) * random();
}
