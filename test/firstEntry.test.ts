/*
 * Starts a newcomer's bot whose saved world has no address: a command given before the game page
 * exists must still take effect, and a restart must not record the entry again.
 */
import { expect, test } from 'vitest';
import { loadBot } from './rig/rig.ts';

test('what had to wait for the game page is done once the bot is there', async () => {
  const worldWithoutAddress = { wuid: '7b1e0c52-practice-1' };
  await using bot = await loadBot({ isNewcomer: true, files: { 'config/selectedWorld.json': worldWithoutAddress } });
  await bot.commands.setDebugCursorEnabled(true);
  await bot.start();
  await bot.atRest();
  await bot.tab.locator('#talovenDebugCursor').waitFor();

  await bot.restart({ stopped: true });
  expect(await bot.activity('worldEntered')).toHaveLength(1);
});
