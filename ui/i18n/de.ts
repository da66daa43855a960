import { access } from './de/access.ts';
import { activity } from './de/activity.ts';
import { attackProtection } from './de/attackProtection.ts';
import { breaks } from './de/breaks.ts';
import { buildings } from './de/buildings.ts';
import { command } from './de/command.ts';
import { common } from './de/common.ts';
import { confirmations } from './de/confirmations.ts';
import { dashboard } from './de/dashboard.ts';
import { dataHub } from './de/dataHub.ts';
import { events } from './de/events.ts';
import { execution } from './de/execution.ts';
import { farm } from './de/farm.ts';
import { farmRun } from './de/farmRun.ts';
import { headings } from './de/headings.ts';
import { hero } from './de/hero.ts';
import { market } from './de/market.ts';
import { military } from './de/military.ts';
import { npc } from './de/npc.ts';
import { observations } from './de/observations.ts';
import { pageCover } from './de/pageCover.ts';
import { queue } from './de/queue.ts';
import { sessionSetup } from './de/sessionSetup.ts';
import { settings } from './de/settings.ts';
import { shell } from './de/shell.ts';
import { update } from './de/update.ts';
import { villages } from './de/villages.ts';
import type { Dictionary } from './dictionaries.ts';

export const de: Dictionary = {
  ...access,
  ...activity,
  ...attackProtection,
  ...breaks,
  ...buildings,
  ...command,
  ...common,
  ...confirmations,
  ...dashboard,
  ...dataHub,
  ...events,
  ...execution,
  ...farm,
  ...farmRun,
  ...headings,
  ...hero,
  ...market,
  ...military,
  ...npc,
  ...observations,
  ...pageCover,
  ...queue,
  ...sessionSetup,
  ...settings,
  ...shell,
  ...update,
  ...villages,
};
