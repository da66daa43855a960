import { createLogger } from '../logging/logger.ts';
import { type ExecutorStanding, GAMEPLAY_AUTHORIZATION_CODE } from './gameplayGate.ts';
import type { AuthorizeStart } from './platformGameplay.ts';
import type { RuntimeState } from './runtimeState.ts';
import type { AuthorityLoss } from './workspace/executor/leaseKeeper.ts';

/** Says which of the account's devices may play. */
export type ExecutorAuthority = {
  getExecutorAuthority(): ExecutorStanding;
  /** Takes control for a start, where control is shared at all. */
  prepareGameplayStart(options: { shouldAbort: () => boolean }): Promise<{ ok: boolean; code: string }>;
  release(): Promise<unknown>;
};

export type AuthorityLossDeps = {
  runtimeState: Pick<RuntimeState, 'setLastErrorMessage'>;
  stop: (reason: string | null) => Promise<unknown>;
  tellOwner: () => void;
};

const log = createLogger('EXECUTOR', '⛔');

/** A start goes on only with control of the account. */
export function createExecutorStart(executor: Pick<ExecutorAuthority, 'prepareGameplayStart'>): AuthorizeStart {
  return async (options) => {
    const { ok, code } = await executor.prepareGameplayStart(options);
    if (ok) return { ok };
    return { ok, code: notHeld(code), log: `⛔ EXECUTOR | ${code} Gameplay automation will not start on this device.` };
  };
}

/** A start also learns which world the workspace plays in: the lobby is about to ask. */
export function withWorldKnownAtStart<Executor extends ExecutorAuthority>(
  executor: Executor,
  worldBinding: { refresh(): Promise<void> },
): Executor {
  const prepareGameplayStart: ExecutorAuthority['prepareGameplayStart'] = async (options) => {
    const [outcome] = await Promise.all([executor.prepareGameplayStart(options), worldBinding.refresh()]);
    return outcome;
  };
  return { ...executor, prepareGameplayStart };
}

/** Resolves when the bot has stopped: only then may another device be sure to play alone. */
export function createAuthorityLossHandler({ runtimeState, stop, tellOwner }: AuthorityLossDeps) {
  return async function onAuthorityLost({ code, isIntended }: AuthorityLoss): Promise<void> {
    log.error(`${code} Gameplay stops now; another device may hold control of this account.`, '⛔');
    runtimeState.setLastErrorMessage(notHeld(code));
    if (!isIntended) tellOwner();
    await stop(isIntended ? null : notHeld(code));
  };
}

function notHeld(code: string): string {
  return `${GAMEPLAY_AUTHORIZATION_CODE.EXECUTOR_NOT_HELD}:${code}`;
}
