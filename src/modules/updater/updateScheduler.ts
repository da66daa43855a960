import { letGo } from '../../utils/letGo.ts';
import { systemTimers } from '../../utils/timeSource.ts';
import type { UpdaterPhase } from './updaterContract.ts';
import type { UpdateService } from './updateService.ts';

const DEFAULT_INITIAL_UPDATE_CHECK_DELAY_MS = 60_000;
const DEFAULT_UPDATE_CHECK_INTERVAL_MS = 6 * 3_600_000;
/** An update that was found waits for its owner. */
const SCHEDULED_CHECK_PHASES: readonly UpdaterPhase[] = ['idle', 'up-to-date', 'failed'];

/** Looks for updates now and then, where the build has a feed at all. */
export function createUpdateScheduler(service: Pick<UpdateService, 'getStatus' | 'checkForUpdates'>) {
  let timer: NodeJS.Timeout | null = null;

  const arm = (delayMs: number) => {
    timer = systemTimers.setTimer(runScheduledCheck, delayMs).unref();
  };

  function runScheduledCheck(): void {
    arm(DEFAULT_UPDATE_CHECK_INTERVAL_MS);
    if (SCHEDULED_CHECK_PHASES.includes(service.getStatus().phase)) letGo(service.checkForUpdates());
  }

  return {
    start(): void {
      if (!timer && service.getStatus().configured) arm(DEFAULT_INITIAL_UPDATE_CHECK_DELAY_MS);
    },
    stop(): void {
      if (timer) systemTimers.clearTimer(timer);
      timer = null;
    },
  };
}
