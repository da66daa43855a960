/*
 * Checks which values yield a telemetry code and which end as UNCLASSIFIED, for both readers side
 * by side.
 */
import { expect, test } from 'vitest';
import { toRuntimeTelemetryCode, toTelemetryCode } from './telemetryCode.ts';

// The third column defaults to the second; a bare kebab code is the one case here where the
// readers differ. The 65 letters are one more than a code may have.
test.each([
  ['HUMAN_MOUSE_POINT_NOT_ON_TARGET', 'HUMAN_MOUSE_POINT_NOT_ON_TARGET'],
  ['page-covered', 'UNCLASSIFIED', 'PAGE_COVERED'],
  ['gameplay-blocked:EXECUTOR_LOST', 'EXECUTOR_LOST'],
  ['gameplay-blocked:executor-lost', 'GAMEPLAY_BLOCKED'],
  ['navigation-failed: a reason\nover two lines', 'NAVIGATION_FAILED'],
  ['https://example.org/', 'UNCLASSIFIED'],
  ['Game session recovery failed', 'UNCLASSIFIED'],
  ['HTTP_404', 'UNCLASSIFIED'],
  ['A'.repeat(65), 'UNCLASSIFIED'],
  [404, 'UNCLASSIFIED'],
])('reads %j as %s', (value, code, runtimeCode = code) => {
  expect(toTelemetryCode(value)).toBe(code);
  expect(toRuntimeTelemetryCode(value)).toBe(runtimeCode);
});

test('takes the first candidate that has a code', () => {
  // Nothing follows the colon, so the prefix becomes the code and SECOND is never looked at.
  expect(toTelemetryCode(null, 'no code', 'first-failed:', 'SECOND')).toBe('FIRST_FAILED');
});
