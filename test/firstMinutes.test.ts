/*
 * Follows a newcomer from the first screen into a game world, then closes the game's window. At
 * both stops the banner has to give the reason, and in between it has to disappear.
 */
import { expect, test } from 'vitest';
import { loadBot } from './rig/rig.ts';

test('the page says which game it is, why the bot is not in it, and puts its question in front', async () => {
  await using bot = await loadBot({
    isNewcomer: true,
    pagePace: 20,
    scenario: { switches: { lobby: { worlds: 'several' } } },
  });
  const screen = await bot.screen();
  const stoppage = () => screen.locator('#stoppageBanner').innerText();
  await expect.poll(() => screen.locator('#gameKind').innerText()).toBe('Real game');

  await screen.setViewportSize({ width: 700, height: 800 });
  await screen.locator('.tl-menu-button').click();
  await screen.locator('#primaryLifecycleButton').click();
  await expect.poll(stoppage).toMatch(/authentication failed\s+Choose the game world/);
  await screen.locator('#sessionSetupWorldList button').first().waitFor();
  // The start button was pressed inside the narrow screen's menu; that menu must have closed by
  // itself, or it would lie over the choice of worlds.
  expect(await screen.locator(':popover-open').count()).toBe(0);
  await screen.locator('#sessionSetupWorldList button').first().click();
  await expect.poll(() => bot.status().villages.length).toBeGreaterThan(0);
  await expect.poll(() => screen.locator('#stoppageBanner').isHidden()).toBe(true);

  await bot.tab.close();
  await expect.poll(stoppage).toContain("The game's window was closed");
});
