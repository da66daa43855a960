/*
 * Keeps one status record for one world at a time and refreshes it on start, by a timer, on
 * request and when the bot reports that it runs. These refreshes go through one single flight,
 * which hands the work to the exchange and then writes the outcome into the status. Readers look
 * up status and data by the world selected at that moment, so after a change of world the old
 * record is not shown under the new name. The timer and the follow-up depend on the started flag,
 * which stopping clears.
 */
import { toIsoTime } from '../../../utils/isoTime.ts';
import { letGo } from '../../../utils/letGo.ts';
import { readOr } from '../../../utils/readOr.ts';
import { singleFlight } from '../../../utils/singleFlight.ts';
import { systemTimers } from '../../../utils/timeSource.ts';
import { normalizeWorldHost } from '../../controlPlane/worldHost.ts';
import type { InactivePlayersResponse } from './inactiveResponse.ts';
import {
  createWorldDataExchange,
  finderLog,
  type WorldDataExchangeDeps,
  type WorldDataOutcome,
} from './worldDataExchange.ts';

/** Always about the world that is selected now. */
export type WorldInactivePublicState = Status & {
  lastRegisteredAt: string | null;
  cachedReceivedAt: string | null;
  refreshing: boolean;
};

/** Keeps the control plane's daily data of the selected world. */
export type WorldInactiveDataService = {
  /** Asks now, and then every four hours; false when it does so already. */
  start(): boolean;
  /** A refresh under way still ends. */
  stop(): void;
  /** Joins the one under way; never fails. */
  refresh(): Promise<WorldInactivePublicState>;
  onLifecycleState(state: string): void;
  /** The last valid data, whatever has failed since. Nobody has checked yet that they are this round's. */
  getCachedResponse(): InactivePlayersResponse | null;
  getPublicState(): WorldInactivePublicState;
};

export type WorldInactiveDataDeps = Omit<WorldDataExchangeDeps, 'isPlaying'> & {
  getWorldHost: () => string | null;
  isBotRunning: () => boolean;
};

/**
 * Belongs to the world in host; null stands for no usable world.
 */
type Status = WorldDataOutcome & { host: string | null; lastCheckedAt: string | null; lastSuccessAt: string | null };

const WORLD_INACTIVE_POLL_INTERVAL_MS = 4 * 3_600_000;
const IDLE: Status = { host: null, state: 'idle', reason: null, lastCheckedAt: null, lastSuccessAt: null };

export function createWorldInactiveDataService(deps: WorldInactiveDataDeps): WorldInactiveDataService {
  const namedHost = () => readOr(deps.getWorldHost, null);
  const selectedHost = () => normalizeWorldHost(namedHost());
  const data = createWorldDataExchange({
    ...deps,
    // The selection is read anew at each call, so a world that was switched away during an
    // exchange no longer counts as played.
    isPlaying: (host) => deps.isBotRunning() && host === selectedHost(),
  });
  const refreshing = singleFlight(refreshOnce);
  let status = IDLE;
  let isStarted = false;
  let isFollowUpQueued = false;
  let pollTimer: NodeJS.Timeout | null = null;

  return {
    refresh,
    getPublicState,
    start() {
      if (isStarted) return false;
      isStarted = true;
      letGo(refresh());
      armPoll();
      return true;
    },
    stop() {
      // Cleared so that a refresh the timer began, when it ends after this, finds the flag down
      // and arms no new timer.
      isStarted = false;
      if (pollTimer) systemTimers.clearTimer(pollTimer);
      pollTimer = null;
    },
    onLifecycleState(state) {
      if (!isStarted || state !== 'running' || isFollowUpQueued) return;
      // Joining a refresh that is already under way is not enough here, so a follow-up waits for
      // it and then looks again.
      letGo(refreshing.isRunning() ? followUp() : refresh());
    },
    getCachedResponse: () => entryOf(selectedHost())?.response ?? null,
  };

  function refresh(): Promise<WorldInactivePublicState> {
    return refreshing.run().then(getPublicState);
  }

  async function refreshOnce(): Promise<void> {
    const host = selectedHost();
    if (!host) {
      // A blank or absent name means nothing is selected; a name with text that does not normalize
      // to a host is unsupported.
      const reason = namedHost()?.trim() ? 'world-host-unsupported' : 'world-not-selected';
      return conclude(null, { state: 'unavailable', reason });
    }
    try {
      conclude(host, await data.exchange(host));
    } catch {
      conclude(selectedHost(), { state: 'unreachable', reason: 'refresh-failed' });
    }
  }

  /** The refresh under way began before the bot played, and so registered nothing. */
  async function followUp(): Promise<void> {
    isFollowUpQueued = true;
    await refresh();
    // Lowered before the second refresh, so a later report of running can queue another follow-up.
    isFollowUpQueued = false;
    const host = selectedHost();
    // Service and world may both have changed during the wait, hence the fresh checks.
    if (isStarted && host && data.wantsRegistration(host)) await refresh();
  }

  function armPoll(): void {
    if (!isStarted || pollTimer) return;
    pollTimer = systemTimers.setTimer(() => {
      // Must be cleared first, or armPoll after the refresh would still see a timer and polling
      // would end. The next interval counts from the end of the refresh.
      pollTimer = null;
      letGo(refresh().then(armPoll));
    }, WORLD_INACTIVE_POLL_INTERVAL_MS);
    // The waiting timer alone does not keep the Node process alive.
    pollTimer.unref();
  }

  function conclude(host: string | null, { state, reason }: WorldDataOutcome): void {
    const before = statusOf(host);
    const now = toIsoTime(Date.now());
    // After ok at 08:00 and a failure at 12:00, the last check says 12:00 and the last success
    // still 08:00.
    status = { host, state, reason, lastCheckedAt: now, lastSuccessAt: state === 'ok' ? now : before.lastSuccessAt };
    // The times are already updated; the log speaks just when state or reason changes.
    if (state === before.state && reason === before.reason) return;
    finderLog.info(`${host ?? 'no world'}: ${state}${reason ? ` (${reason})` : ''}`);
  }

  function getPublicState(): WorldInactivePublicState {
    const host = selectedHost();
    return {
      ...statusOf(host),
      lastRegisteredAt: host && toIsoTime(data.registeredAt(host)),
      cachedReceivedAt: entryOf(host)?.receivedAt ?? null,
      refreshing: refreshing.isRunning(),
    };
  }

  function statusOf(host: string | null): Status {
    // A record of another world is not carried over, not even its last success.
    return status.host === host ? status : { ...IDLE, host };
  }

  function entryOf(host: string | null) {
    return host ? data.entryOf(host) : null;
  }
}
