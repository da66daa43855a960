/*
 * Turns decisions, hover refreshes and simulator runs into single log lines, with parts divided by
 * " | ". The functions only build text; writing it is up to the caller. Missing figures, empty
 * code lists, coordinates and verdicts go through small shared helpers, so they look alike in
 * every line.
 */
import type { Coordinates } from '../../../utils/worldMap.ts';
import { totalAnimals } from '../combat/animals.ts';
import { SIEVE_MIN_MODEL_MARGIN, SIM_RUN_VERDICT, SIM_RUNS_PER_CYCLE } from '../decision/decisionCodes.ts';
import type { HoverRefreshResult } from '../oases/hoverRefresh.ts';
import { VERDICT } from '../state/decisionState.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';

/**
 * Only null and undefined become "N.A."; a loss of 0 is printed as 0.
 */
const shown = (value: number | string | null | undefined) => value ?? 'N.A.';
/**
 * An empty list joins to an empty text, which `||` replaces with a dash.
 */
const listed = (codes: readonly string[]) => codes.join(',') || '-';

/**
 * Two places give "(3|-7) (4|0)"; no places give an empty text.
 */
export function placesText(...places: readonly Coordinates[]): string {
  return places.map(({ x, y }) => `(${x}|${y})`).join(' ');
}

export function decisionLogLine(decision: OasisDecision): string {
  const { mode, reasons, warnings, liveBlockers, liveGate, estimate } = decision;
  const numbers = `loss ${shown(estimate?.expectedHealthLossPoints)} pts, reward ${shown(estimate?.rewardTotal)}`;
  // The gate's part is spread in, so a decision without a gate verdict has no such part instead of
  // an empty one. When the gate refuses, its blockers are listed.
  return [
    `${mode} decision: ${verdictText(decision)}`,
    `reasons: ${listed(reasons)}`,
    `warnings: ${listed(warnings)}`,
    `live blockers: ${listed(liveBlockers)}`,
    ...(liveGate ? [`live gate: ${liveGate.allowed ? 'allowed' : listed(liveGate.blockers)}`] : []),
    `estimate: ${estimate ? numbers : 'N.A.'}`,
  ].join(' | ');
}

export function plannedCycleLogLine({ mode, warnings }: OasisDecision, candidates: readonly Coordinates[]): string {
  const next = `game simulator next for ${placesText(...candidates)}`;
  return `${mode} decision: ${next} | model margin ≥ ${SIEVE_MIN_MODEL_MARGIN} | warnings: ${listed(warnings)}`;
}

export function hoverLogLine(targets: readonly Coordinates[], result: HoverRefreshResult): string {
  const { hovers, observed, unresolved, moves, code, reason } = result;
  const counts = `hovers ${hovers} | tiles ${observed} | still stale ${unresolved} | moves ${moves}`;
  // Without a code this reads "N.A."; a reason follows in brackets only if there is one.
  const stop = `${shown(code)}${reason ? ` (${reason})` : ''}`;
  return `oasis hover refresh: ${placesText(...targets)} | ${counts} | stopped: ${stop}`;
}

/**
 * `game` and `model` may be missing or have gaps, so each figure is read on its own and falls back
 * to "N.A.".
 */
export function simulatorRunLogLine(run: SimulatorRunRecord, runIndex: number): string {
  const { verdict, reasons, game, model } = run;
  const head = `simulator ${placesText(run)}:`;
  // `runIndex` is printed as given, with nothing added, so the caller decides where the count
  // starts.
  const tail = `run ${runIndex}/${SIM_RUNS_PER_CYCLE}`;
  // Returns early: a refused run shows its reasons and no fight figures.
  if (verdict === SIM_RUN_VERDICT.REFUSED) return `${head} refused ${reasons.join(',') || 'N.A.'} | ${tail}`;
  const byGame = [
    `game attack ${shown(game?.attack)} vs defence ${shown(game?.defence)}`,
    `margin ${shown(game?.margin)}`,
    `loss ${shown(game?.lossPoints)} (${shown(game?.healthBefore)}→${shown(game?.healthAfter)})`,
    `kills ${shown(game?.kills && totalAnimals(game.kills))}`,
  ].join(', ');
  const byModel = `model attack ${shown(model?.attack)}, defence ${shown(model?.defence)}, loss ${shown(model?.lossPoints)}`;
  const outcome = verdict === SIM_RUN_VERDICT.PASS ? 'PASS' : `REJECT ${reasons.join(',')}`;
  return `${head} ${byGame} | ${byModel} | ${outcome} | ${tail}`;
}

/**
 * For the decision after its simulator runs: the loss is labelled as the game's, so `decision`
 * must already carry the estimate taken from there.
 */
export function cycleLogLine(decision: OasisDecision, code: string): string {
  const { mode, reasons, estimate, farmListUnproven } = decision;
  return [
    `${mode} decision on the game simulator: ${verdictText(decision)}`,
    `reasons: ${listed(reasons)}`,
    `game loss ${shown(estimate?.expectedHealthLossPoints)}`,
    code,
    ...(farmListUnproven ? ['farm list not proven (dry-run, no tile read)'] : []),
  ].join(' | ');
}

/**
 * Any verdict other than `WOULD_SEND` reads as NO_GO. The target is added in both cases if there
 * is one.
 */
function verdictText({ verdict, target }: OasisDecision): string {
  return `${verdict === VERDICT.WOULD_SEND ? 'WOULD_SEND' : 'NO_GO'}${target ? ` ${placesText(target)}` : ''}`;
}
