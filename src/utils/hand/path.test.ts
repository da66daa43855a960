import { expect, test } from 'vitest';
import { moveDurationMs, planPath } from './path.ts';

const FROM = { x: 100, y: 600 };
const TO = { x: 900, y: 200.5 };

test.each([
  { random: () => 0, overshootPx: 0 },
  { random: () => 0.999, overshootPx: 0 },
  { random: Math.random, overshootPx: 9 },
])('a path is bent, speeds up and slows down, and ends exactly at its end', ({ random, overshootPx }) => {
  const path = planPath(FROM, TO, { durationMs: 500, steps: 25, overshootPx, random });
  expect(path).toHaveLength(25);
  expect(path.at(-1)).toMatchObject(TO);
  expect(path.at(-1)?.atMs).toBeLessThanOrEqual(500 * 1.15 + 1);

  const strides = path.map((step, index) => {
    const before = path[index - 1] ?? { ...FROM, atMs: 0 };
    expect(step.atMs).toBeGreaterThan(before.atMs);
    return Math.hypot(step.x - before.x, step.y - before.y);
  });
  const widest = strides.indexOf(Math.max(...strides));
  expect(widest).toBeGreaterThan(5);
  expect(widest).toBeLessThan(19);

  const length = Math.hypot(TO.x - FROM.x, TO.y - FROM.y);
  const asides = path.map(({ x, y }) => ((TO.x - FROM.x) * (y - FROM.y) - (TO.y - FROM.y) * (x - FROM.x)) / length);
  const bend = Math.max(...asides.map(Math.abs));
  expect(bend).toBeGreaterThan(0.01 * length);
  expect(bend).toBeLessThan(0.2 * length);
});

test.each([
  { distance: 3, min: 60, max: 130 },
  { distance: 400, min: 300, max: 500 },
  { distance: 9_000, min: 600, max: 600 },
])('a way of $distance px takes $min to $max ms', ({ distance, min, max }) => {
  for (const draw of [0, 1]) {
    const duration = moveDurationMs(distance, () => draw);
    expect(duration).toBeGreaterThanOrEqual(min);
    expect(duration).toBeLessThanOrEqual(max);
  }
});
