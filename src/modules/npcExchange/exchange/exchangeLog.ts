/*
 * Holds the logger that the exchange shares, and its two ways of reporting a failure. failAt logs
 * and builds the ending in one call, so that callers can return it or spread it over their
 * findings; logDiagnostics puts the amounts behind a failed dialog check on one line.
 */
import { createLogger } from '../../../logging/logger.ts';
import { formatAmounts } from '../amounts.ts';
import type { DialogDiagnostics } from '../dialog/verification.ts';
import type { Ending, NpcExchangeStep } from './exchangeResult.ts';

export const log = createLogger('NPC', '🪙');

/** Ends a run, and says so in the log. */
export function failAt(step: NpcExchangeStep, reason: string, loggedStep: string = step): Ending {
  // Only the log uses loggedStep: a run may be logged at 'calculate-target' and still end at
  // 'calculate-target-failed'.
  log.info(`Failed | Step: ${loggedStep} | Reason: ${reason}`);
  return { step, reason };
}

export function logDiagnostics(failedCheck: string, diagnostics: DialogDiagnostics): void {
  const { original, desired, target, warehouseCapacity, expectedTotal, actualTotal } = diagnostics;
  const parts = [
    `Failed invariant: ${failedCheck}`,
    `Original (l/c/i/cr): ${formatAmounts(original, '/')}`,
    `Desired (l/c/i/cr): ${formatAmounts(desired, '/')}`,
    `Target (l/c/i/cr): ${formatAmounts(target, '/')}`,
    `Warehouse capacity: ${warehouseCapacity}`,
    `Expected total: ${expectedTotal}`,
    `Actual total: ${actualTotal}`,
  ];
  log.info(`Verify diagnostics | ${parts.join(' | ')}`);
}
