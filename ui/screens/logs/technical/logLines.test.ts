/*
 * Checks the pure helpers of the technical log: level classes, line text, the test for being near
 * the end, and the joining of history with live lines.
 */
import { expect, test } from 'vitest';
import type { LogEntry } from '../../../../src/logging/logStore.ts';
import { formatLogLine, isNearBottom, joinHistory, levelClassName } from './logLines.ts';

const line = (timestamp: number, message = 'Scan complete.'): LogEntry => ({ timestamp, level: 'info', message });

test.each([
  ['warn', 'log-warn'],
  ['error', 'log-error'],
  ['info', 'log-info'],
  ['debug', 'log-info'],
] as const)('%s looks like %s', (level, className) => {
  expect(levelClassName(level)).toBe(className);
});

// The expected time is formatted on the same machine, so the test holds in any locale.
test('a line begins with its time, as the device writes it', () => {
  const afternoon = new Date(2026, 4, 1, 19, 5, 7).getTime();
  expect(formatLogLine(line(afternoon))).toBe(`[${new Date(afternoon).toLocaleTimeString()}] Scan complete.`);
});

// 1000 - 776 - 200 leaves 24 pixels, just within the threshold; 775 leaves 25.
test.each([
  [776, true],
  [775, false],
])('at %i of 800 the newest line is in sight: %s', (scrollTop, isInSight) => {
  expect(isNearBottom({ scrollHeight: 1000, clientHeight: 200, scrollTop })).toBe(isInSight);
});

// Two different messages share timestamp 2 and both stay, so time alone doesn't make a line a
// repeat.
test('lines that arrive while the history is on its way stand behind it, and once', () => {
  const history = [line(1), line(2), line(2, 'List sent.')];
  expect(joinHistory(history, [line(2, 'List sent.'), line(3)])).toEqual([...history, line(3)]);
});
