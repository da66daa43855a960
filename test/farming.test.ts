/*
 * Runs the farm worker in a practice world and judges it by what the game recorded: where troops
 * set out to, what was pressed and which boxes are still ticked. startFarm brings a bot to rest,
 * lets the test prepare the world, switches the farm on and returns the bot with readings added.
 * Tests then wait for a cycle to end or for its middle, where many of them take the page away,
 * cover it or change it. Raids are compared with safePlaces, a list taken once as startFarm
 * returns, so later changes in the world do not move the goal.
 */
import { expect, test } from 'vitest';
import type { FarmSettings } from '../src/modules/farm/farmSettings.ts';
import type { Scenario } from '../world/scenario.ts';
import { type Bot, MINUTE, seldomScans, startBot } from './rig/rig.ts';

/**
 * One list serves both as the rows for test.each and as the source of the Mode type, so a mode
 * added here does not compile until SETTINGS has an entry for it.
 */
const MODES = ['target by target', 'list by list', 'all at once'] as const;
type Mode = (typeof MODES)[number];

const SETTINGS: Readonly<Record<Mode, Partial<FarmSettings>>> = {
  'target by target': { farmingStrategy: 'hybrid' },
  'list by list': { sendAllEnabled: true },
  'all at once': { sendAllEnabled: true, sendAllStartMode: 'start-all' },
};

/** Lost and lossy last raids, rows that are off, a closed list, more rows than the screen holds, a list without troops. */
const FARMS: Scenario = {
  incoming: [],
  farmLists: { 703: { rows: 12 }, 704: null, 705: { rows: 2, expanded: true } },
};

/** What there is to press on the way to the lists and on their page. */
const MEANT = [
  ...['a.village.buildingView', 'path', 'a.tabItem', 'a.expandCollapse', 'input', 'button.startFarmList'],
  ...['a', 'button.deactivate', 'button.startAllFarmLists'],
];

/** The longest that the farm waits after a cycle that was cut short. */
const RETRY_MS = 90_000;

/** A bot whose farm is about to begin, and what the game itself knows of the farm's work. */
async function startFarm(mode: Mode, prepare: (bot: Bot) => unknown = () => {}) {
  const bot = await startBot({ scenario: FARMS, files: { 'config/farm.json': SETTINGS[mode] }, tune: seldomScans });
  // The bot must be at rest before the world is prepared and the presses are counted, or those of
  // its arrival would be taken for the farm's.
  await bot.atRest();
  await prepare(bot);
  const cycleEnds = () => bot.log.filter((line) => line.includes('FARM worker cycle completed'));
  const pressedBefore = bot.presses().length;
  let cycles = 0;
  await bot.run('farm.toggle');

  return Object.assign(bot, {
    /** Until the worker has ended one more cycle; answers what it says of that. */
    async cycle() {
      // The number is taken at the call, not when the wait ends. The first call waits for the
      // first logged ending and the second for the next, even if that is already in the log. A
      // test can therefore call cycle(), disturb the farm and await the promise later.
      const nth = cycles++;
      return bot.until(() => cycleEnds()[nth]);
    },
    safePlaces: safePlacesIn(bot),
    /** Every place that was raided, as often as it was. */
    raids: () =>
      bot
        .changes('troops set out')
        .map(({ to }) => nameOf(to))
        .sort(),
    ticks: () => bot.tab.locator(':checked').count(),
    // Presses made before the farm was switched on are cut off first. Of the rest, one is stray if
    // it was not trusted, if it has something recorded as `under`, or if its element is missing
    // from MEANT.
    strayPresses: () =>
      bot
        .presses()
        .slice(pressedBefore)
        .filter(({ trusted, under, element }) => !trusted || under || !MEANT.includes(element)),
    /** Until the first list is started, or the first unsafe target switched off. */
    untilInTheMiddle: () =>
      bot.until(() => bot.world.ledger.of('change').some(({ change }) => change.startsWith('farm '))),
  });
}

/** The targets of lists with troops that are on and whose last raid cost nothing. */
function safePlacesIn({ world }: Bot): string[] {
  const { farmLists, villages } = world.state();
  // A village with no t1, or with zero of them, is not manned, and the targets of its lists are
  // left out.
  const manned = villages.filter(({ troops }) => troops.t1).map(({ id }) => id);
  // Each row is judged by itself: it must be active and have either no last raid or a won one.
  // Repeats are kept, so a place that is safe in two lists would be expected twice.
  return farmLists
    .flatMap(({ villageId, targets }) => (manned.includes(villageId) ? targets : []))
    .filter(({ active, lastRaid }) => active && (!lastRaid || lastRaid.result === 'won'))
    .map(nameOf)
    .sort();
}

/**
 * The key list drops other properties and fixes the order, so a target row and the destination of
 * a departure become the same text. For example, { y: 5, x: -16, unit: 't1' } gives
 * {"x":-16,"y":5}.
 */
const nameOf = (place: unknown) => JSON.stringify(place, ['x', 'y']);

test.each(MODES)('raids every safe target once: %s', async (mode) => {
  await using game = await startFarm(mode);
  await game.cycle();
  await expect.poll(game.raids).toEqual(game.safePlaces);
  await expect.poll(game.ticks).toBe(0);
  expect(game.strayPresses()).toEqual([]);

  const { nextRunAt } = game.status().farm;
  // A next run later than the longest retry shows that the cycle ended in the ordinary way and was
  // not cut short.
  expect(nextRunAt).toBeGreaterThan(game.now() + RETRY_MS);
  await game.commands.stopBot();
  await game.start();
  // The cycle after the restart must end without a raid and leave the appointment as it was, which
  // shows that the time of the next run outlives a stop.
  await game.cycle();
  expect(game.raids()).toEqual(game.safePlaces);
  expect(game.status().farm.nextRunAt).toBe(nextRunAt);
});

test('leaves a place alone in every list once a raid from one of them was lost', async () => {
  let lost = '';
  await using game = await startFarm('target by target', ({ world }) => {
    const [near, far] = world.state().farmLists;
    const [won, lostFrom] = near?.targets ?? [];
    // If the practice world changes, this fails loudly; otherwise the test could pass without a
    // lost raid in it.
    if (!far || !won || lostFrom?.lastRaid?.result !== 'lost') throw new Error('The world has other farm lists');
    lost = nameOf(lostFrom);
    // The copy in the second list carries the last raid of another target, so its own row looks
    // harmless. The loss can be learned from the first list alone.
    far.targets.push({ ...lostFrom, id: 99_999, lastRaid: won.lastRaid });
  });
  // safePlaces judges row by row and therefore still holds the place; the farm has to know better,
  // and the last line takes the place out.
  expect(game.safePlaces).toContain(lost);
  await game.cycle();
  await expect.poll(game.raids).toEqual(game.safePlaces.filter((place) => place !== lost));
});

test.each(MODES)('gives the page up between two presses, and sends the rest later: %s', async (mode) => {
  await using game = await startFarm(mode);
  // The promise is kept, not awaited, because the page has to be taken while this cycle is
  // running.
  const cutShort = game.cycle();
  await game.untilInTheMiddle();
  // Both readings are taken while the page is held with high priority, so the farm cannot press in
  // between.
  const look = async () => ({ raids: game.raids().length, ticks: await game.ticks() });
  const { raids, ticks } = await game.withPage(look, { priority: 'HIGH' });
  expect(raids).toBeLessThan(game.safePlaces.length);
  expect(ticks).toBe(0);
  expect(await cutShort).toContain('Next retry');
  expect(game.status().farm.nextRunAt).toBeLessThanOrEqual(game.now() + RETRY_MS);

  await game.cycle();
  // The lists are compared with repeats included, so a place raided before the break and again
  // after it would fail here.
  await expect.poll(game.raids).toEqual(game.safePlaces);
  expect(game.strayPresses()).toEqual([]);
});

test('raids fewer places at a time where the page is always needed before all are ticked', async () => {
  await using game = await startFarm('target by target');
  const most = game.safePlaces.length / 3;
  for (let tries = 0; tries < 6 && game.raids().length === 0; tries += 1) {
    // The page is taken once more than a third of the places are ticked: with 12 safe places, at
    // the fifth tick. A farm that insisted on ticking them all would use up its six tries with
    // nothing sent.
    await game.until(async () => game.raids().length > 0 || (await game.ticks()) > most);
    await game.withPage(() => {}, { priority: 'HIGH' });
  }
  expect(game.raids().length).toBeGreaterThan(0);
  // Once it is left alone, it takes on more again.
  await game.until(() => new Set(game.raids()).size === game.safePlaces.length);
});

test('“Stop all” ends a run by hand too, which needs no switch', async () => {
  const settings = { 'config/farm.json': SETTINGS['list by list'] };
  await using bot = await startBot({ scenario: FARMS, files: settings, tune: seldomScans });
  await bot.atRest();
  const starts = () => bot.presses().filter(({ element }) => element === 'button.startFarmList');
  // The run is not awaited here, since it has to be stopped while it is at work. It is awaited
  // before the starts are counted, so a late second start would still be seen.
  const run = bot.run('farm.run-now');
  await bot.until(() => starts().length > 0);
  await bot.run('automation.stop-all');
  await run;
  expect(starts()).toHaveLength(1);
});

test.each<{ mode: Mode; handOn: string; what: string; change: 'move' | 'are drawn anew' | 'vanish' }>([
  { mode: 'target by target', handOn: '.startFarmList', what: '.farmListWrapper', change: 'move' },
  { mode: 'list by list', handOn: '.startFarmList', what: 'tr.slot', change: 'are drawn anew' },
  { mode: 'list by list', handOn: '.startFarmList', what: '.startFarmList', change: 'vanish' },
  { mode: 'all at once', handOn: '.openContextMenu a', what: 'tr.slot', change: 'move' },
])('presses what it meant or nothing when $what $change under its hand: $mode', async ({ mode, ...unrest }) => {
  await using game = await startFarm(mode);
  const disturbed = game.cycle();
  await game.untilInTheMiddle();
  await game.tab.evaluate(({ handOn, what, change }) => {
    // Each control sets off the change once. A control that was itself drawn anew is another
    // element and sets it off again.
    const reached = new WeakSet<Element>();
    document.addEventListener('pointerover', ({ target }) => {
      const control = target instanceof Element && target.closest(handOn);
      if (!control || reached.has(control)) return;
      reached.add(control);
      // querySelectorAll gives a fixed list, so moving or replacing elements does not upset the
      // loop. Putting each one first in its parent turns the order round: A B C becomes B A C and
      // then C B A.
      for (const one of document.querySelectorAll(what)) {
        if (change === 'move') one.parentElement?.prepend(one);
        else if (change === 'vanish') one.remove();
        else one.outerHTML = String(one.outerHTML);
      }
    });
  }, unrest);
  await disturbed;
  await game.tab.waitForLoadState('networkidle');
  // This asks only that no other place was raided; some safe ones may be missing, because pressing
  // nothing is allowed too.
  expect(game.safePlaces).toEqual(expect.arrayContaining(game.raids()));
  // The world is read afresh: had the farm switched off a safe target by mistake, it would be
  // missing here.
  expect(safePlacesIn(game)).toEqual(game.safePlaces);
  expect(game.strayPresses()).toEqual([]);
});

test.each<{ mode: Mode; kind: 'cover' | 'dialog'; comes: string; show: (game: Bot) => unknown }>([
  {
    mode: 'target by target',
    kind: 'cover',
    comes: 'at rest',
    show: ({ world }) => world.switches.set({ frame: { cover: 'up' } }),
  },
  {
    mode: 'all at once',
    kind: 'cover',
    comes: 'as the hand moves',
    show: ({ world }) => world.switches.set({ frame: { cover: 'onNextMove' } }),
  },
  {
    mode: 'list by list',
    kind: 'dialog',
    comes: 'at rest',
    show: ({ tab }) => tab.evaluate("Game.openDialog('/farm-lists/target?target=90001')"),
  },
])(
  'touches nothing under a $kind that comes $comes, and goes on once it is gone: $mode',
  async ({ mode, kind, show }) => {
    await using game = await startFarm(mode);
    const { world, tab } = game;
    const phase = () => game.status().pageCover.phase;
    const cutShort = game.cycle();
    await game.untilInTheMiddle();
    await show(game);
    await cutShort;
    // Moves of the pointer are left out, since the hand may already be on its way when the cover
    // comes; other touches are not excused.
    expect(game.touchesUnder(kind).filter(({ event }) => event !== 'pointermove')).toEqual([]);
    expect(phase()).not.toBe('clear');

    // The cover is taken down and the dialog closed whichever of them came, so the rows need no
    // clean-up of their own.
    world.switches.set({ frame: { cover: 'down' } });
    await tab.evaluate('Game.closeDialog()');
    await game.until(() => phase() === 'clear', { withinMs: MINUTE });
    // Repeats are dropped, because the test asks that every safe place is reached after the
    // disturbance, not how many cycles or raids that takes.
    const raided = () => [...new Set(game.raids())];
    await game.until(() => raided().length >= game.safePlaces.length, { withinMs: 10 * MINUTE });
    expect(raided()).toEqual(game.safePlaces);
  },
);

/** Changes the game's markup on every page, whenever something is drawn. */
const redraw = (change: () => void) => (bot: Bot) =>
  bot.tab.addInitScript(`new MutationObserver(${change}).observe(document, { childList: true, subtree: true })`);

test.each<{ mode: Mode; page: string; prepare: (bot: Bot) => unknown }>([
  {
    mode: 'target by target',
    page: 'only the boxes tell the id of a list',
    prepare: redraw(() => {
      // A handle that was moved is no longer inside its header and does not match again; without
      // that, the observer would keep setting itself off.
      for (const handle of document.querySelectorAll('.farmListHeader .dragAndDrop'))
        handle.closest('.farmListHeader')?.after(handle);
    }),
  },
  {
    mode: 'list by list',
    page: 'a closed list keeps its rows and draws them anew, late',
    prepare: ({ world }) => world.switches.set({ farmList: { collapsed: 'withRows', answer: 'slow' } }),
  },
  {
    mode: 'list by list',
    page: 'a start goes with a request that is sent on elsewhere',
    prepare: ({ tab }) =>
      tab.route('**/farm-lists/start', async (route) => {
        // Another request is answered and read to its end before the start goes on, so the farm
        // must not take that answer for the one to its start.
        await tab.evaluate(() => fetch('/').then((answer) => answer.text()));
        return route.fallback();
      }),
  },
])('raids every safe target where $page', async ({ mode, prepare }) => {
  await using game = await startFarm(mode, prepare);
  await game.cycle();
  await expect.poll(game.raids).toEqual(game.safePlaces);
});

test('never presses an entry of a menu that would delete its target', async () => {
  // The entry keeps its class for switching off and also gets the one for deleting. A class is an
  // attribute, which the observer does not watch, so this does not set it off again.
  const disguise = redraw(() => document.querySelector('.contextMenu .deactivate')?.classList.add('delete'));
  await using game = await startFarm('all at once', disguise);
  await game.cycle();
  expect(game.presses().filter(({ element }) => element.includes('delete'))).toEqual([]);
  // Nothing may be sent either: with the unsafe targets still on, a start of all lists would raid
  // them too.
  expect(game.raids()).toEqual([]);
});

test.each(['list by list', 'all at once'] as const)(
  'a start that met a lost session is not told as sent: %s',
  async (mode) => {
    await using game = await startFarm(mode, ({ tab, world }) =>
      tab.route('**/farm-lists/start', (route) => {
        // The session is lost just as the start request leaves, so the press itself succeeds and
        // only the answer can tell that nothing was sent.
        world.switches.set({ login: { session: 'lost' } });
        return route.fallback();
      }),
    );
    await game.cycle();
    expect(game.raids()).toEqual([]);
    expect(
      (await game.activity()).filter(({ module, kind }) => module === 'farm' && /started|sent/i.test(kind)),
    ).toEqual([]);
  },
);
