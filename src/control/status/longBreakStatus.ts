/*
 * Shows the break state of the modules, asked for only while the snapshot's bot section says
 * 'running'. In other states, and when the read throws, the section is null.
 */
import type { LongBreakModule } from '../../config/longBreak.ts';
import type { LongBreakModuleState, LongBreaks } from '../../core/longBreaks.ts';
import { readOr } from '../../utils/readOr.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

export type LongBreakStatus = { modules: Record<LongBreakModule, LongBreakModuleState> };

export function createLongBreakStatus({
  getLongBreakModuleStates,
}: Pick<LongBreaks, 'getLongBreakModuleStates'>): StatusSection<'longBreak'> {
  return ({ bot }) => (bot.state === 'running' ? readOr(() => ({ modules: getLongBreakModuleStates() }), null) : null);
}
