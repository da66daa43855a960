import type { Config } from '../../config/config.ts';
import type { Range } from '../../config/timing.ts';
import type { AttackScanResult } from './scan/scanTypes.ts';
import { RETRY_DELAY_SECONDS } from './scanSchedule.ts';

export type RetryCause = 'incomplete' | 'stopped-early' | 'unparsed-increase';

type RetryPlan = {
  retry: { cause: RetryCause; delaySeconds: Range } | null;
  /** For the log: how the fast retries after incomplete scans stand. */
  note: string | null;
};

/** Decides after each scan whether the next one comes soon. A fault that lasts does not keep the bot scanning. */
export type PlanRetry = (result: Outcome) => RetryPlan;

type Outcome = Pick<AttackScanResult, 'complete' | 'reason' | 'stoppedEarly' | 'unparsedCountIncrease'>;

/** The next cycle's session check deals with these. */
const SESSION_LOSS_SCAN_REASONS: readonly (string | null)[] = ['AUTH_REQUIRED', 'session-lost'];

export function createScanRetries(config: Pick<Config, 'attackDetection'>): PlanRetry {
  let consecutiveRetries = 0;
  let retriesUnparsedIncrease = false;

  return function planRetry({ complete, reason, stoppedEarly, unparsedCountIncrease }) {
    const { minSeconds, maxSeconds, maxConsecutive } = config.attackDetection.incompleteScanRetry;
    retriesUnparsedIncrease = unparsedCountIncrease && !retriesUnparsedIncrease;
    if (complete) consecutiveRetries = 0;
    const isFaulty = !complete && !stoppedEarly && !SESSION_LOSS_SCAN_REASONS.includes(reason);
    if (isFaulty && consecutiveRetries < maxConsecutive) {
      consecutiveRetries += 1;
      return {
        retry: { cause: 'incomplete', delaySeconds: [minSeconds, maxSeconds] },
        note: `fast retry ${consecutiveRetries}/${maxConsecutive}`,
      };
    }
    const cause = stoppedEarly ? 'stopped-early' : retriesUnparsedIncrease && 'unparsed-increase';
    return {
      retry: cause ? { cause, delaySeconds: RETRY_DELAY_SECONDS } : null,
      note: isFaulty ? `fast retries used up (${maxConsecutive} in a row)` : null,
    };
  };
}
