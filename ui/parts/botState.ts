import type { BotStatus } from '../../src/control/status/botStatus.ts';

/** Whether the owner has to press "Start bot" before anything is read or done. */
export function waitsForStart({ state }: Pick<BotStatus, 'state'>): boolean {
  return state !== 'running' && state !== 'starting' && state !== 'stopping';
}
