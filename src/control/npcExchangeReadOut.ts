/*
 * Describes the manual NPC exchange for the screen: its settings, the capital it works in, whether
 * it runs and how the last run ended. The returned function reads the configuration, the readiness
 * of the villages and the last result afresh at each call and keeps nothing itself. These facts
 * are then reduced to a single status by a fixed order of precedence.
 */
import type { RuntimeState } from '../application/runtimeState.ts';
import type { Config } from '../config/config.ts';
import type { NpcExchangeAutoSnapshot } from '../modules/npcExchange/automatic/autoSnapshot.ts';
import type { NpcExchangeResult } from '../modules/npcExchange/exchange/exchangeResult.ts';
import { type CapitalReadiness, resolveCapitalReadiness } from '../modules/villages/capital.ts';

export type NpcExchangeStatus = { manual: ManualNpcExchange<NpcExchangeResult>; automatic: NpcExchangeAutoSnapshot };

/** The NPC exchange that the owner starts himself. */
export type ManualNpcExchange<Result extends NpcRunResult = NpcRunResult> = {
  enabled: boolean;
  mode: Config['npcExchange']['mode'];
  /** The village that it exchanges in. */
  capitalVillageDid: string | null;
  /**
   * Null when no configured village has the capital's id.
   */
  capitalVillageName: string | null;
  running: boolean;
  status: ManualNpcStatus;
  lastResult: Result | null;
};

type ManualNpcStatus =
  | 'disabled'
  | 'running'
  | 'ready'
  | Exclude<CapitalReadiness['status'], 'ready'>
  | (typeof TELLING_STEPS)[number]
  | 'done'
  | 'prepared-unconfirmed'
  | 'error';

/** How a run ended, as far as the status tells it. */
export type NpcRunResult = { success: boolean; redeemed: boolean; step: string };

/**
 * Generic so that the caller gets its own, fuller result type back in lastResult, while the status
 * needs just the three fields of a run.
 */
export type NpcExchangeReadOutDeps<Result extends NpcRunResult> = {
  config: Pick<Config, 'npcExchange' | 'villages'>;
  runtimeState: Pick<RuntimeState, 'isVillagesReady'>;
  isNpcExchangeInFlight: () => boolean;
  /** Of the last manual run in this process. */
  getLastResult: () => Result | null;
};

/** The steps that say more about a run than whether it succeeded. */
const TELLING_STEPS = [
  'redeem-confirmation-unknown',
  'confirmation-required',
  'daily-limit-reached',
  'nothing-to-exchange',
] as const;

export function createNpcExchangeReadOut<Result extends NpcRunResult>({
  config,
  runtimeState,
  isNpcExchangeInFlight,
  getLastResult,
}: NpcExchangeReadOutDeps<Result>): () => ManualNpcExchange<Result> {
  return function buildNpcExchangeSnapshotForUI() {
    const { villages, npcExchange } = config;
    const { enabled, mode } = npcExchange;
    const capital = resolveCapitalReadiness({ villagesReady: runtimeState.isVillagesReady(), villages });
    const running = isNpcExchangeInFlight();
    const lastResult = getLastResult();
    return {
      enabled,
      mode,
      capitalVillageDid: capital.did,
      capitalVillageName: villages.find(({ id }) => id === capital.did)?.name ?? null,
      running,
      status: statusOf(enabled, running, capital, lastResult),
      lastResult,
    };
  };
}

/**
 * The first rule that fits wins. Being switched off hides everything else, and a run in progress
 * is shown even if the capital is unclear. A capital that is not ready goes before any old result,
 * because the next run depends on it.
 */
function statusOf(
  enabled: boolean,
  running: boolean,
  capital: CapitalReadiness,
  result: NpcRunResult | null,
): ManualNpcStatus {
  if (!enabled) return 'disabled';
  if (running) return 'running';
  if (!capital.ready) return capital.status;
  if (!result) return 'ready';
  // find gives back the step with its literal type, which result.step, a plain string, does not
  // have. It comes before the check for success, so a failed run that stopped at
  // daily-limit-reached shows that step and not "error".
  const telling = TELLING_STEPS.find((step) => step === result.step);
  if (telling) return telling;
  if (!result.success) return 'error';
  // Success alone does not mean that resources were exchanged: a run that was prepared but not
  // redeemed must not be shown as done.
  return result.redeemed ? 'done' : 'prepared-unconfirmed';
}
