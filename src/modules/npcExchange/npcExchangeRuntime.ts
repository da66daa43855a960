import type { GamePage } from '../../utils/gamePage.ts';
import { projectAutoSnapshot } from './automatic/autoSnapshot.ts';
import { type CapitalReadingSources, createCapitalReader } from './automatic/capitalReading.ts';
import { createNpcCheck, type NpcCheckDeps } from './automatic/check.ts';
import { type CheckLoopDeps, runCheckLoop } from './automatic/checkLoop.ts';
import { freshWorkerState } from './automatic/workerState.ts';
import { createNpcClaim } from './claim.ts';
import { type CapitalExchangeDeps, createCapitalExchange } from './exchange/capitalExchange.ts';
import { askBudget } from './exchange/payment.ts';
import { createManualRun, type ManualRunDeps } from './manualRun.ts';

export type NpcExchangeRuntimeDeps = Omit<
  CapitalExchangeDeps & CapitalReadingSources & CheckLoopDeps & ManualRunDeps & NpcCheckDeps,
  'claim' | 'readCapital' | 'runCapitalNpcExchange' | 'reportNpcExchangeUsage'
> &
  Pick<NpcCheckDeps, 'reportNpcExchangeUsage'>;

/** The exchange with the game's merchant: the owner's own runs and the automatic ones, under one claim. */
export function createNpcExchangeRuntime(deps: NpcExchangeRuntimeDeps) {
  const { config, books } = deps;
  const claim = createNpcClaim();
  const shared = { ...deps, claim, runCapitalNpcExchange: createCapitalExchange(deps) };
  const { npcExchangeActionQueue, runNpcExchangeWorkerCycle } = createNpcCheck(shared);
  const loopDeps = { ...deps, readCapital: createCapitalReader(deps) };
  let current = freshWorkerState();

  return {
    ...createManualRun(shared),
    isNpcExchangeInFlight: claim.isNpcExchangeInFlight,
    /** Whoever waits for the page or fills the dialog, the owner's own run included, spends no gold any more. */
    endNpcExchange: claim.forceReleaseNpcExchangeInFlight,

    startNpcExchangeRuntime(page: GamePage, { signal }: { signal: AbortSignal }): Promise<void> {
      // A check that outlives its run's stop writes into a state that nobody reads any more.
      const state = current;
      return runCheckLoop(loopDeps, {
        state,
        signal,
        runCheck: (plannedReason) => runNpcExchangeWorkerCycle(page, state, plannedReason),
      });
    },

    resetNpcExchangeWorkerRuntimeState(): void {
      npcExchangeActionQueue.clear();
      claim.forceReleaseNpcExchangeInFlight();
      current = freshWorkerState();
    },

    buildNpcExchangeAutoSnapshotForUI: () =>
      projectAutoSnapshot({
        config,
        state: current,
        running: claim.isNpcExchangeInFlight(),
        budget: askBudget(books),
        now: Date.now(),
      }),
  };
}
