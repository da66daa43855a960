/*
 * Shows whether the military module is on and when it wakes next. The wake is compared with the
 * snapshot's own generatedAt, and one that is due or unreadable becomes null.
 */
import type { MilitaryNextWake } from '../../modules/military/worker/wakeScheduler.ts';
import type { StatusSection } from './createStatusSnapshot.ts';
import { type NextWake, projectNextWake } from './nextWake.ts';

export type MilitaryStatus = { enabled: boolean; nextWake: NextWake | null };

export type MilitaryStatusDeps = { isMilitaryEnabled(): boolean; getMilitaryNextWake(): MilitaryNextWake | null };

export function createMilitaryStatus(deps: MilitaryStatusDeps): StatusSection<'military'> {
  return ({ generatedAt }) => ({
    enabled: deps.isMilitaryEnabled(),
    nextWake: projectNextWake(deps.getMilitaryNextWake, generatedAt),
  });
}
