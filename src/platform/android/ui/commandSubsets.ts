/*
 * Decides which control commands a phone may give and runs them. A name must be in one of the
 * subsets, the composition must exist, and the subset's worker must be allowed; commands that
 * start a run at once also need the gameplay policy's consent. Stopping everything takes its own
 * path, past the worker and policy checks. Refusals are returned as results.
 */
import type { CommandObject } from '../../../control/commandObjectTypes.ts';
import { type ControlCommandName, refuseCommand, STOP_ALL_COMMAND } from '../../../control/controlCommands.ts';
import { asRecord, oneOf } from '../../../utils/readers.ts';
import { refusal } from '../../../utils/results.ts';
import type { UiModule } from './served.ts';
import { answer, gameplayRefusalCode, MODULE_OFF_CODE, UI_COMMAND_CODE, type UiCall, type UiResult } from './uiCall.ts';

/**
 * `runNow` names the one command of the subset that the gameplay policy can refuse; toggles pass
 * without that check.
 */
type Subset = { worker: UiModule; names: readonly ControlCommandName[]; runNow?: ControlCommandName };

/** No other command can be reached from a phone. */
const COMMAND_SUBSETS: readonly Subset[] = [
  {
    worker: 'farm',
    runNow: 'farm.run-now',
    names: [
      'farm.toggle',
      'farm.run-now',
      'farm.strategy.roi',
      'farm.strategy.bounty',
      'farm.strategy.hybrid',
      'sendAll.toggle',
      STOP_ALL_COMMAND,
    ],
  },
  { worker: 'npcExchange', runNow: 'npcExchange.run-now', names: ['npcExchange.auto.toggle', 'npcExchange.run-now'] },
  { worker: 'hero', names: ['hero.toggle'] },
];

export async function executeSubsetCommand(call: UiCall): Promise<UiResult> {
  const [asked, options] = call.args;
  const subset = COMMAND_SUBSETS.find(({ names }) => oneOf(names)(asked));
  const name = subset && oneOf(subset.names)(asked);
  if (!subset || !name) return answer(refuseCommand(UI_COMMAND_CODE.COMMAND_NOT_SUPPORTED));
  const commands = call.androidComposition.getComposition()?.commandObject;
  if (!commands) return refusal(UI_COMMAND_CODE.NOT_READY);
  // Comes before the worker check: the name is listed under `farm`, but must also work in a build
  // without that worker.
  if (name === STOP_ALL_COMMAND) return answer(await stopAllAutomation(call, commands));

  if (!call.workers.isAndroidWorkerAllowed(subset.worker)) return answer(refuseCommand(MODULE_OFF_CODE[subset.worker]));
  const obstacle = name === subset.runNow && gameplayRefusalCode(call);
  if (obstacle) return answer(refuseCommand(obstacle));
  // Nothing else from `options` is passed on, and only an exact `true` counts as a confirmation.
  const isConfirmed = name === 'npcExchange.run-now' && asRecord(options)?.confirmed === true;
  return answer(await commands.executeCommand(name, isConfirmed ? { confirmed: true } : {}));
}

/** The run ends first: the switches may have to go through the workspace, and the lease must not wait for that. */
async function stopAllAutomation({ runtime, reportStatus }: UiCall, commands: CommandObject) {
  const { ok, code, state = null } = await runtime.stop();
  // A rejection becomes a refusal, so the status is still reported and the caller gets a result.
  const switched = await commands.executeCommand(STOP_ALL_COMMAND, {}).catch(() => refuseCommand(null));
  reportStatus();
  // The runtime's code goes first. If the run ended without one but the switches were refused,
  // `success` is false and the reason is theirs.
  const reason = code ?? (switched.success ? null : switched.reason);
  return { success: ok && switched.success, command: STOP_ALL_COMMAND, reason, modulesOff: switched.success, state };
}
