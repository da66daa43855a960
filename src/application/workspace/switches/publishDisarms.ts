import type { OperationalStateAnswer } from '../../../modules/controlPlane/answers/operationalState.ts';
import { isLowerMode } from './disarm.ts';
import type { StateCalls, StateReply, SwitchWrite } from './stateCalls.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE } from './terms.ts';
import type { WorkspaceCopy } from './workspaceCopy.ts';

/**
 * Tells the workspace what this device has switched off meanwhile, and only then adopts what that holds. Answers
 * false, with nothing adopted, when some of it is still untold. What is queued in between waits for the next time.
 */
export async function publishPendingOffs(
  { queue, adopt }: WorkspaceCopy,
  calls: StateCalls,
  read: OperationalStateAnswer,
): Promise<boolean> {
  queue.yieldTo(read.updatedAt);
  queue.keepOnly(read.reportedModules);
  let latest = read;
  for (const body of queue.pendingBodies()) {
    const reply = await publishDisarm(calls, body, latest);
    if (reply.ok) {
      queue.forgetPendingFor(body);
      latest = reply.answer;
    } else if (reply.code === CODE.NOT_PERMITTED) {
      queue.drop();
      break;
    } else return false;
  }
  adopt(latest);
  return true;
}

/** Switching off is right on any revision, so a conflict earns one more attempt. */
async function publishDisarm(calls: StateCalls, body: SwitchWrite, base: OperationalStateAnswer): Promise<StateReply> {
  const reply = await sendDisarm(calls, body, base);
  if (reply.ok || reply.code !== CODE.CONFLICT) return reply;
  const fresh = await calls.fetchState();
  return fresh.ok ? sendDisarm(calls, body, fresh.answer) : reply;
}

async function sendDisarm(calls: StateCalls, body: SwitchWrite, base: OperationalStateAnswer): Promise<StateReply> {
  const { modules, autoDodgeMode } = body.changes ?? {};
  if (!autoDodgeMode || isLowerMode(autoDodgeMode, base.state.autoDodgeMode)) return calls.write(base.revision, body);
  // The workspace has gone as low or lower by itself: the queued mode would raise it.
  return modules ? calls.write(base.revision, { changes: { modules } }) : { ok: true, answer: base };
}
