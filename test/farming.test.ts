import { expect, test, vi } from 'vitest';
import type { FarmSettings } from '../src/modules/farm/farmSettings.ts';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeFarm } from './practiceFarm.fixture.ts';
import { usePracticeGames } from './practiceRoads.fixture.ts';

/** Lost and lossy last raids, rows that are off, a closed list, more rows than the screen holds, a list without troops. */
const FARMS: Scenario = {
  incoming: [],
  farmLists: { 703: { rows: 16 }, 704: null, 705: { rows: 2, expanded: true } },
};

const MODES = {
  'target by target': { farmingStrategy: 'hybrid' },
  'list by list': { sendAllEnabled: true },
  'all at once': { sendAllEnabled: true, sendAllStartMode: 'start-all' },
} as const satisfies Record<string, Partial<FarmSettings>>;

type Mode = keyof typeof MODES;

/** What there is to press on the way to the lists and on their page. */
const MEANT = [
  ...['a.village.buildingView', 'path', 'a.tabItem', 'a.expandCollapse', 'input', 'button.startFarmList'],
  ...['a', 'button.deactivate', 'button.startAllFarmLists'],
];

/** The longest that the farm waits after a cycle that was cut short, and after any. */
const RETRY_MS = 90_000;
const INTERVAL_MS = 300_000;

const play = usePracticeGames();

/** The farm as the bot composes it, and what the game knows of its work. */
async function farm(mode: Mode) {
  const game = await play({ scenario: FARMS });
  const { world, tab, page } = game;
  let skippedMs = 0;
  const { runFarmQueueCycle, getFarmNextRunAt } = createPracticeFarm(game, {
    settings: MODES[mode],
    now: () => Date.now() + skippedMs,
  });

  const { farmLists, villages } = world.state();
  const manned = villages.filter(({ troops }) => troops.t1).map(({ id }) => id);
  const safeTargets = farmLists
    .filter(({ villageId }) => manned.includes(villageId))
    .flatMap(({ targets }) =>
      targets.filter(({ active, lastRaid }) => active && (lastRaid?.result ?? 'won') === 'won'),
    );
  const placeOf = (place: unknown) => JSON.stringify(place, ['x', 'y']);
  const changes = () => world.ledger.of('change');

  return {
    ...game,
    getFarmNextRunAt,
    cycle: () => runFarmQueueCycle(page),
    later(ms: number) {
      skippedMs += ms;
    },
    /** Every place that may be raided, and every one that was, as often as it was. */
    safePlaces: safeTargets.map(placeOf).sort(),
    raids: () =>
      changes()
        .flatMap(({ change, facts }) => (change === 'troops set out' ? placeOf(facts.to) : []))
        .sort(),
    ticks: () => tab.locator(':checked').count(),
    strayPresses: () =>
      game.presses().filter(({ trusted, under, element }) => !trusted || under || !MEANT.includes(element)),
    /** Until the first list is started, or the first unsafe target switched off. */
    untilInTheMiddle: () =>
      vi.waitFor(() => expect(changes().some(({ change }) => change.startsWith('farm '))).toBe(true), {
        timeout: 60_000,
        interval: 5,
      }),
  };
}

test.each(Object.keys(MODES) as Mode[])('raids every safe target once: %s', async (mode) => {
  await using game = await farm(mode);
  await game.cycle();
  await expect.poll(game.raids).toEqual(game.safePlaces);
  await expect.poll(game.ticks).toBe(0);
  expect(game.strayPresses()).toEqual([]);

  const nextRunAt = game.getFarmNextRunAt();
  expect(nextRunAt).toBeGreaterThan(Date.now() + RETRY_MS);
  await game.cycle();
  expect(game.raids()).toEqual(game.safePlaces);
  expect(game.getFarmNextRunAt()).toBe(nextRunAt);
});

test.each(Object.keys(MODES) as Mode[])(
  'gives the page up between two presses, and sends the rest later: %s',
  async (mode) => {
    await using game = await farm(mode);
    const cutShort = game.cycle();
    await game.untilInTheMiddle();
    const look = async () => ({ raids: game.raids().length, ticks: await game.ticks() });
    const { raids, ticks } = await game.pageLock.withPageLock(look, { priority: 'HIGH' });
    expect(raids).toBeLessThan(game.safePlaces.length);
    expect(ticks).toBe(0);
    expect(await cutShort).toMatchObject({ nextLabel: 'retry' });

    game.later(RETRY_MS);
    await game.cycle();
    await expect.poll(game.raids).toEqual(game.safePlaces);
    expect(game.strayPresses()).toEqual([]);
  },
);

const LISTS = '.farmListWrapper';
const ROWS = 'tr.slot';

test.each<{ mode: Mode; handOn: string; change: 'move' | 'are drawn anew' | 'vanish'; what: string }>([
  { mode: 'target by target', handOn: '.startFarmList', what: LISTS, change: 'move' },
  { mode: 'list by list', handOn: '.startFarmList', what: ROWS, change: 'are drawn anew' },
  { mode: 'list by list', handOn: '.startFarmList', what: '.startFarmList', change: 'vanish' },
  { mode: 'all at once', handOn: '.openContextMenu a', what: ROWS, change: 'move' },
])('presses what it meant or nothing when $what $change under its hand: $mode', async ({ mode, ...unrest }) => {
  await using game = await farm(mode);
  const disturbed = game.cycle();
  await game.untilInTheMiddle();
  await game.tab.evaluate(({ handOn, what, change }) => {
    const changed = new WeakSet<Element>();
    document.addEventListener('pointerover', ({ target }) => {
      const control = target instanceof Element && target.closest(handOn);
      if (!control || changed.has(control)) return;
      changed.add(control);
      for (const one of document.querySelectorAll(what)) {
        if (change === 'move') one.parentElement?.prepend(one);
        else if (change === 'vanish') one.remove();
        else one.outerHTML = String(one.outerHTML);
      }
    });
  }, unrest);
  await disturbed;
  expect(game.safePlaces).toEqual(expect.arrayContaining(game.raids()));

  game.later(INTERVAL_MS);
  await game.cycle();
  await expect.poll(() => [...new Set(game.raids())]).toEqual(game.safePlaces);
  expect(game.strayPresses()).toEqual([]);
});

test.each<{ mode: Mode; kind: 'cover' | 'dialog' }>([
  { mode: 'target by target', kind: 'cover' },
  { mode: 'list by list', kind: 'dialog' },
  { mode: 'all at once', kind: 'cover' },
])('touches nothing under a $kind, and goes on once it is gone: $mode', async ({ mode, kind }) => {
  await using game = await farm(mode);
  const { world, tab, pageCoverGuard } = game;
  const cutShort = game.cycle();
  await game.untilInTheMiddle();
  if (kind === 'cover') world.switches.set({ frame: { cover: 'up' } });
  else await tab.evaluate("Game.openDialog('/farm-lists/target?target=90001')");
  await cutShort;
  expect(game.touchesUnder(kind).filter(({ event }) => event !== 'pointermove')).toEqual([]);
  expect(pageCoverGuard.getPhase()).not.toBe('clear');

  world.switches.set({ frame: { cover: 'down' } });
  await tab.evaluate('Game.closeDialog()');
  await expect.poll(pageCoverGuard.getPhase, { timeout: 10_000 }).toBe('clear');
  game.later(INTERVAL_MS);
  await game.cycle();
  await expect.poll(() => [...new Set(game.raids())]).toEqual(game.safePlaces);
});
