import type { DeviceAuthService } from '../../modules/workspace/deviceAuthService.ts';
import { singleFlight } from '../../utils/singleFlight.ts';
import { createBackgroundRefresh } from './executor/backgroundRefresh.ts';
import { createControllerCalls } from './executor/controllerCalls.ts';
import { establishAuthority } from './executor/establishAuthority.ts';
import type { FenceReport } from './executor/handoverFence.ts';
import { createLeaseKeeper, type Gameplay } from './executor/leaseKeeper.ts';
import { reconcile } from './executor/reconcile.ts';
import { createStanding } from './executor/standing.ts';
import { createStartGate } from './executor/startGate.ts';
import type { ExecutorOutcome, ExecutorPublicState, ReleaseOutcome } from './executor/terms.ts';
import type { ExecutorAuthorityRecord } from './executorContract.ts';

/** Keeps this device's right to play an account that others could play too. Control never moves by itself. */
export type ExecutorAuthorityService = {
  getExecutorAuthority(): ExecutorAuthorityRecord;
  getPublicState(): ExecutorPublicState;
  holdsLease(): boolean;
  /** Takes control and waits until a displaced device has surely stopped. */
  prepareGameplayStart(options: { shouldAbort: () => boolean }): Promise<ExecutorOutcome>;
  /** Takes control without that wait; the gates still keep it. */
  takeControl(): Promise<ExecutorOutcome>;
  release(): Promise<ReleaseOutcome>;
  refresh(): Promise<ExecutorPublicState>;
  /** For an answer, got elsewhere, that displaced a playing device. */
  observeHandoverFence(report: FenceReport): void;
  /** After a change of membership. It gives nothing back: release first. */
  invalidateIdentity(): void;
  /** They switch the refresh in the background; a held lease is renewed either way. */
  start(): void;
  stop(): void;
};

export type ExecutorAuthorityDeps = Gameplay & { deviceAuth: DeviceAuthService };

export function createExecutorAuthorityService({
  deviceAuth,
  ...gameplay
}: ExecutorAuthorityDeps): ExecutorAuthorityService {
  const { isGameplayRunning } = gameplay;
  const standing = createStanding(deviceAuth);
  const calls = createControllerCalls(deviceAuth, standing);
  const keeper = createLeaseKeeper(standing, calls, gameplay);
  const executor = { standing, keeper };

  const refreshing = singleFlight(async () => {
    const askedIn = keeper.getGeneration();
    const reply = await calls.readController();
    return askedIn === keeper.getGeneration() && reconcile(executor, reply, isGameplayRunning());
  });
  const background = createBackgroundRefresh({ standing, isGameplayRunning, refresh: refreshing.run });

  return Object.freeze({
    getExecutorAuthority: standing.getExecutorAuthority,
    getPublicState: standing.getPublicState,
    holdsLease: () => standing.state.held !== null,
    prepareGameplayStart: createStartGate(executor, calls.readController),
    async takeControl() {
      const reply = await calls.readController();
      return reply.ok ? establishAuthority(executor, reply.answer) : reply;
    },
    release: keeper.release,
    async refresh() {
      if (await refreshing.run()) background.resetBackoff();
      return standing.getPublicState();
    },
    observeHandoverFence: standing.fence.observe,
    invalidateIdentity: keeper.invalidateIdentity,
    start: background.start,
    stop: background.stop,
  });
}
