import type { StartScreen } from '../shell/page.ts';
import type { ViewName } from '../shell/views.ts';
import { startAttackProtection } from './attackProtection/view.ts';
import { startBreaks } from './breaks/view.ts';
import { startBuild } from './build/view.ts';
import { startDashboard } from './dashboard/view.ts';
import { startData } from './data/view.ts';
import { startDual } from './dual/view.ts';
import { startFarm } from './farm/view.ts';
import { startHero } from './hero/view.ts';
import { startLogs } from './logs/view.ts';
import { startMarket } from './market/view.ts';
import { startMilitary } from './military/view.ts';
import { startNpcExchange } from './npcExchange/view.ts';
import { startQueue } from './queue/view.ts';
import { startSystem } from './system/view.ts';
import { startVillages } from './villages/view.ts';

/** The screens that have something to show, in the order in which they are drawn. */
export const SCREENS: readonly { name: ViewName; start: StartScreen }[] = [
  { name: 'farm', start: startFarm },
  { name: 'build', start: startBuild },
  { name: 'queue', start: startQueue },
  { name: 'military', start: startMilitary },
  { name: 'hero', start: startHero },
  { name: 'attackProtection', start: startAttackProtection },
  { name: 'npcExchange', start: startNpcExchange },
  { name: 'market', start: startMarket },
  { name: 'breaks', start: startBreaks },
  { name: 'system', start: startSystem },
  { name: 'dual', start: startDual },
  { name: 'data', start: startData },
  { name: 'logs', start: startLogs },
  { name: 'villages', start: startVillages },
  { name: 'dashboard', start: startDashboard },
];
