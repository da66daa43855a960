/*
 * Runs oasis discovery for the runtime and notes why a run did not start. runDiscoveryTask takes
 * its work from the planner, brings the page to the scan village and hands tile sources to the
 * session, whose counts then go to memory and the log. recordKnownTiles runs the same session
 * without tile sources and so without the page. recordDiscoveryStop only changes lastStop in the
 * stored discovery state.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { heroLog } from '../heroLog.ts';
import { createDiscoveryTileSources } from '../map/sources/tileSources.ts';
import { DISCOVERY_CODE, DISCOVERY_PHASE } from '../oases/discoveryCodes.ts';
import { type DiscoverySessionResult, runOasisDiscoverySession } from '../oases/discoverySession.ts';
import type { HeroContext } from './heroContext.ts';
import type { HeroHold } from './heroHold.ts';
import { discoveryInputs, type HeroPlanner } from './planning.ts';
import type { HeroTaskResult } from './runtimeTypes.ts';

export async function runDiscoveryTask(
  context: HeroContext,
  { page, timing, shouldStop, activateVillage }: HeroHold,
  planner: HeroPlanner,
): Promise<HeroTaskResult> {
  // The plan is made anew when the task runs, though the cycle made one before queueing it. If no
  // work is left by then, the planner's code is answered and no stop is recorded.
  const plan = planner.prepare();
  if (!plan.work) return { code: plan.code };
  const { id: scanVillageId, source: village } = plan.scanVillage;

  // The stop check comes first, so a task that has to yield does not switch the village.
  const stop = shouldStop() ?? ((await activateVillage(village)) ? null : DISCOVERY_CODE.VILLAGE_SWITCH_FAILED);
  if (stop) return recordDiscoveryStop(context, stop, scanVillageId);

  const { store, memory, now } = context;
  const tileSources = createDiscoveryTileSources(page, timing);
  const session = { tileSources, store, shouldStop, scanVillageId, now };
  const result = await runOasisDiscoverySession({ ...discoveryInputs(context), ...session });
  memory.lastDiscoveryObserved = result.observed;
  for (const line of logLines(result)) heroLog.info(line);
  // halted is set after each finished session, whatever its code; the exits above leave it out.
  return { code: result.code, halted: result.code };
}

/** Tiles on which a known village stands need no page. */
export async function recordKnownTiles(context: HeroContext, scanVillageId: string): Promise<void> {
  const { store, now } = context;
  // No page is held here, so there is nothing to yield and the stop check answers null.
  const session = { tileSources: null, store, shouldStop: () => null, scanVillageId, now };
  await runOasisDiscoverySession({ ...discoveryInputs(context), ...session });
}

export function recordDiscoveryStop({ store, now }: HeroContext, code: string, villageId: string | null = null) {
  // An unreadable state is left as it is instead of being replaced by one that holds only the
  // stop. The code is answered either way.
  const read = store.readDiscovery();
  if (read.ok) store.writeDiscovery({ ...read.state, lastStop: { code, at: toIso(now()), villageId } });
  return { code };
}

function logLines(result: DiscoverySessionResult): string[] {
  const { code, details, phase, observed, moves, clicks, fromBodies, fromClicks, targetsFromBodies } = result;
  const why = details?.reason ? `${code} | reason ${details.reason}` : code;
  const stopped = `oasis discovery stopped: ${why} | phase ${phase ?? 'N.A.'} | tiles ${observed} | moves ${moves} | clicks ${clicks}`;
  if (phase !== DISCOVERY_PHASE.HOVER_REFRESH) {
    const fromData = `${fromBodies} from map data (${targetsFromBodies} planned tiles without a click)`;
    return [stopped, `oasis discovery tiles: ${fromData} | ${fromClicks} from tile clicks`];
  }
  // The three counts may be missing and then read as 0. With 5 stale and 2 still stale, 3 were
  // refreshed; with 1 and 3 the line shows 0, not -2.
  const { staleTargets: stale = 0, hovers = 0, stillStale = 0 } = result;
  const counts = `hovers ${hovers} | refreshed ${Math.max(0, stale - stillStale)} | still stale ${stillStale}`;
  return [stopped, `oasis hover refresh: ${stale} stale | ${counts} | tiles from map data ${fromBodies}`];
}
