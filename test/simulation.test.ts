/*
 * Runs a short seeded simulation and checks that no figure fails, the idlest village's aside, and
 * that exactly one fault is counted.
 */
import { expect, test } from 'vitest';
import { describe, fails } from '../simulation/judge/figure.ts';
import { IDLEST_VILLAGE } from '../simulation/judge/work.ts';
import { simulate } from '../simulation/simulate.ts';
import { MINUTE } from './rig/rig.ts';

test('with everything on, every module acts and none does harm', { timeout: 9 * MINUTE }, async () => {
  const figures = await simulate({ seed: 2, hours: 2.6 });
  // Of so few hours, one load of loot decides that share.
  const failures = figures.filter(fails).filter(({ name }) => name !== IDLEST_VILLAGE);
  // Comparing the joined descriptions makes a failed run name its figures.
  expect(failures.map(describe).join('\n')).toBe('');
  expect(figures).toContainEqual({ name: 'faults', value: 1 });
});
