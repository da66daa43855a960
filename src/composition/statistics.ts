import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import { getTimingInterval } from '../config/config.ts';
import { createStatisticsVisitGate } from '../control/statisticsVisitGate.ts';
import { createVillageOverviewCommands } from '../control/villageOverviewCommands.ts';
import { hasWaiterAbove } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { getBuildingCatalogEntry } from '../modules/economy/buildingCatalog.ts';
import { createStatisticsAutoVisit } from '../modules/villageStatistics/autoVisit.ts';
import {
  createStatisticsAutoVisitSchedule,
  DEFAULT_AUTO_VISIT_INTERVAL_MINUTES,
} from '../modules/villageStatistics/autoVisitSchedule.ts';
import { createVillageStatisticsRuntime } from '../modules/villageStatistics/statisticsRuntime.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

export type StatisticsSurroundings = Foundation &
  Game & { switches: ModuleSwitches; isLongBreakActiveNow: () => boolean };

/** The game's own village statistics: looked at when the owner asks, and by itself now and then. */
export function composeStatistics(surroundings: StatisticsSurroundings) {
  const { config, runtimeState, authorizeGameplay, switches, browser, navigation, isLongBreakActiveNow } = surroundings;

  const statistics = createVillageStatisticsRuntime({
    navigationDriver: navigation,
    resolveServerHost: surroundings.getSelectedGameWorldUrl,
    resolveBuildingName: (gid) => getBuildingCatalogEntry(gid)?.name ?? null,
    canNavigate() {
      if (isLongBreakActiveNow()) return { ok: false, reason: 'long-break-active' };
      return hasWaiterAbove('BACKGROUND') ? { ok: false, reason: 'deferred-for-priority-work' } : { ok: true };
    },
    canStartPageHold: pageReservationGate.forKey('VILLAGE_STATISTICS'),
  });
  const schedule = createStatisticsAutoVisitSchedule({
    getIntervalMinutes: () =>
      getTimingInterval(config, 'villageStatisticsAutoVisitMinutes', DEFAULT_AUTO_VISIT_INTERVAL_MINUTES),
  });
  const commands = createVillageOverviewCommands({ statistics, autoVisitSchedule: schedule });
  const autoVisit = createStatisticsAutoVisit({
    schedule,
    canVisit: createStatisticsVisitGate({
      runtimeState,
      readLocalOperationalState: switches.readLocalOperationalState,
      authorizeGameplay,
      isLongBreakActiveNow,
    }),
    getPage: browser.getTravianPage,
    visit: (page) => commands.refreshVillageOverview(page, { automatic: true }),
  });

  return { statistics, autoVisit, ...commands };
}
