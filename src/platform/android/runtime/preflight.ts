/*
 * Checks before each start that the bot is composed and really uses this host's browser and page
 * guard, and obtains its controls. The first successful pass installs the phone's gameplay policy
 * and gets the controls in return; later passes repeat the checks but reuse the controls they are
 * given. The policy outlives the preflight: the bot calls it during a run to get permission, to
 * filter workers and to time its live status.
 */
import type { GameplayPolicy } from '../../../application/platformGameplay.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { AndroidComposition } from './androidComposition.ts';
import type { BotControls, HostedComposition } from './hostedComposition.ts';
import { ANDROID_RUNTIME_CODE as CODE } from './runtimeCodes.ts';
import type { AndroidWorkers } from './workers.ts';

export type PreflightDeps = {
  androidComposition: Pick<AndroidComposition, 'getComposition' | 'prepareGameplayStart'>;
  browserRuntime: unknown;
  workers: Pick<AndroidWorkers, 'isAndroidWorkerAllowed'>;
  isAdopted(browserRuntime: unknown): boolean;
  installedGuard(): unknown;
};

type Access = HostedComposition['platformAccess'];
type Clearance = { ok: true; access: Access; bot: BotControls } | { ok: false; code: string };

/** Whether the bot stands on this host's page and guard. The first pass trades the phone's policy for its controls. */
export function runPreflight(deps: PreflightDeps, known: BotControls | null): Clearance {
  const access = deps.androidComposition.getComposition()?.platformAccess;
  if (!access) return { ok: false, code: CODE.NOT_CONFIGURED };
  if (!deps.isAdopted(deps.browserRuntime)) return { ok: false, code: CODE.PLATFORM_RUNTIME_NOT_ADOPTED };
  // Compared by identity: an equally built guard from another instance is refused, because it
  // isn't the one the bot consults.
  if (deps.installedGuard() !== access.pageCoverGuard) return { ok: false, code: CODE.PAGE_COVER_GUARD_MISSING };
  // The policy can't be installed a second time, so a repeated call would be refused and block
  // each start after the first.
  if (known) return { ok: true, access, bot: known };

  const answer = access.configurePlatformGameplay(androidPolicy(deps, access));
  // The accepted answer is itself the set of controls. A refusal keeps its cause, as in
  // `android-runtime-gameplay-policy-refused:platform-gameplay-already-configured`.
  return answer.ok ? { ok: true, access, bot: answer } : { ok: false, code: `${CODE.POLICY_REFUSED}:${answer.code}` };
}

function androidPolicy({ androidComposition, workers }: PreflightDeps, access: Access): GameplayPolicy {
  return {
    // Runs when the bot starts and not during the preflight, so a start that fails the checks
    // above never asks for the lease.
    async authorizeStart(options) {
      const { ok, code } = await androidComposition.prepareGameplayStart(options);
      return ok ? { ok } : { ok, code, log: `⛔ ANDROID | ${code} Gameplay automation will not start on this device.` };
    },
    isWorkerAllowed: workers.isAndroidWorkerAllowed,
    // A failing check counts as no break, so live status goes on. The question isn't passive:
    // asking can also begin or end the shared break.
    isLiveStatusIntervalPaused: () => readOr(access.isOnLongBreak, false),
  };
}
