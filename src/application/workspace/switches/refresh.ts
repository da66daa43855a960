import {
  createDefaultOperationalState,
  type OperationalStateAnswer,
} from '../../../modules/controlPlane/answers/operationalState.ts';
import { sameState } from './disarm.ts';
import { publishPendingOffs } from './publishDisarms.ts';
import type { SharedMode } from './sharedMode.ts';
import type { StateCalls } from './stateCalls.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE } from './terms.ts';
import { sharedStateLog, type WorkspaceCopy } from './workspaceCopy.ts';

export type Switches = { mode: SharedMode; copy: WorkspaceCopy; calls: StateCalls };

/** Brings the workspace's switches to this device, if they are shared at all. */
export async function refreshState(switches: Switches): Promise<void> {
  const { mode, copy, calls } = switches;
  const { state, queue } = copy;
  if (!mode.isActive()) {
    if (mode.isConfirmedSolo()) queue.drop();
    return;
  }

  const read = await calls.fetchState();
  state.failures = read.ok ? 0 : state.failures + 1;
  state.lastError = read.ok ? null : read.code;
  if (!read.ok) {
    if (read.code !== CODE.UNAVAILABLE) return;
    state.supported = false;
    queue.drop();
  } else if (awaitsSeed(switches, read.answer)) await seed(switches, read.answer);
  else if (queue.isEmpty()) copy.adopt(read.answer);
  else if (!(await publishPendingOffs(copy, calls, read.answer))) state.lastError = CODE.UNREACHABLE;
}

/**
 * The owner's switches become the workspace's first; a member never arms itself from a guess. Until then no single
 * change may be written: all that it doesn't name would go off with it.
 */
export function awaitsSeed({ mode, copy }: Switches, known: OperationalStateAnswer | null): boolean {
  if (!known || known.initialized || mode.getRole() !== 'OWNER') return false;
  return !sameState(copy.readLocalState(), createDefaultOperationalState());
}

async function seed({ copy, calls }: Switches, unwritten: OperationalStateAnswer): Promise<void> {
  const own = copy.readLocalState();
  const modules = Object.fromEntries(unwritten.reportedModules.map((module) => [module, own.modules[module]]));
  const seeded = await calls.write(unwritten.revision, { changes: { modules, autoDodgeMode: own.autoDodgeMode } });
  if (seeded.ok) {
    copy.adopt(seeded.answer);
    return sharedStateLog.info(`seeded revision ${seeded.answer.revision} from this OWNER device.`);
  }
  const winner = seeded.code === CODE.CONFLICT ? await calls.fetchState() : null;
  if (winner?.ok) copy.adopt(winner.answer);
  // Nothing is applied: this device plays on as it is switched, and tries again.
  else copy.learn(unwritten);
}
