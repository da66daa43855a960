/*
 * Reduces a status snapshot to one flag per module; only the market's section is read as optional,
 * and a missing one gives null, which is kept apart from false.
 */
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';

export type ModuleFlags = ReturnType<typeof getDashboardModuleFlags>;

/** Whether each module is on; null where the status doesn't say. */
export function getDashboardModuleFlags(status: StatusSnapshot) {
  return {
    farm: status.farm.enabled,
    build: status.build.enabled,
    military: status.military.enabled,
    hero: status.hero.enabled,
    market: status.market?.enabled ?? null,
    attackDetection: status.attackDetection.enabled,
    autoDodge: status.autoDodge.enabled,
    npc: status.npcExchange.automatic.autoEnabled,
  };
}
