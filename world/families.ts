import { buildingPages } from './pages/buildings/family.ts';
import { heroPages } from './pages/hero/family.ts';
import { mapPages } from './pages/map/family.ts';
import { marketPages } from './pages/market/family.ts';
import { profilePages } from './pages/profile/family.ts';
import { rallyPointPages } from './pages/rallyPoint/family.ts';
import { statisticsPages } from './pages/statistics/family.ts';
import { villagePages } from './pages/villages/family.ts';
import type { PageFamily } from './visit.ts';

/** Everybody who answers a signed-in player. */
export const PAGE_FAMILIES: readonly PageFamily[] = [
  villagePages,
  statisticsPages,
  profilePages,
  buildingPages,
  marketPages,
  rallyPointPages,
  heroPages,
  mapPages,
];
