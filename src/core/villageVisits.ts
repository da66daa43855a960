import type { Config } from '../config/config.ts';
import { MINUTE_MS } from '../utils/durations.ts';

/** A module has just left a village; the game page most likely still shows it. */
export type VillageVisit = { module: string; villageId: string; serverKey?: string; at: number };

/** A module that may join a village another one has just left. */
type VillageVisitTarget = {
  module: string;
  isEnabled(): boolean;
  isOnLongBreak(): boolean;
  /** Whether its own visit of the village falls due within the window. */
  isDueWithin(villageId: string, windowMs: number, nowMs: number): boolean;
  requestEarlyVisit(villageId: string, visit: VillageVisit): void;
};

/** Saves journeys: lets a module that is nearly due use a village while the page still shows it. */
export type VillageVisitCoordinator = {
  registerTarget(target: VillageVisitTarget): { registered: boolean; unregister: () => void };
  /** Remembers the visit and offers it to the others at once; false when it does not. Never throws. */
  noteVisitEnded(visit: VillageVisit): boolean;
  /** Whether another module was the last to leave the village, and not too long ago. */
  isFreshNote(module: string, villageId: string, atMs: number, maxAgeMs?: number): boolean;
  isSwitchOn(): boolean;
  getWindowMs(): number;
};

export type VillageVisitDeps = {
  isCombineVillageVisitsOn: () => boolean;
  config: Pick<Config, 'villageVisitWindowMinutes'>;
};

const DEFAULT_FRESH_NOTE_MAX_AGE_MS = 60_000;

const MODULES_THAT_JOIN: readonly string[] = ['military'];
const MAX_VILLAGES = 200;
const DEFAULT_WINDOW_MINUTES = 10;

export function createVillageVisitCoordinator({
  isCombineVillageVisitsOn,
  config,
}: VillageVisitDeps): VillageVisitCoordinator {
  const targets = new Map<string, VillageVisitTarget>();
  const lastVisits = new Map<string, VillageVisit>();

  function getWindowMs(): number {
    const minutes = config.villageVisitWindowMinutes;
    return (minutes > 0 ? minutes : DEFAULT_WINDOW_MINUTES) * MINUTE_MS;
  }

  function remember(visit: VillageVisit): void {
    for (const [villageId, { at }] of lastVisits) {
      if (visit.at - at > DEFAULT_FRESH_NOTE_MAX_AGE_MS) lastVisits.delete(villageId);
    }
    lastVisits.delete(visit.villageId);
    lastVisits.set(visit.villageId, visit);
    const [oldest] = lastVisits.keys();
    if (oldest !== undefined && lastVisits.size > MAX_VILLAGES) lastVisits.delete(oldest);
  }

  function offer(visit: VillageVisit, target: VillageVisitTarget): void {
    const { villageId, at } = visit;
    if (target.module === visit.module || !target.isEnabled() || target.isOnLongBreak()) return;
    if (target.isDueWithin(villageId, getWindowMs(), at)) target.requestEarlyVisit(villageId, visit);
  }

  return {
    getWindowMs,
    isSwitchOn: isCombineVillageVisitsOn,
    registerTarget(target) {
      if (!MODULES_THAT_JOIN.includes(target.module)) return { registered: false, unregister: () => {} };
      targets.set(target.module, target);
      return {
        registered: true,
        unregister: () => {
          if (targets.get(target.module) === target) targets.delete(target.module);
        },
      };
    },
    noteVisitEnded(visit) {
      if (!visit.module || !visit.villageId || !isCombineVillageVisitsOn()) return false;
      remember(visit);
      for (const target of targets.values()) {
        try {
          offer(visit, target);
        } catch {
          // The visit is over: whoever cannot take the offer must not disturb the module that made it.
        }
      }
      return true;
    },
    isFreshNote(module, villageId, atMs, maxAgeMs = DEFAULT_FRESH_NOTE_MAX_AGE_MS) {
      const visit = lastVisits.get(villageId);
      if (!visit || visit.module === module) return false;
      const ageMs = atMs - visit.at;
      return ageMs >= 0 && ageMs <= maxAgeMs;
    },
  };
}
