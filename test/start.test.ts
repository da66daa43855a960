/*
 * Starts the bot while a cover lies over the game page, lifts the cover, and reads the world's
 * ledger to see that no press and no hand event but pointer moves fell on it.
 */
import { expect, test } from 'vitest';
import { loadBot } from './rig/rig.ts';

test('a start under a verification touches nothing, tells the owner, and goes on once it is gone', async () => {
  await using bot = await loadBot({ pace: 20 });
  const { world } = bot;
  const alertKinds = async () => (await bot.alerts()).map(({ kind }) => kind);

  world.switches.set({ frame: { cover: 'onNextMove' } });
  // The start is not awaited here: it stays pending under the cover, and the test must lift that
  // first.
  const start = bot.commands.startBot();
  await expect.poll(() => bot.status().pageCover.phase, { timeout: 30_000 }).toBe('covered');
  expect(await alertKinds()).toContain('pageCoveredNoTelegram');
  expect(bot.status().bot.state).toBe('starting');

  world.switches.set({ frame: { cover: 'down' } });
  expect((await start).bot).toEqual({ state: 'running', lastError: null });
  expect(await alertKinds()).toEqual([]);
  const { ledger } = world;
  const meant = ['button.playNow', 'a', 'a.village.resourceView'];
  await bot.atRest();
  const presses = ledger.of('press');
  expect(presses.slice(0, meant.length).map(({ element }) => element)).toEqual(meant);
  // An empty list means that every press was trusted and none landed under the cover.
  expect(presses.filter(({ trusted, under }) => !trusted || under)).toEqual([]);
  expect(ledger.of('hand').filter(({ under, event }) => under && event !== 'pointermove')).toEqual([]);
});
