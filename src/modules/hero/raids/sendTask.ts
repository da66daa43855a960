/*
 * Runs one approved send from the stored state to its recorded ending. The pending send is cleared
 * in the store first, then expiry, start gate, target and home village are checked before the tile
 * is read. Only a yield puts the pending send back. The ending is recorded after that, whether or
 * not an attempt was made.
 */
import { readOr } from '../../../utils/readOr.ts';
import { mapIdOf } from '../../../utils/worldMap.ts';
import { evaluateSendStart } from '../gate/liveGate.ts';
import { heroLog } from '../heroLog.ts';
import { HERO_HOME_CODE } from '../heroPage/heroHome.ts';
import { TILE_KIND } from '../map/tileObservation.ts';
import { type FreshReadState, isUsablePending, readState } from '../oases/freshReadState.ts';
import { homeVillageOf, switchToHomeVillage } from '../oases/homeVillage.ts';
import { entryOf } from '../oases/oasisRegistry.ts';
import type { OasesState } from '../state/oasesState.ts';
import type { OasisPlace } from '../state/oasisDecision.ts';
import type { PendingSendRecord } from '../state/simulatorCycle.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import { sendAfterFreshRead, sendGateInput } from './sendAfterFreshRead.ts';
import { recordLastSend } from './sendJournal.ts';
import { SEND_TASK_CODE as CODE, type SendTaskInputs, type SendTaskResult } from './sendTaskTypes.ts';

/**
 * Carries out the send that the game's simulator approved. It is taken off the file before all else, so nothing but
 * giving way ahead of Confirm leads to a second try. Whoever calls it holds the page.
 */
export async function runOasisSendTask(inputs: SendTaskInputs): Promise<SendTaskResult> {
  const { store, now = Date.now } = inputs;
  const state = readState(store);
  if (!state) return stopped(CODE.STATE_UNREADABLE);
  const pending = state.decisionState.pendingSend ?? null;
  // If clearing fails, the task stops before the page is used. Going on would leave the approval
  // in the store, where a later task could send the same raid twice.
  if (!store.writeDecision({ ...state.decisionState, pendingSend: null }).ok) return stopped(CODE.STATE_WRITE_FAILED);

  // The clock is read at each call, so an approval that was valid at the start can still expire
  // during the page steps. A stop from the live context takes precedence over the expiry.
  const isUsable = () => isUsablePending(pending, now());
  // A computer can fall asleep on the way to Confirm, and wake up hours after the simulation.
  const sendShouldStop = () => inputs.live.sendShouldStop() ?? (isUsable() ? null : CODE.EXPIRED);
  const result =
    pending && isUsable()
      ? await trySend({ ...inputs, live: { ...inputs.live, sendShouldStop } }, state, pending)
      : { code: CODE.EXPIRED };
  // Each path to this code ends ahead of Confirm, so trying again cannot send the hero twice.
  if (pending && result.code === TASK_STOP.YIELDED) keepAfterYield(store, pending);
  recordLastSend(store, { ...result, nowMs: now(), target: pending });
  return result;
}

async function trySend(
  inputs: SendTaskInputs,
  state: FreshReadState,
  pending: PendingSendRecord,
): Promise<SendTaskResult> {
  const { villages, activateHomeVillage, live, shouldStop } = inputs;
  const { homeVillageId } = pending;
  const home = homeVillageOf(villages, homeVillageId);
  // All of these checks come before the village switch, so a refused start leaves the game's page
  // as it was. An unresolved home is added to the gate's blockers instead of hiding them.
  const { blockers } = evaluateSendStart({ ...sendGateInput(inputs, state), timings: live.timings });
  if (!home) return { code: CODE.NOT_ALLOWED, blockers: [...blockers, HERO_HOME_CODE.UNRESOLVED] };
  if (blockers.length > 0) return { code: CODE.NOT_ALLOWED, blockers };
  if (!isRegisteredOasis(state.oasesState, pending)) return { code: CODE.NOT_ALLOWED, blockers: [CODE.TARGET_UNKNOWN] };

  // A stop check that throws counts as aborted, so the village is not switched on an unclear
  // answer.
  const stop = readOr(shouldStop, TASK_STOP.ABORTED);
  if (stop) return { code: stop };
  const isAtHome = await switchToHomeVillage({ villages, homeVillageId, activateHomeVillage });
  return isAtHome ? sendAfterFreshRead({ inputs, state, pending, home }) : { code: CODE.VILLAGE_SWITCH_FAILED };
}

/**
 * The registry entry, the pending coordinates and the map id computed from them must all agree. A
 * missing entry fails the first comparison, and an oasis that is no longer registered as
 * unoccupied is refused as well.
 */
function isRegisteredOasis({ oases }: OasesState, { mapId, x, y }: OasisPlace): boolean {
  const oasis = entryOf(oases, mapId);
  const isSamePlace = oasis?.mapId === mapId && oasis.x === x && oasis.y === y && mapIdOf(x, y) === mapId;
  return isSamePlace && oasis.kind === TILE_KIND.UNOCCUPIED_OASIS;
}

/**
 * The state is read again because the send may have changed it since the task began; writing the
 * old copy back would undo those changes. A pending send stored in the meantime is kept, and the
 * yielded one is dropped with a log line.
 */
function keepAfterYield(store: SendTaskInputs['store'], pendingSend: PendingSendRecord): void {
  const stored = store.readDecision();
  const isKept = stored.ok && !stored.state.pendingSend && store.writeDecision({ ...stored.state, pendingSend }).ok;
  if (!isKept) heroLog.info(`yielded send not kept: ${CODE.STATE_WRITE_FAILED}`);
}

/**
 * Serves the two exits ahead of the send, which leave a log line but no last-send entry.
 */
function stopped(code: string): SendTaskResult {
  heroLog.info(`send task stopped: ${code}`);
  return { code };
}
