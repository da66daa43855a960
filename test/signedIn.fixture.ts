import type { Browser, Page } from 'playwright-core';
import type { PracticeWorld } from '../world/world.ts';

/** Opens a page of a practice world in a browser context of its own, in which the player is signed in already. */
export async function openSignedIn(browser: Browser, world: PracticeWorld, address = '/dorf1.php'): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  await world.attach(context);
  const { name, password } = world.state().player;
  const url = `${world.worldUrl}/login.php`;
  const { headers } = world.answer({ method: 'POST', url, body: String(new URLSearchParams({ name, password })) });
  const [cookie = '', value = ''] = headers['set-cookie']?.split(/[=;]/) ?? [];
  await context.addCookies([{ name: cookie, value, url }]);
  const tab = await context.newPage();
  await tab.goto(world.worldUrl + address);
  return tab;
}
