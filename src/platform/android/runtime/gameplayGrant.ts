/*
 * Decides whether the bot may play on this phone, and takes or gives back the control that playing
 * requires. A start first acquires control, then checks that it is really held, and then asks the
 * gate, which combines the shared decision with the same check. The composition is looked up on
 * each call and not captured, so the grant can be created before the bot exists. Checks that throw
 * count as refusals.
 */
import { GAMEPLAY_AUTHORIZATION_CODE } from '../../../application/gameplayGate.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { HostedComposition } from './hostedComposition.ts';

/** A phone plays only with a lease: where a desktop may play alone, it may not. */
export type GameplayGrant = {
  gameplayGate(): AndroidGameplayDecision;
  /** Takes control for a start, and gives it back at once where the gate then refuses. */
  prepareGameplayStart(options: { shouldAbort: () => boolean }): Promise<{ ok: boolean; code: string }>;
  /** Never fails: a lease that can't be given back lapses. */
  releaseControl(): Promise<void>;
};

type AndroidGameplayDecision = Readonly<{
  allowed: boolean;
  code: string;
  detail: string | null;
  userInterfaceAvailable: true;
}>;

export type GameplayGrantDeps = { getComposition(): HostedComposition | null; isPackaged(): boolean };

export const ANDROID_COMPOSITION_CODE = {
  NOT_CONFIGURED: 'android-composition-not-configured',
  NOT_PACKAGED: 'android-composition-not-packaged',
  COMPOSITION_FAILED: 'android-composition-failed',
  GATE_FAILED: 'android-composition-gate-failed',
  EXECUTOR_GRANT_REQUIRED: 'android-executor-grant-required',
} as const;

const CODE = ANDROID_COMPOSITION_CODE;

export function createGameplayGrant({ getComposition, isPackaged }: GameplayGrantDeps): GameplayGrant {
  return {
    gameplayGate,
    releaseControl,
    // The two early checks come before control is requested, so their refusals have nothing to
    // give back. A refusal by the gate does, and the lease is released before the answer.
    async prepareGameplayStart(options) {
      const composition = getComposition();
      if (!composition) return { ok: false, code: CODE.NOT_CONFIGURED };
      if (!isPackaged()) return { ok: false, code: CODE.NOT_PACKAGED };
      const control = await composition.executorAuthority.prepareGameplayStart(options);
      if (!control.ok) return notHeld(control.code);
      // The successful answer isn't taken on its own: the authority is read again, because control
      // may be gone by the time the request returns.
      if (!holdsControl()) return notHeld(CODE.EXECUTOR_GRANT_REQUIRED);
      const { allowed, code } = gameplayGate();
      if (!allowed) await releaseControl();
      return { ok: allowed, code };
    },
  };

  function gameplayGate(): AndroidGameplayDecision {
    const composition = getComposition();
    if (!composition) return refusal(CODE.NOT_CONFIGURED);
    // Only a packaged root refuses a developer's control plane and keys.
    if (!isPackaged()) return refusal(CODE.NOT_PACKAGED);
    const decision = readOr(composition.platformAccess.authorizeGameplayStartCommand, refusal(CODE.GATE_FAILED));
    // The shared decision can allow play without a lease, and that case is turned into a refusal
    // here. A decision that already refuses passes through with its own code and detail.
    return decision.allowed && !holdsControl() ? refusal(CODE.EXECUTOR_GRANT_REQUIRED) : decision;
  }

  function holdsControl(): boolean {
    // No composition, a missing value and a throw all come out as false.
    return readOr(() => getComposition()?.executorAuthority.getExecutorAuthority().hasAuthority === true, false);
  }

  async function releaseControl(): Promise<void> {
    // With no composition the list holds undefined, which settles at once; a rejected release is
    // swallowed, so cleanup can go on after it.
    await Promise.allSettled([getComposition()?.executorAuthority.release()]);
  }
}

function refusal(code: string): AndroidGameplayDecision {
  return Object.freeze({ allowed: false, code, detail: null, userInterfaceAvailable: true });
}

/**
 * Puts the shared code in front and keeps the cause behind the colon, as in `<shared
 * code>:android-executor-grant-required`.
 */
function notHeld(code: string) {
  return { ok: false, code: `${GAMEPLAY_AUTHORIZATION_CODE.EXECUTOR_NOT_HELD}:${code}` };
}
