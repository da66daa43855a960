/*
 * Runs one bot at a time through start and stop, and keeps the device's resources in step with it.
 * A start passes the preflight, arms the device and then trusts the bot's lifecycle state, rather
 * than the promise it awaited, to say whether the run began. A stop may overtake a start: it
 * stands down, stops the bot, gives back the lease and then waits for that start to finish. The
 * `starting` and `stopping` promises are the locks that turn other calls away as busy, while a
 * state change outside both is treated as a run that ended by itself.
 */
import type { LifecycleState } from '../../../application/runtimeState.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { PagePowerPolicy, PowerCounters } from '../browser/pagePowerPolicy.ts';
import { log } from '../log.ts';
import type { GameLoginCredentialStore, GameLoginStatus } from '../secrets/gameLoginStore.ts';
import type { AndroidComposition } from './androidComposition.ts';
import { createArming } from './arming.ts';
import type { BotControls, HostedComposition } from './hostedComposition.ts';
import { type PreflightDeps, runPreflight } from './preflight.ts';
import { ANDROID_RUNTIME_CODE as CODE } from './runtimeCodes.ts';
import type { AndroidWorkers } from './workers.ts';

/** How the app starts and stops the bot. Whenever it doesn't play, it holds neither the page nor the lease. */
export type AndroidRuntime = Readonly<{
  start(): Promise<RuntimeOutcome>;
  stop(options?: { stopServices?: boolean }): Promise<RuntimeOutcome>;
  /** Stops the bot and its services, whatever is under way. */
  close(): Promise<unknown>;
  status(): AndroidRuntimeStatus;
  isActive(): boolean;
  isStopRequested(): boolean;
  /** Whether it is in the game and knows its villages. */
  isWorking(): boolean;
  /** Hears of a run that ended without being asked to. */
  onRunEnded(listener: () => void): () => void;
}>;

/** The state is there once something was tried. */
export type RuntimeOutcome = Readonly<{ ok: boolean; code: string | null; state?: LifecycleState }>;

export type AndroidRuntimeStatus = Readonly<
  Omit<AndroidWorkers, 'isAndroidWorkerAllowed'> & {
    state: LifecycleState;
    armed: boolean;
    transition: 'starting' | 'stopping' | null;
    gameLogin: GameLoginStatus;
    pagePower: PowerCounters & { installed: boolean; idledByPolicy: boolean };
    lifecycle: unknown;
  }
>;

export type AndroidRuntimeDeps = PreflightDeps & {
  androidComposition: AndroidComposition;
  browserRuntime: { isStarted(): boolean };
  power: Omit<PagePowerPolicy, 'prepare'>;
  credentialStore: Pick<GameLoginCredentialStore, 'read' | 'describe'>;
  workers: AndroidWorkers;
};

/**
 * In these states no run is going on. A failed run counts as idle, which is what lets Start work
 * again after an error.
 */
const LIFECYCLE_IDLE_STATES: readonly LifecycleState[] = ['stopped', 'error', 'auth-failed'];

export function createAndroidRuntime(deps: AndroidRuntimeDeps): AndroidRuntime {
  const { androidComposition, browserRuntime, power, credentialStore } = deps;
  // The predicate is taken out because the rest is spread into the status, which is sent to the
  // app as data.
  const { isAndroidWorkerAllowed: _, ...allowlists } = deps.workers;
  const arming = createArming(deps);
  const runEnded = createListeners<[]>();
  // Stays null until a preflight first succeeds and is then kept for good, since the controls are
  // handed out in exchange for the policy, which is accepted once.
  let bot: BotControls | null = null;
  let starting: Promise<RuntimeOutcome> | null = null;
  let stopping: Promise<RuntimeOutcome> | null = null;

  const getState = () => bot?.getLifecycleState() ?? 'stopped';
  // A stop that overtakes a start is reported as stopping, though both promises are set.
  const getTransition = () => (stopping ? 'stopping' : starting && 'starting');
  const isActive = () => arming.isArmed() || getTransition() !== null || !LIFECYCLE_IDLE_STATES.includes(getState());

  return Object.freeze<AndroidRuntime>({
    stop,
    isActive,
    onRunEnded: runEnded.add,
    // Standing down is enough to make this true, so it already holds while the bot is still
    // closing its page. It is also true before the first start.
    isStopRequested: () => !arming.isArmed(),
    isWorking: () => arming.isArmed() && getState() === 'running' && bot?.isVillagesReady() === true,
    async start() {
      // Nothing is awaited between this check and the assignment of `starting`, so of two starts
      // in the same tick the second finds the first and is busy.
      if (getTransition()) return { ok: false, code: CODE.BUSY };
      if (isActive()) return { ok: false, code: CODE.ALREADY_ACTIVE };
      const clearance = runPreflight(deps, bot);
      if (!clearance.ok) return clearance;
      // Subscribes on the first clearance alone. Later ones return the same controls, and a second
      // listener would report each ended run twice.
      if (!bot) clearance.bot.onTransition(noteState);
      bot = clearance.bot;
      starting = beginRun(bot, clearance.access).finally(() => {
        starting = null;
      });
      return starting;
    },
    async close() {
      // Without this wait, `stop` would answer busy and the services would be left running.
      await stopping;
      return stop({ stopServices: true });
    },
    status: () => ({
      state: getState(),
      armed: arming.isArmed(),
      transition: getTransition(),
      ...allowlists,
      gameLogin: credentialStore.describe(),
      pagePower: { installed: power.isInstalled(), idledByPolicy: power.isIdledByPolicy(), ...power.counters() },
      lifecycle: readOr(() => androidComposition.getComposition()?.buildSanitizedLifecycleStatus() ?? null, null),
    }),
  });

  async function stop({ stopServices = false } = {}): Promise<RuntimeOutcome> {
    if (stopping) return { ok: false, code: CODE.BUSY };
    stopping = endRun(stopServices).finally(() => {
      stopping = null;
    });
    return stopping;
  }

  // A throw is logged and not passed on; the outcome comes from the state. A bot that rejects
  // before it has moved gives the code `stopped`, a refused login gives `auth-failed`.
  async function beginRun(controls: BotControls, access: HostedComposition['platformAccess']): Promise<RuntimeOutcome> {
    try {
      androidComposition.resumeServices();
      arming.arm(access);
      await controls.start();
    } catch (error) {
      log.error(`runtime start failed: ${safeErrorMessage(error)}`);
    }
    // Read before the cleanup, because stopping the bot below can change the state and hide why
    // the start failed.
    const state = getState();
    if (state === 'running') return { ok: true, code: null, state };

    arming.disarm();
    // A failed start can leave its page open, and the bot is asked to stop just for that.
    if (browserRuntime.isStarted()) await attempt('stop after a failed start', controls.stop);
    await androidComposition.releaseControl();
    return { ok: false, code: state, state };
  }

  // The order matters: standing down makes a stop visible at once, the lease goes back even if the
  // bot's stop failed, and the final `disarm` waits until no step needs the page awake or the
  // login.
  async function endRun(stopServices: boolean): Promise<RuntimeOutcome> {
    arming.standDown();
    // With no bot yet there is nothing to stop and the step succeeds, so a stop before the first
    // start is answered with ok.
    const hasStopped = await attempt('runtime stop', () => bot?.stop());
    await androidComposition.releaseControl();
    // The overtaken start does its own cleanup; waiting for it keeps a new start out until both
    // are over.
    await starting;
    const isQuiet = !stopServices || (await attempt('runtime stop', androidComposition.stop));
    arming.disarm();
    const state = getState();
    // A bot whose stop resolves but leaves it in `error` counts as a failed stop.
    const ok = hasStopped && isQuiet && state === 'stopped';
    return { ok, code: ok ? null : CODE.STOP_FAILED, state };
  }

  /** A failed worker, a crashed page or a lost lease: the run gives back its page and its lease itself. */
  function noteState(state: LifecycleState): void {
    // During a start or a stop, `beginRun` and `endRun` clean up themselves. Disarming precedes
    // the notice, so listeners that read the status see an unarmed device.
    if (getTransition() || !arming.isArmed() || !LIFECYCLE_IDLE_STATES.includes(state)) return;
    arming.disarm();
    runEnded.notify();
  }
}

/**
 * Awaiting inside the `try` catches a synchronous throw as well as a rejection, so one failed step
 * doesn't keep the later ones from running.
 */
async function attempt(what: string, step: () => unknown): Promise<boolean> {
  try {
    await step();
    return true;
  } catch (error) {
    log.warn(`${what} failed: ${safeErrorMessage(error)}`);
    return false;
  }
}
