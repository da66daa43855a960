/*
 * Joins what was last seen of the account with the pacing of the session, and answers whether a
 * long break holds the bot back. A manual refresh waits for the read to end and then builds its
 * answer, so the status in it is newer than the read. The clock is passed in, which lets the
 * break's limits be tested to the millisecond.
 */
import type { RuntimeState } from '../application/runtimeState.ts';
import type { Config } from '../config/config.ts';
import type { LongBreaks } from '../core/longBreaks.ts';
import type { LiveStatusRuntime } from '../modules/liveStatus/liveStatusRuntime.ts';
import type { SessionClock } from '../modules/villages/sessionClock.ts';
import { projectSessionPacing } from '../modules/villages/sessionPacing.ts';
import type { ReconcileOutcome, VillageReconciler } from '../modules/villages/villageReconciler.ts';
import type { LiveStatus } from './status/liveStatus.ts';

/** What is seen of the account, and whether the bot is at work. */
export type LiveStatusCommands = {
  getLiveStatusProjection(): LiveStatus;
  /** Answers when the page was read. */
  refreshLiveStatusCommand(): Promise<LiveStatusRefreshAnswer>;
  /** Whether the shared long break runs, or is due. */
  isLongBreakActiveNow(): boolean;
};

export type LiveStatusRefreshAnswer = {
  ok: boolean;
  reason: string | null;
  /** What the read did to the village list; null when it saw nothing. */
  villageList: ReconcileOutcome | null;
  liveStatus: LiveStatus;
};

export type LiveStatusCommandsDeps = {
  config: Pick<Config, 'humanBehavior'>;
  runtimeState: Pick<RuntimeState, 'getLifecycleState'>;
  liveStatus: Pick<LiveStatusRuntime, 'getProjection' | 'refresh'>;
  villageReconciler: Pick<VillageReconciler, 'getLastOutcome'>;
  longBreaks: Pick<LongBreaks, 'getLongBreakScheduleState'>;
  sessionClock: Pick<SessionClock, 'getOnlineTodayMs'>;
  now?: () => number;
};

export function createLiveStatusCommands({
  config,
  runtimeState,
  liveStatus,
  villageReconciler,
  longBreaks,
  sessionClock,
  now = Date.now,
}: LiveStatusCommandsDeps): LiveStatusCommands {
  // Read from the configuration at each call, so a changed switch counts at once. A missing
  // longBreak section means off.
  const isLongBreakEnabled = () => config.humanBehavior.longBreak?.enabled ?? false;

  return {
    getLiveStatusProjection,
    async refreshLiveStatusCommand() {
      const result = await liveStatus.refresh({ trigger: 'manual' });
      // A read can fail and still have observed something; the village list's outcome is reported
      // then as well. A skipped read saw nothing, and the reconciler's last outcome would belong
      // to an earlier one.
      const hasSeen = result.ok || (!result.skipped && result.observation !== undefined);
      return {
        ok: result.ok,
        reason: result.ok ? null : result.reason,
        villageList: hasSeen ? villageReconciler.getLastOutcome() : null,
        liveStatus: getLiveStatusProjection(),
      };
    },
    isLongBreakActiveNow() {
      const { nextBreakAt, breakEndsAt } = longBreaks.getLongBreakScheduleState();
      // A break with a known end is judged by that end alone, even if long breaks were switched
      // off meanwhile. At the very moment of its end it no longer counts.
      if (breakEndsAt !== null) return now() < breakEndsAt;
      // A break that is due counts before it has begun: with nextBreakAt at 1000 it is active from
      // 1000 on, and not yet at 999.
      return isLongBreakEnabled() && nextBreakAt !== null && now() >= nextBreakAt;
    },
  };

  function getLiveStatusProjection(): LiveStatus {
    const session = projectSessionPacing({
      lifecycleState: runtimeState.getLifecycleState(),
      onlineTodayMs: sessionClock.getOnlineTodayMs(),
      longBreakEnabled: isLongBreakEnabled(),
      breakState: longBreaks.getLongBreakScheduleState(),
      nowMs: now(),
    });
    // The session is spread in last, so it wins over a field of the same name in the projection.
    return { ...liveStatus.getProjection(), session };
  }
}
