import type { StartScreen } from '../shell/page.ts';
import type { ViewName } from '../shell/views.ts';
import { startBreaks } from './breaks/view.ts';
import { startDashboard } from './dashboard/view.ts';
import { startData } from './data/view.ts';
import { startFarm } from './farm/view.ts';
import { startLogs } from './logs/view.ts';
import { startVillages } from './villages/view.ts';

/** The screens that have something to show, in the order in which they are drawn. */
export const SCREENS: readonly { name: ViewName; start: StartScreen }[] = [
  { name: 'farm', start: startFarm },
  { name: 'breaks', start: startBreaks },
  { name: 'data', start: startData },
  { name: 'logs', start: startLogs },
  { name: 'villages', start: startVillages },
  { name: 'dashboard', start: startDashboard },
];
