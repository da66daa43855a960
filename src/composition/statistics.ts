/*
 * Connects the village statistics runtime, which reads the overview in the game, with two ways of
 * reaching it: the owner's refresh command and a background worker that visits on a schedule. Both
 * ways end in the same commands object and share one schedule, so they work from one timetable.
 * Each recorded overview is passed to the hub's publisher, and a change of world or workspace
 * invalidates the one held.
 */
import { getTimingInterval } from '../config/config.ts';
import { createStatisticsVisitGate } from '../control/statisticsVisitGate.ts';
import { createVillageOverviewCommands } from '../control/villageOverviewCommands.ts';
import { hasWaiterAbove } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { getBuildingCatalogEntry } from '../game/catalog/buildingCatalog.ts';
import { createStatisticsAutoVisit } from '../modules/villageStatistics/autoVisit.ts';
import { createStatisticsAutoVisitSchedule } from '../modules/villageStatistics/autoVisitSchedule.ts';
import { createVillageStatisticsRuntime } from '../modules/villageStatistics/statisticsRuntime.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type StatisticsSurroundings = { foundation: Foundation; hub: Hub; game: Game; villages: Villages };

/** The game's own village statistics: looked at when the owner asks, and by itself now and then. */
export function composeStatistics({ foundation, hub, game, villages }: StatisticsSurroundings) {
  const { config, runtimeState, authorizeGameplay, switches } = foundation;
  const { browser, navigation } = game;
  const { isLongBreakActiveNow } = villages;

  const statistics = createVillageStatisticsRuntime({
    navigationDriver: navigation,
    getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
    // A building id that the catalogue does not know gives null instead of a name.
    resolveBuildingName: (gid) => getBuildingCatalogEntry(gid)?.name ?? null,
    // The break is tested first, so it is the reason given even when more urgent work is waiting
    // too. Otherwise a visit gives way to anything waiting for the page above background priority.
    canNavigate() {
      if (isLongBreakActiveNow()) return { ok: false, reason: 'long-break-active' };
      return hasWaiterAbove('BACKGROUND') ? { ok: false, reason: 'deferred-for-priority-work' } : { ok: true };
    },
    canStartPageHold: pageReservationGate.forKey('VILLAGE_STATISTICS'),
    onOverviewRecorded: hub.publishers.publishStatisticsOverview,
  });
  const schedule = createStatisticsAutoVisitSchedule({
    // A getter, so the schedule can ask the config again instead of keeping the interval it found
    // at composition.
    getIntervalMinutes: () => getTimingInterval(config, 'villageStatisticsAutoVisitMinutes'),
  });
  const commands = createVillageOverviewCommands({ statistics, autoVisitSchedule: schedule });
  // The gate decides whether a visit may happen at all; the runtime's canNavigate is a separate
  // test for the navigation itself.
  const autoVisit = createStatisticsAutoVisit({
    schedule,
    canVisit: createStatisticsVisitGate({
      runtimeState,
      readLocalOperationalState: switches.readLocalOperationalState,
      authorizeGameplay,
      isLongBreakActiveNow,
    }),
    getPage: browser.getTravianPage,
    // The flag tells the command that the schedule asked for this and not the owner.
    visit: (page) => commands.refreshVillageOverview(page, { automatic: true }),
  });

  return defineModule({
    workers: [
      {
        name: 'villageStatistics',
        start: (_, { signal }) => autoVisit.run({ signal }),
        // Drops the queued statistics actions, so none is carried over the reset.
        reset: () => statistics.villageStatisticsActionQueue.clear(),
      },
    ],
    commands: { 'villageOverview.refresh': commands.refreshVillageOverviewCommand },
    operations: { getVillageOverview: commands.getVillageOverviewCommand },
    // The overview belongs to one account in one world, so it must not be shown for the next.
    onWorldSelected: () => statistics.invalidateAccountOverview('world-selected'),
    onWorkspaceSwitched: () => statistics.invalidateAccountOverview('workspace-switched'),
  });
}
