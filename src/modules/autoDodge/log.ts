/*
 * Gives the dodge two log channels, one for its runs and one for its schedule, and writes each
 * decision about a job in one fixed format.
 */
import { createLogger } from '../../logging/logger.ts';
import type { DetectedAttack } from './jobs/dodgeJob.ts';

export const dodgeLog = createLogger('AUTO DODGE', '🛡️');
export const scheduleLog = createLogger('AUTO DODGE SCHEDULE', '🛡️');

/** One line for each decision about a job. */
export function logDecision(status: string, detail: string, { movementId, targetVillageDid }: DetectedAttack): void {
  scheduleLog.info(
    `${status} | ${detail} | Movement: ${movementId ?? 'unknown'} | Village DID: ${targetVillageDid || 'unknown'}`,
  );
}
