import { createIsolation } from '../parts/isolated.ts';
import { tickLiveTimers } from '../parts/liveTimers.ts';
import { SCREENS } from '../screens/screens.ts';
import type { Page, Screen } from './page.ts';
import type { ViewName } from './views.ts';

const TICK_EVERY_MS = 1000;

/** Starts every screen, draws it with each status, moves it every second and tells it when it is looked at. */
export function startScreens(page: Page): void {
  const { navigation, status } = page;
  const screens = new Map<ViewName, Screen>();
  const startAlone = createIsolation('Starting the screen');
  const tickAlone = createIsolation('Renderer page tick');
  let shown = navigation.current();

  for (const { name, start } of SCREENS) {
    startAlone(name, () => {
      const screen = start(page);
      screens.set(name, screen);
      status.onDraw(name, screen.render);
    });
  }

  navigation.onShow((current) => {
    if (current !== shown) screens.get(shown)?.leave?.();
    shown = current;
    screens.get(current)?.enter?.();
    tickLiveTimers();
  });

  window.setInterval(() => {
    const now = Date.now();
    tickAlone('live-timers', () => tickLiveTimers(now));
    for (const [name, screen] of screens) tickAlone(name, () => screen.tick?.(now));
  }, TICK_EVERY_MS);
}
