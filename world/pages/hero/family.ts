/*
 * Gathers the hero's addresses; the adventure list has its own routes, apart from the tabs.
 */
import type { PageFamily } from '../../visit.ts';
import { adventureList, explore } from './adventures.ts';
import { heroTabs, lastTab } from './heroPage.ts';

export const heroPages: PageFamily = {
  routes: {
    '/hero': lastTab,
    ...heroTabs,
    '/hero/adventures': adventureList,
    '/hero/adventures/explore': explore,
  },
};
