/*
 * Decides whether a control command may run now, runs it, and turns its outcome into a success
 * with a fresh status snapshot or into a refusal. The gates come in a fixed order: known name,
 * inspection mode, workspace switches, then lifecycle, gameplay, lock, page and villages. Stop All
 * and shared module toggles branch off before the lifecycle gate, so they work while the bot is
 * stopped. All paths that run something meet in attempt, which owns the lock and catches
 * exceptions.
 */
import type { GameplayDecision } from '../application/gameplayGate.ts';
import type { InspectionPolicy } from '../application/inspectionPolicy.ts';
import type { ModuleKey } from '../application/moduleSwitches.ts';
import type { RuntimeState } from '../application/runtimeState.ts';
import {
  isSharedOperationalControlActive,
  type SharedOperationalState,
} from '../application/sharedOperationalState.ts';
import { createLogger } from '../logging/logger.ts';
import { safeErrorMessage } from '../utils/errors.ts';
import type { GamePage } from '../utils/gamePage.ts';
import type { JsonRecord } from '../utils/readers.ts';
import { readOr } from '../utils/readOr.ts';
import {
  CONTROL_COMMANDS,
  type CommandRefusal,
  type CommandRules,
  type CommandVerdict,
  type ControlCommandName,
  isControlCommand,
  judgeWorkspaceChange,
  refuseCommand,
  SHARED_TOGGLE_MODULE,
  STOP_ALL_COMMAND,
} from './controlCommands.ts';

export type ControlCommandResult<Snapshot> =
  { success: true; command: ControlCommandName; result: unknown; snapshot: Snapshot } | CommandRefusal;

/** The one door through which module switches, run-now actions, refreshes and Stop All reach the back end. */
export type CommandDispatcher<Snapshot> = {
  /** One command at a time; another one is refused, never queued. */
  executeControlCommand(commandName: string, options?: JsonRecord): Promise<ControlCommandResult<Snapshot>>;
};

/** What each command does. The page is there for the commands that need it. */
export type CommandRunners = {
  /**
   * A command may be listed without having a runner; on the ordinary path it is then refused as
   * command-failed.
   */
  readonly [Name in ControlCommandName]?: (page: GamePage | null, options: CommandOptions) => unknown;
};

export type CommandOptions = {
  /**
   * Handed on as it was received, without a check of its type.
   */
  villageId: unknown;
  /** The owner was asked and agrees. */
  confirmed: boolean;
};

export type CommandDispatcherDeps<Snapshot> = {
  runtimeState: Pick<RuntimeState, 'getLifecycleState' | 'isVillagesReady'>;
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly' | 'refuseControlCommand'>;
  authorizeGameplay: () => Pick<GameplayDecision, 'allowed' | 'code'>;
  getActiveControlPage: () => GamePage | null;
  buildControlStatusSnapshot: () => Snapshot;
  commands: CommandRunners;
  sharedOperationalState: SharedOperationalState;
};

const log = createLogger('CONTROL UI', '❌');

export function createCommandDispatcher<Snapshot>({
  runtimeState,
  inspectionPolicy,
  authorizeGameplay,
  getActiveControlPage,
  buildControlStatusSnapshot,
  commands,
  sharedOperationalState: shared,
}: CommandDispatcherDeps<Snapshot>): CommandDispatcher<Snapshot> {
  // One lock for all callers of this dispatcher. There is no await between reading it and setting
  // it in attempt, so two commands can't both find it free.
  let isInFlight = false;

  return {
    async executeControlCommand(name, { villageId, confirmed } = {}) {
      if (!isControlCommand(name)) return refuseCommand('unknown-command');
      const rules: CommandRules = CONTROL_COMMANDS[name];
      if (!rules.allowedInInspection && inspectionPolicy.isReadOnly()) return inspectionPolicy.refuseControlCommand();
      // Only wraps the call, so nothing runs until a later step has passed its gates. Comparing
      // with true keeps values such as 'true' or 1 from counting as consent.
      const run = (page: GamePage | null) => commands[name]?.(page, { villageId, confirmed: confirmed === true });

      // Which modules are wanted can change whether or not the bot runs.
      if (name === STOP_ALL_COMMAND) return changeWorkspace(name, { disarms: true }, () => run(null));
      const module = SHARED_TOGGLE_MODULE[name];
      // If asking about shared control throws, the toggle counts as local and goes through the
      // ordinary gates below.
      if (module && readOr(() => isSharedOperationalControlActive(shared), false)) return toggleShared(name, module);

      const refusal = refusalNow(rules);
      if (refusal) return refuseCommand(refusal);
      const page = getActiveControlPage();
      if (rules.needsPage && !page) return refuseCommand('no-active-page');
      if (rules.needsVillages && !runtimeState.isVillagesReady()) return refuseCommand('villages-not-ready');
      if (!commands[name]) return refuseCommand('command-failed');
      // The runner's answer is awaited and then judged by the command's own rule, both inside
      // attempt, so an exception from either ends as command-failed.
      return attempt(name, { isExclusive: true }, async () => rules.judge(await run(page)));
    },
  };

  // Gives the first reason against running, or null. Stopping is accepted only for commands marked
  // for it, and the lock is asked last, so a stopped bot answers bot-not-ready even while a
  // command is in flight.
  function refusalNow({ allowedWhileStopping, needsGameplay }: CommandRules): string | null {
    const state = runtimeState.getLifecycleState();
    if (state !== 'running' && !(state === 'stopping' && allowedWhileStopping)) return 'bot-not-ready';
    if (needsGameplay) {
      // A gate that throws counts as a refusal with its own code, never as permission.
      const { allowed, code } = readOr(authorizeGameplay, { allowed: false, code: 'gameplay-gate-unavailable' });
      if (!allowed) return code;
    }
    return isInFlight ? 'command-in-progress' : null;
  }

  function toggleShared(name: ControlCommandName, module: ModuleKey): Promise<ControlCommandResult<Snapshot>> {
    // If the question itself fails, the toggle is treated as switching on and has to respect the
    // lock. A disarming toggle sets the module to false outright, so the request can't turn it on.
    return readOr(() => shared.toggleDisarms(module), false)
      ? changeWorkspace(name, { disarms: true }, () => shared.setModule(module, false))
      : changeWorkspace(name, { disarms: false }, () => shared.toggleModule(module));
  }

  /** Switching off is never held up by a command in flight. */
  async function changeWorkspace(
    name: ControlCommandName,
    { disarms }: { disarms: boolean },
    change: () => unknown,
  ): Promise<ControlCommandResult<Snapshot>> {
    if (!disarms && isInFlight) return refuseCommand('command-in-progress');
    // A disarming change runs without taking the lock, so it neither waits for a running command
    // nor blocks the next one.
    return attempt(name, { isExclusive: !disarms }, async () => judgeWorkspaceChange(await change()));
  }

  async function attempt(
    command: ControlCommandName,
    { isExclusive }: { isExclusive: boolean },
    run: () => Promise<CommandVerdict>,
  ): Promise<ControlCommandResult<Snapshot>> {
    if (isExclusive) isInFlight = true;
    try {
      const verdict = await run();
      if (!verdict.success) return verdict;
      // The snapshot is built after the command has finished, so it can show its effect. It is
      // still inside the try: if building it throws, the answer is command-failed although the
      // command ran.
      return { success: true, command, result: verdict.result, snapshot: buildControlStatusSnapshot() };
    } catch (error) {
      log.error(`Command "${command}" failed: ${safeErrorMessage(error)}`);
      return refuseCommand('command-failed');
    } finally {
      // Only the holder releases the lock. Without the condition, a Stop All during a farm run
      // would free it while that run goes on.
      if (isExclusive) isInFlight = false;
    }
  }
}
