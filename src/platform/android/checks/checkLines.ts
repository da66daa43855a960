/*
 * Builds the lines of a check's report and sums them up. Plain strings inform and can't fail a
 * report; only a verdict can.
 */
import type { PageStats } from '../page/bridgeClient.ts';

/** A line of a check's report: a verdict, or only information. */
export type CheckLine = string | { passed: boolean; text: string };

export const verdict = (passed: boolean, text: string): CheckLine => ({ passed, text });

/**
 * A report without verdicts passes, even an empty one.
 */
export function reportOf(lines: readonly CheckLine[]): { pass: boolean; lines: string[] } {
  return {
    pass: lines.every((line) => typeof line === 'string' || line.passed),
    lines: lines.map((line) => (typeof line === 'string' ? line : `${line.passed ? 'PASS' : 'FAIL'} ${line.text}`)),
  };
}

export function describeWorlds({ worlds, worldNote }: PageStats): string {
  return `page world ${JSON.stringify(worlds)}${worldNote ? ` (${worldNote})` : ''}`;
}
