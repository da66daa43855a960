import { expect, test, vi } from 'vitest';
import { createFarmRuntime } from '../src/modules/farm/farmRuntime.ts';
import { createFarmSettings, type FarmSettings } from '../src/modules/farm/farmSettings.ts';
import { isUnidentifiedOverlayShown } from '../src/modules/pageSafety/gameDialogs.ts';
import { refuseIfPageCovered } from '../src/modules/pageSafety/installedGuard.ts';
import { reportUnidentifiedDialogUntouched } from '../src/modules/pageSafety/untouchedDialog.ts';
import type { Scenario } from '../world/scenario.ts';
import type { PracticeGame } from './practiceGame.fixture.ts';
import { usePracticeGames } from './practiceRoads.fixture.ts';

/** Five lists, two of them open, with lost and lossy raids and rows that are off; the last one has no troops. */
const FARMS: Scenario = {
  incoming: [],
  villages: { 20002: { troops: { t1: 500 } } },
  farmLists: { 703: { rows: 18 }, 704: { rows: 5 }, 705: { rows: 2 } },
};

const MODES: Record<string, Partial<FarmSettings>> = {
  'target by target': { farmingStrategy: 'hybrid' },
  'list by list': { sendAllEnabled: true },
  'all at once': { sendAllEnabled: true, sendAllStartMode: 'start-all' },
};

/** On the way to the lists, and on their page. */
const MEANT = [
  ...['a.village.buildingView', 'path', 'a.tabItem', 'a.expandCollapse', 'input', 'button.startFarmList'],
  ...['a', 'button.deactivate', 'button.startAllFarmLists'],
];

/** The longest that the farm waits after a cycle that was cut short, and after a whole one. */
const RETRY_MS = 90_000;
const INTERVAL_MS = 300_000;

const play = usePracticeGames();

/** The farm as the bot composes it, and what the game knows of its work. */
async function farm(settings: Partial<FarmSettings> = {}) {
  const game = await play({ scenario: FARMS });
  const { world, tab, page, folder, config, session, navigation } = game;
  const settingsStore = createFarmSettings(() => folder);
  settingsStore.updateFarmSettings(settings, config);
  let skippedMs = 0;
  const runtime = createFarmRuntime({
    config,
    settings: settingsStore,
    farmRoot: () => folder,
    navigation,
    pageSafety: { isUnidentifiedOverlayShown, reportUnidentifiedDialogUntouched, refuseIfPageCovered },
    ensureWorkerSession: session.ensureWorkerSession,
    runLoginFlow: session.runLoginFlow,
    getStatusSnapshot: () => null,
    getWorldHost: game.selectedWorldStore.getSelectedWorldHost,
    now: () => Date.now() + skippedMs,
  });
  return {
    ...game,
    /** Every target that may be raided, by list. */
    safeTargets: safeTargetsOf(game),
    cycle: () => runtime.runFarmQueueCycle(page),
    nextRunAt: runtime.getFarmNextRunAt,
    later(ms: number) {
      skippedMs += ms;
    },
    raids: () =>
      world.ledger
        .of('change')
        .flatMap(({ change, facts }) => (change === 'troops set out' ? placeOf(facts.to) : []))
        .sort(),
    ticks: () => tab.locator(':checked').count(),
    strayPresses: () =>
      game.presses().filter(({ trusted, under, element }) => !trusted || under !== null || !MEANT.includes(element)),
  };
}

function safeTargetsOf({ world }: PracticeGame): string[] {
  const { farmLists, villages } = world.state();
  const hasTroops = (id: number) => villages.some((village) => village.id === id && village.troops.t1);
  return farmLists
    .filter(({ villageId }) => hasTroops(villageId))
    .flatMap(({ targets }) => targets.filter(({ active, lastRaid }) => active && (lastRaid?.result ?? 'won') === 'won'))
    .map(placeOf)
    .sort();
}

const placeOf = (place: unknown) => JSON.stringify(place, ['x', 'y']);

test.each(Object.entries(MODES))('raids every safe target once, %s', async (_mode, settings) => {
  await using game = await farm(settings);
  const { safeTargets, cycle, nextRunAt, raids, ticks, strayPresses } = game;
  await cycle();
  expect(raids()).toEqual(safeTargets);
  expect(await ticks()).toBe(0);
  expect(strayPresses()).toEqual([]);

  const armedFor = nextRunAt();
  expect(armedFor).toBeGreaterThan(Date.now() + 60_000);
  await cycle();
  expect(raids()).toEqual(safeTargets);
  expect(nextRunAt()).toBe(armedFor);
});

/** Waits for the first list started, or the first unsafe target switched off. */
const untilInTheMiddle = ({ world }: PracticeGame) =>
  vi.waitFor(
    () => {
      const changes = world.ledger.of('change').map(({ change }) => change);
      expect(changes.some((change) => change.startsWith('farm '))).toBe(true);
    },
    { timeout: 60_000, interval: 5 },
  );

test.each(Object.entries(MODES))(
  'gives the page up to more important work and sends the rest later, %s',
  async (_mode, settings) => {
    await using game = await farm(settings);
    const { safeTargets, cycle, later, raids, ticks, strayPresses, pageLock } = game;
    const cutShort = cycle();
    await untilInTheMiddle(game);
    const whileGivenUp = await pageLock.withPageLock(async () => ({ raids: raids(), ticks: await ticks() }), {
      priority: 'HIGH',
    });
    expect(whileGivenUp.ticks).toBe(0);
    expect(whileGivenUp.raids.length).toBeLessThan(safeTargets.length);
    expect(await cutShort).toMatchObject({ nextLabel: 'retry' });

    later(RETRY_MS);
    await cycle();
    expect(raids()).toEqual(safeTargets);
    expect(strayPresses()).toEqual([]);
  },
);

const LIES_OVER = {
  cover: {
    show: ({ world }: PracticeGame) => world.switches.set({ frame: { cover: 'up' } }),
    lift: ({ world }: PracticeGame) => world.switches.set({ frame: { cover: 'down' } }),
  },
  dialog: {
    show: ({ tab }: PracticeGame) => tab.evaluate("Game.openDialog('/farm-lists/target?target=90001')"),
    lift: ({ tab }: PracticeGame) => tab.evaluate('Game.closeDialog()'),
  },
};

test.each(
  Object.entries(MODES).flatMap(([mode, settings]) =>
    (['cover', 'dialog'] as const).map((kind) => ({ mode, settings, kind })),
  ),
)('touches nothing under a $kind and goes on once it is gone, $mode', async ({ settings, kind }) => {
  await using game = await farm(settings);
  const { safeTargets, cycle, later, raids, pageCoverGuard } = game;
  const cutShort = cycle();
  await untilInTheMiddle(game);
  await LIES_OVER[kind].show(game);
  await cutShort;
  expect(game.touchesUnder(kind).filter(({ event }) => event !== 'pointermove')).toEqual([]);

  await LIES_OVER[kind].lift(game);
  await vi.waitFor(() => expect(pageCoverGuard.getPhase()).toBe('clear'), { timeout: 10_000 });
  later(INTERVAL_MS);
  await cycle();
  expect([...new Set(raids())]).toEqual(safeTargets);
});
