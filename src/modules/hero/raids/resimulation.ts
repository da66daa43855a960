/*
 * Decides whether a send whose target shows other animals gets one further simulator run, and
 * stores the request for it. Cycle id, decision time and expiry are carried over from the pending
 * send, so the extra run gains no time, while the animals come from the fresh observation.
 */
import { asInteger } from '../../../utils/readers.ts';
import { SIM_GATE_CODE, SIM_RUNS_PER_CYCLE } from '../decision/decisionCodes.ts';
import { heroLog } from '../heroLog.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { PendingSendRecord, PreSendRecord } from '../state/simulatorCycle.ts';

/** One more run for a send that found other animals than were approved: once a cycle, and within its time. */
export function planResimulation(
  store: Pick<HeroStore, 'readDecision' | 'writeDecision'>,
  { mapId, x, y, decidedAt, expiresAt, homeVillageId, hero, simulation }: PendingSendRecord,
  seen: TileObservation | null,
): PreSendRecord | null {
  // An unreadable count is taken as a used-up allowance, which ends the cycle instead of granting
  // a run.
  const runsUsed = asInteger(simulation.runsUsed) ?? SIM_RUNS_PER_CYCLE;
  if (simulation.resimulated || runsUsed >= SIM_RUNS_PER_CYCLE || !seen?.animals) {
    heroLog.info(`simulator cycle ended: ${SIM_GATE_CODE.ANIMALS_CHANGED} | no re-simulation left`);
    return null;
  }

  const preSend: PreSendRecord = {
    cycleId: simulation.cycleId,
    decidedAt,
    expiresAt,
    homeVillageId,
    hero,
    candidates: [{ mapId, x, y, animals: seen.animals, animalsAt: seen.observedAt, model: simulation.model }],
    runsUsed,
    resimulated: true,
    lastRun: null,
  };
  // A `preSend` that is already stored is never overwritten. The caller gets null for that, as for
  // a failed read or write.
  const stored = store.readDecision();
  if (!stored.ok || stored.state.preSend || !store.writeDecision({ ...stored.state, preSend }).ok) return null;
  const run = `run ${runsUsed + 1}/${SIM_RUNS_PER_CYCLE}`;
  heroLog.info(`simulator: animals changed at the send, re-simulating (${x}|${y}) | ${run}`);
  return preSend;
}
