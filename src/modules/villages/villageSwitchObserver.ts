import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';

/** Lets the observers read the village page that a worker's switch has just loaded. */
export type VillageSwitchObserver = {
  /** Never throws into the switch. */
  observeAfterSwitch(
    page: GamePage | null,
    options: { switchResult: VillageSwitchResult | null; workerName: string },
  ): Promise<SwitchObservation>;
};

type VillageSwitchResult = { success: boolean; clicked?: boolean };

type SwitchObservation =
  | { observed: true; source: string; passive: boolean }
  | { observed: false; reason: 'no-switch' | 'worker-not-observed' }
  | { observed: false; reason: 'observer-failed'; source: string };

export type VillageSwitchObserverDeps = {
  observePassiveVillagePage: ObservePage;
  /** Live status' look at the page. */
  observeLoadedPage: ObservePage;
};

type ObservePage = (page: GamePage, options: { source: string }) => Promise<unknown>;

/** By the worker's label in the log. The build worker shares its own read of the page. */
const SWITCH_OBSERVATION_BY_WORKER: ReadonlyMap<string, { source: string; passive: boolean }> = new Map([
  ['🌾 FARM', { source: 'farm', passive: true }],
  ['🔭 FARM SCOUT', { source: 'farm', passive: true }],
  ['⚔️ MILITARY', { source: 'military', passive: false }],
  ['🏪 MARKET', { source: 'market', passive: true }],
  ['🦸 HERO', { source: 'hero', passive: false }],
]);

export function createVillageSwitchObserver({
  observePassiveVillagePage,
  observeLoadedPage,
}: VillageSwitchObserverDeps): VillageSwitchObserver {
  return {
    async observeAfterSwitch(page, { switchResult, workerName }) {
      if (!page || !switchResult?.success || !switchResult.clicked) return { observed: false, reason: 'no-switch' };
      const observation = SWITCH_OBSERVATION_BY_WORKER.get(workerName);
      if (!observation) return { observed: false, reason: 'worker-not-observed' };

      const { source, passive } = observation;
      const failures: unknown[] = [];
      // One after the other, and the second also when the first fails.
      for (const observe of passive ? [observePassiveVillagePage, observeLoadedPage] : [observeLoadedPage]) {
        try {
          await observe(page, { source });
        } catch (error) {
          failures.push(error);
        }
      }
      if (failures.length === 0) return { observed: true, source, passive };
      const message = safeErrorMessage(failures[0]);
      console.warn(`${workerName} | Data hub: page not read after the village switch (${message}).`);
      return { observed: false, reason: 'observer-failed', source };
    },
  };
}
