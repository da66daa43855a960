import type { ModuleKey } from '../application/moduleSwitches.ts';
import { asFilledText, asFiniteNumber, asRecord, fieldsOf, type JsonRecord } from '../utils/readers.ts';

/** When a command may run, and how its answer reads. */
export type CommandRules = {
  /** The game page. */
  needsPage?: true;
  /** The village list of this run. */
  needsVillages?: true;
  /** It acts in the game at once and spends troops or gold. */
  needsGameplay?: true;
  /** It only looks. */
  allowedInInspection?: true;
  allowedWhileStopping?: true;
  /** Reads what the module answers. */
  judge: (answer: unknown) => CommandVerdict;
};

export type CommandVerdict = { success: true; result: unknown } | CommandRefusal;

export type CommandRefusal = {
  success: false;
  reason: string;
  /** When a retry may succeed. */
  retryAtMs?: number;
  /** The module's own record. */
  result?: unknown;
  /** What the gold budget says. */
  decision?: unknown;
  /** What the workspace holds, when somebody else was quicker. */
  current?: unknown;
};

export type ControlCommandName = keyof typeof CONTROL_COMMANDS;

export const STOP_ALL_COMMAND = 'automation.stop-all';

/** Read-only unless it says otherwise: a new command is refused in inspection mode until it is known only to look. */
export const CONTROL_COMMANDS = Object.freeze({
  'farm.toggle': { needsPage: true, judge: take },
  'farm.run-now': { needsPage: true, needsGameplay: true, judge: judgeRun },
  'farm.strategy.roi': { allowedWhileStopping: true, judge: take },
  'farm.strategy.bounty': { allowedWhileStopping: true, judge: take },
  'farm.strategy.hybrid': { allowedWhileStopping: true, judge: take },
  'build.toggle': { judge: take },
  'build.snapshot.refresh': { needsPage: true, allowedInInspection: true, judge: judgeBuildRefresh },
  'villageOverview.refresh': { needsPage: true, allowedInInspection: true, judge: judgeRefresh },
  'villages.capital.refresh': { needsPage: true, needsVillages: true, allowedInInspection: true, judge: judgeRefresh },
  'military.toggle': { judge: take },
  'hero.toggle': { judge: take },
  'sendAll.toggle': { judge: take },
  'autoDodge.toggle': { needsPage: true, judge: take },
  'npcExchange.run-now': { needsPage: true, needsVillages: true, needsGameplay: true, judge: judgeNpcRun },
  'npcExchange.auto.toggle': { judge: take },
  'market.run-now': { needsPage: true, needsVillages: true, judge: judgeMarketRun },
  [STOP_ALL_COMMAND]: { judge: judgeWorkspaceChange },
} as const satisfies Record<string, CommandRules>);

/** The switches that belong to the workspace where there is a shared one. */
export const SHARED_TOGGLE_MODULE: { readonly [Name in ControlCommandName]?: ModuleKey } = Object.freeze({
  'farm.toggle': 'farm',
  'build.toggle': 'build',
  'military.toggle': 'military',
  'hero.toggle': 'hero',
  'autoDodge.toggle': 'autoDodge',
  'npcExchange.auto.toggle': 'npc',
});

export function isControlCommand(name: string): name is ControlCommandName {
  return Object.hasOwn(CONTROL_COMMANDS, name);
}

export function refuseCommand(
  reason: unknown,
  details: Omit<CommandRefusal, 'success' | 'reason'> = {},
): CommandRefusal {
  return { success: false, reason: asFilledText(reason) ?? 'command-failed', ...details };
}

function take(result: unknown): CommandVerdict {
  return { success: true, result };
}

function judgeRun(answer: unknown): CommandVerdict {
  const { accepted, reason, result, retryAtMs } = readAnswer(answer);
  return accepted === true ? take(result) : refuseCommand(reason, retryOf(retryAtMs));
}

function judgeNpcRun(answer: unknown): CommandVerdict {
  const { accepted, reason, decision = null, snapshot, retryAtMs } = readAnswer(answer);
  return accepted === true ? take(snapshot) : refuseCommand(reason, { decision, ...retryOf(retryAtMs) });
}

function judgeMarketRun(answer: unknown): CommandVerdict {
  const { accepted, reason, result = null, retryAtMs } = fieldsOf(answer);
  return accepted === true ? take(result) : refuseCommand(reason, { result, ...retryOf(retryAtMs) });
}

function judgeBuildRefresh(answer: unknown): CommandVerdict {
  const { ok, reason, retryAtMs } = readAnswer(answer);
  return ok === true ? take(answer) : refuseCommand(reason, retryOf(retryAtMs));
}

function judgeRefresh(answer: unknown): CommandVerdict {
  const { ok, reason } = readAnswer(answer);
  return ok === true ? take(answer) : refuseCommand(reason, { result: answer });
}

export function judgeWorkspaceChange(answer: unknown): CommandVerdict {
  const { ok, code, current = null } = fieldsOf(answer);
  return ok === true ? take(answer) : refuseCommand(code, { current });
}

function readAnswer(answer: unknown): JsonRecord {
  const record = asRecord(answer);
  if (!record) throw new Error('the module gave no answer');
  return record;
}

function retryOf(retryAtMs: unknown): { retryAtMs?: number } {
  const time = asFiniteNumber(retryAtMs);
  return time === null ? {} : { retryAtMs: time };
}
