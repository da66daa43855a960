/*
 * Tests the hero's timing checks and the read budget, starting from the default table and changing
 * single values.
 */
import { expect, test } from 'vitest';
import { type Range, timingDefaults } from '../../../config/timing.ts';
import { normalizeHeroTiming } from './heroTiming.ts';
import { startReadBudget } from './readBudget.ts';
import { sendNoScrollLockMs } from './sendTiming.ts';

const table = timingDefaults().hero;

test("worst cases follow the hand's limits", () => {
  expect(sendNoScrollLockMs(table)).toBe(48_610);
  // A range must start at 1 or more, so [0, 100] fails and there is no sum.
  expect(sendNoScrollLockMs({ ...table, typeDelayMs: [0, 100] })).toBeNull();
});

test('a timing holds whole or not at all', () => {
  // 13 ranges and 11 durations make 24 keys; 300 seconds is still allowed.
  expect(Object.keys(normalizeHeroTiming({ ...table, followUpDelaySeconds: [20, 300] }).timing ?? {})).toHaveLength(24);
  const ranges: Record<string, Range> = {
    followUpDelaySeconds: [20, 301],
    movePauseMs: [60, 20],
    dragHoldMs: [1.5, 2],
  };
  // Invalid ranges come first, then durations, then follow-ups beyond 300 seconds: [20, 301] is a
  // proper range and fails only that last check.
  expect(normalizeHeroTiming({ ...table, ...ranges, responseTimeoutMs: 0 })).toEqual({
    ok: false,
    timing: null,
    invalid: ['movePauseMs', 'dragHoldMs', 'responseTimeoutMs', 'followUpDelaySeconds'],
  });
});

test('a spent read budget never answers 0, which would mean no limit', () => {
  expect(startReadBudget(60_000)()).toBeGreaterThan(50_000);
  expect(startReadBudget(0)).toThrow('HERO adapter read budget spent');
});
