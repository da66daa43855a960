/*
 * Writes one change of the switches to the workspace, based on the revision this device knows.
 * Disarms still queued are published first, then the change is sent, and the reply is adopted into
 * the copy and told to its subscribers. A change that only disarms is queued and applied here when
 * the workspace is pending or unreachable, while any other change is refused. A revision conflict
 * leads to a fresh read and, for a pure switch-off, to one more try at most.
 */
import type { OperationalStateAnswer } from '../../../modules/controlPlane/answers/operationalState.ts';
import type { Disarm } from '../../../modules/workspace/queuedDisarmStore.ts';
import { disarmed, isLowerMode } from './disarm.ts';
import { publishPendingOffs } from './publishDisarms.ts';
import { awaitsSeed, type Switches } from './refresh.ts';
import type { SwitchWrite } from './stateCalls.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE, type SwitchAnswer } from './terms.ts';

/** With its disarm when that is all it does. */
export type Change = { body: SwitchWrite; disarm: Disarm | null };

/** Stopping is always safe: it acts here at once when the workspace can't be told. Arming is never guessed. */
export function createChangeWriter(switches: Switches, ensureKnown: () => Promise<unknown>) {
  const { mode, copy, calls } = switches;
  const { state, queue } = copy;

  return async function writeChange(change: Change): Promise<SwitchAnswer> {
    const { disarm } = change;
    if (mode.isPending()) return disarm ? queueDisarm(disarm) : { ok: false, code: CODE.PENDING };
    if (!copy.isControlActive()) return { ok: false, code: CODE.INACTIVE };

    // The write needs a known revision as its base, so this has to finish before state.known is
    // looked at.
    await ensureKnown();
    if (!state.known || awaitsSeed(switches, state.known)) {
      return refuseOrQueue({ ok: false, code: state.lastError ?? CODE.UNREACHABLE }, disarm);
    }
    // Earlier switch-offs go out before the new change. If they can't be published, the change is
    // not sent either, and counts as unreachable.
    if (!queue.isEmpty()) {
      const read = await calls.fetchState();
      const isTold = read.ok && (await publishPendingOffs(copy, calls, read.answer));
      if (!isTold) return refuseOrQueue({ ok: false, code: CODE.UNREACHABLE }, disarm);
      copy.notify();
    }
    // Whoever chose against a state that has changed since sees the new one first, unless he only switches off.
    return patch(change, state.known, { mayRetry: disarm !== null && disarm.mode === null });
  };

  async function patch(change: Change, base: OperationalStateAnswer, { mayRetry = false } = {}): Promise<SwitchAnswer> {
    const reply = await calls.write(base.revision, change.body);
    if (reply.ok) {
      const { changed, revision } = reply.answer;
      state.lastError = null;
      // Has to come before adopt, which lays whatever is still queued over the answer.
      queue.forgetPendingFor(change.body);
      adopt(reply.answer);
      return { ok: true, changed, revision, state: copy.getEffectiveState() };
    }
    if (reply.code === CODE.UNAVAILABLE) {
      // Later changes are then answered as inactive, until an answer is learnt or everything is
      // forgotten.
      state.supported = false;
      copy.notify();
      return { ok: false, code: reply.code };
    }
    if (reply.code !== CODE.CONFLICT) return refuseOrQueue(reply, change.disarm);

    const fresh = await calls.fetchState();
    if (!fresh.ok) return { ok: false, code: CODE.CONFLICT, current: null };
    adopt(fresh.answer);
    const { revision, updatedAt, updatedByMemberId } = fresh.answer;
    const current = { revision, state: copy.getEffectiveState(), updatedAt, updatedByMemberId };
    // The caller gets the state as it is now, to choose again with that in view.
    if (!mayRetry) return { ok: false, code: CODE.CONFLICT, current };
    const isStillOn = change.disarm?.modules.some((module) => current.state?.modules[module]);
    // The second try leaves mayRetry at its default of false, so it can't loop. Written against
    // revision 4 while the workspace is at 5, a switch-off is sent again against 5 if one of its
    // modules is still on; otherwise it is done, with nothing changed.
    return isStillOn ? patch(change, fresh.answer) : { ok: true, changed: false, revision, state: current.state };
  }

  function adopt(answer: OperationalStateAnswer): void {
    copy.adopt(answer);
    copy.notify();
  }

  function refuseOrQueue(refusal: SwitchAnswer & { ok: false }, disarm: Disarm | null): SwitchAnswer {
    const { code } = refusal;
    // Only an unreachable workspace leads to the queue; a refusal for another reason is passed on
    // as it is. The code stays in the answer beside ok, to say why it was queued.
    return disarm && code === CODE.UNREACHABLE ? { ...queueDisarm(disarm), queued: true, code } : refusal;
  }

  function queueDisarm(disarm: Disarm) {
    const own = copy.readLocalState();
    // A mode that is not lower than this device's own is queued as null, so that publishing it
    // later can't raise anything here.
    queue.add({ ...disarm, mode: isLowerMode(disarm.mode, own.autoDodgeMode) ? disarm.mode : null });
    copy.applyLocally(disarmed(own, disarm));
    copy.notify();
    // Read back after applying, so the answer shows what has really taken hold on this device.
    return { ok: true, pending: true, state: copy.readLocalState() } as const;
  }
}
