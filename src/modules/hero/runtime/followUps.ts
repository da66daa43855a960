/*
 * Decides whether something left in the decision state should be taken up before new work is
 * planned. planFollowUp looks at a pending send first and the simulator cycle last, dropping on
 * the way what has expired or is no longer allowed. Each drop goes through dropPending, which
 * writes the state and logs the reason. pendingLabel looks at the same entries but changes
 * nothing.
 */
import { TASK_PRIORITIES, type TaskPriority } from '../../../core/tasks.ts';
import { asInteger } from '../../../utils/readers.ts';
import { isUsablePreSend } from '../decision/cycleRules.ts';
import { SIM_GATE_CODE } from '../decision/decisionCodes.ts';
import { heroLog } from '../heroLog.ts';
import { isUsablePending } from '../oases/freshReadState.ts';
import { lastSendOf } from '../raids/sendJournal.ts';
import { SEND_TASK_CODE } from '../raids/sendTaskTypes.ts';
import { updateDecision } from '../state/decisionUpdate.ts';
import type { HeroContext } from './heroContext.ts';
import { HERO_TASK_KIND, type HeroTaskKind, RUNTIME_CODE } from './runtimeTypes.ts';

/**
 * writeFailed means that an entry due to be dropped is still stored, so the caller should not go
 * on as if it were gone.
 */
export type FollowUp = { kind: HeroTaskKind; priority: TaskPriority } | { writeFailed: true };

type PendingKey = keyof typeof PENDING_LABEL;

const PENDING_LABEL = {
  pendingSend: 'send task',
  pendingSimulation: 'retired calibration reading',
  preSend: 'simulator cycle',
} as const;

const WRITE_FAILED = { writeFailed: true } as const;

/** What an earlier wake left to do; what can no longer be done is dropped here, without the page. */
export function planFollowUp(context: HeroContext): FollowUp | null {
  const read = context.store.readDecision();
  if (!read.ok) return null;
  const { pendingSend, pendingSimulation, preSend } = read.state;
  if (!context.oasisSettings().enabled) {
    const isDropped = dropAll(context, ['pendingSend', 'pendingSimulation', 'preSend'], RUNTIME_CODE.OASES_OFF);
    return isDropped ? null : WRITE_FAILED;
  }

  if (pendingSend) {
    // The gate is asked only for a send that is still usable, so a null gate means expired and a
    // gate that is not allowed brings its blockers along.
    const gate = isUsablePending(pendingSend, context.now()) ? context.staticLiveGate() : null;
    if (gate?.allowed) return { kind: HERO_TASK_KIND.SEND, priority: TASK_PRIORITIES.NORMAL };
    const code = gate ? SEND_TASK_CODE.NOT_ALLOWED : SEND_TASK_CODE.EXPIRED;
    // A dropped send does not end the search: the simulator cycle may still be answered in the
    // same call.
    if (!dropPending(context, 'pendingSend', code, gate?.blockers)) return WRITE_FAILED;
  }
  // This entry has no task to take it up, so it is dropped whenever it is found, whatever its age.
  if (pendingSimulation && !dropPending(context, 'pendingSimulation', SIM_GATE_CODE.EXPIRED)) return WRITE_FAILED;
  if (isUsablePreSend(preSend, context.now()))
    return { kind: HERO_TASK_KIND.SIMULATION, priority: raidPriority(context) };
  // Only a missing or unusable cycle gets this far; a missing one needs no write and gives null.
  return preSend && !dropPending(context, 'preSend', SIM_GATE_CODE.EXPIRED) ? WRITE_FAILED : null;
}

/** Work that may end in a send is play; any other only observes. */
export function raidPriority(context: HeroContext): TaskPriority {
  return context.staticLiveGate().allowed ? TASK_PRIORITIES.NORMAL : TASK_PRIORITIES.BACKGROUND;
}

export function pendingLabel({ store, now }: HeroContext): string | null {
  const read = store.readDecision();
  if (!read.ok) return null;
  // The live gate is left out here, so the label rests on usability alone.
  if (isUsablePending(read.state.pendingSend, now())) return 'hero send';
  return isUsablePreSend(read.state.preSend, now()) ? 'hero simulation' : null;
}

/** Those of the entries that are there; answers whether none of them is left. */
export function dropAll(context: HeroContext, keys: readonly PendingKey[], code: string): boolean {
  const read = context.store.readDecision();
  // An entry that is not there counts as dropped. The first failed write ends the loop, and the
  // keys after it stay untouched.
  return keys.every((key) => !read.ok || !read.state[key] || dropPending(context, key, code));
}

function dropPending({ store, now }: HeroContext, key: PendingKey, code: string, blockers: string[] = []): boolean {
  const isStored = updateDecision(store, ({ pendingSend }) => {
    // Only a dropped send leaves a trace in lastSend; the other entries are just set to null.
    if (key !== 'pendingSend') return { [key]: null };
    // A pendingSend whose mapId does not read as an integer is still dropped, but lastSend is then
    // made without a target.
    const target = pendingSend && asInteger(pendingSend.mapId) !== null ? pendingSend : null;
    return { pendingSend: null, lastSend: lastSendOf({ nowMs: now(), code, target, blockers }) };
  });
  const why = blockers.length > 0 ? `${code} | ${blockers.join(',')}` : code;
  if (isStored) heroLog.info(`${PENDING_LABEL[key]} dropped: ${why}`);
  return isStored;
}
