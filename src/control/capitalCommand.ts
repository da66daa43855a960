/*
 * Runs the capital check for the owner's command and passes its result on. A success goes back
 * unchanged, while a refusal is logged as a warning and returned without its diagnostic text.
 */
import { createLogger } from '../logging/logger.ts';
import type { CapitalCheckResult, CapitalCheckRuntime } from '../modules/villages/capitalCheck.ts';
import type { GamePage } from '../utils/gamePage.ts';

type RefusedCheck = { ok: false; reason: string; retryAtMs?: number; diagnostic?: string };

const log = createLogger('VILLAGES', '🏰');

/** The owner's question which village is the capital; while it stays open, the old answer holds. */
export function createCapitalCommand({
  runCapitalCheckQueueCycle,
}: Pick<CapitalCheckRuntime, 'runCapitalCheckQueueCycle'>) {
  return async function refreshCapitalCommand(page: GamePage | null): Promise<CapitalCheckResult> {
    const result = await runCapitalCheckQueueCycle(page);
    if (result.ok) return result;
    // Splits the diagnostic off so that it reaches the log only; the caller still gets ok, reason
    // and, if set, retryAtMs.
    const { diagnostic, ...refusal }: RefusedCheck = result;
    const seen = diagnostic ? ` | seen: ${diagnostic}` : '';
    log.warn(`Capital check not applied (${refusal.reason}); keeping existing isCapital flags.${seen}`);
    return refusal;
  };
}
