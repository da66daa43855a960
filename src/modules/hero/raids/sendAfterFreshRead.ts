/*
 * Takes a planned send from the fresh tile read to its end. While the dialog is open, a callback
 * decides on the new observation and asks the live gate whether to keep it open. A held dialog
 * leads to a second decision and the send itself; otherwise the refusal is published, and changed
 * animals may lead to a re-simulation. Every decision goes through one helper, which mixes the
 * pending send, the stored state and the fresh read.
 */
import { readOr } from '../../../utils/readOr.ts';
import { type DecisionInput, decideOasisRaid } from '../decision/decideOasisRaid.ts';
import { SIM_GATE_CODE } from '../decision/decisionCodes.ts';
import { evaluateLiveGate, type LiveGateVerdict } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import { closeHeldDialog, type FreshReadResult, readFreshOasis } from '../oases/freshRead.ts';
import type { FreshReadState } from '../oases/freshReadState.ts';
import { type CentreVillage, withOasis } from '../oases/oasisRegistry.ts';
import { homeScanProgress } from '../oases/scanProgress.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { PendingSendRecord } from '../state/simulatorCycle.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { sendFromHeldDialog } from './heldSend.ts';
import { publishOasisSkipped } from './oasisActivity.ts';
import { planResimulation } from './resimulation.ts';
import type { SendGateInput } from './sendStep.ts';
import { SEND_TASK_CODE as CODE, type SendTaskInputs, type SendTaskResult } from './sendTaskTypes.ts';

/** A send that may start, with the game in its home village. */
type PlannedSend = { inputs: SendTaskInputs; state: FreshReadState; pending: PendingSendRecord; home: CentreVillage };

/** Reads the target's tile once, decides anew on what it shows, and sends from that very dialog. */
export async function sendAfterFreshRead(send: PlannedSend): Promise<SendTaskResult> {
  const { inputs, state, pending, home } = send;
  const { tileSource, oasisSettings, store, shouldStop, now = Date.now } = inputs;
  const read = await readFreshOasis({
    tileSource,
    home,
    oasisSettings,
    state,
    store,
    now,
    shouldStop,
    target: { mapId: pending.mapId, x: pending.x, y: pending.y },
    // If deciding or asking the gate throws, the answer is false: the dialog is not held and the
    // raid takes the skip path.
    keepDialogOpen: (observation) => readOr(() => keepDialogForSend(send, observation), false),
  });

  // A yield or a stop code from the read wins over everything else, even when the dialog is held.
  const stop = read.yielded ?? read.stopCode;
  const result = stop ? { code: stop } : await (read.dialogHeld ? sendHeld(send, read) : skip(send, read));
  // Without a `send` no attempt was made, so a dialog may still be open and is closed here. After
  // an attempt the held send has already dealt with leaving the page.
  if (!result.send) await closeHeldDialog(tileSource, read);
  return { ...result, ...(read.halted && { halted: read.halted }) };
}

/**
 * The runs come from the state read at the start of the task, but the clock and the remaining time
 * are taken anew at each call. An input built earlier must not be reused for a later gate
 * question.
 */
export function sendGateInput({ live, now = Date.now }: SendTaskInputs, { runs }: FreshReadState): SendGateInput {
  return { ...live.gateInput(), runs, now: now(), remainingMs: live.remainingMs() };
}

/** Asked before the read is stored: it decides as if that had been done. */
function keepDialogForSend(send: PlannedSend, observation: TileObservation): boolean {
  // The observation is merged into the oases and the map id is marked as proven, because the
  // decision would otherwise rest on the state from before this read.
  const { oases } = withOasis(send.state.oasesState, observation, { scanVillage: send.home });
  return askGate(send, decide(send, { oases, world: { mapIdProven: true }, fresh: { ok: true, observation } })).allowed;
}

function skip(send: PlannedSend, { fresh }: FreshReadResult): SendTaskResult {
  const decision = decide(send, { fresh });
  publishOasisSkipped(decision, send.home.id);
  // This decision is stored nowhere: only here can the owner learn why it was a no-go.
  const blockers = [...new Set([...askGate(send, decision).blockers, ...decision.reasons])];
  // Changed animals are the one reason that can earn another simulator run. With any other set of
  // reasons the send ends as not allowed.
  if (!decision.reasons.includes(SIM_GATE_CODE.ANIMALS_CHANGED)) return { code: CODE.NOT_ALLOWED, blockers };
  const preSend = planResimulation(send.inputs.store, send.pending, fresh?.ok ? fresh.observation : null);
  return { code: SIM_GATE_CODE.ANIMALS_CHANGED, blockers, preSend };
}

async function sendHeld(send: PlannedSend, { fresh }: FreshReadResult): Promise<SendTaskResult> {
  const { inputs, state, home } = send;
  // A throw while deciding or collecting the gate input becomes null. The task then returns
  // without a `send`, and the caller closes the dialog.
  const decided = readOr(() => ({ decision: decide(send, { fresh }), gateInput: sendGateInput(inputs, state) }), null);
  if (!decided) {
    heroLog.info(`held send not started: ${CODE.STATE_WRITE_FAILED}`);
    return { code: CODE.STATE_WRITE_FAILED };
  }
  // The last stop check before the send starts; a check that throws counts as aborted. A yield
  // keeps its own code, because that code lets the task store the pending send again, while other
  // stops become blockers.
  const stop = readOr(inputs.live.sendShouldStop, TASK_STOP.ABORTED);
  if (stop) return stop === TASK_STOP.YIELDED ? { code: stop } : { code: CODE.NOT_ALLOWED, blockers: [stop] };

  const held = await sendFromHeldDialog(inputs, { ...decided, homeVillageId: home.id });
  if (!held.attempted) {
    publishOasisSkipped(decided.decision, home.id);
    return { code: CODE.NOT_ALLOWED, blockers: held.blockers };
  }
  // This comes before the yield check: a page that could not be left must be reported, and must
  // not lead to a second try.
  if (held.leaveFailed) return { code: CODE.LEAVE_FAILED, send: held.summary, leaveFailed: true };
  return { code: held.yieldBeforeConfirm ? TASK_STOP.YIELDED : CODE.DONE, send: held.summary };
}

/**
 * `read` is spread last on purpose, so that its `oases` and `world` replace those of the stored
 * state.
 */
function decide({ inputs, state, pending, home }: PlannedSend, read: Partial<DecisionInput>): OasisDecision {
  const { mode, oasisSettings, combat, autoDodge, now = Date.now } = inputs;
  return decideOasisRaid({
    mode,
    combat,
    now: now(),
    settings: oasisSettings,
    autoDodge: autoDodge(),
    ...pending.hero,
    simulation: pending.simulation,
    freshTargetMapId: pending.mapId,
    homeVillage: home,
    homeScan: homeScanProgress(state.discovery, home),
    oases: state.oasesState.oases,
    runs: state.runs,
    world: state.discovery.world,
    ...read,
  });
}

function askGate({ inputs, state }: PlannedSend, decision: OasisDecision): LiveGateVerdict {
  return evaluateLiveGate({ ...sendGateInput(inputs, state), decision, timings: inputs.live.timings });
}
