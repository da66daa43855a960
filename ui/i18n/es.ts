import type { Dictionary } from './dictionaries.ts';
import { access } from './es/access.ts';
import { activity } from './es/activity.ts';
import { attackProtection } from './es/attackProtection.ts';
import { breaks } from './es/breaks.ts';
import { buildings } from './es/buildings.ts';
import { command } from './es/command.ts';
import { common } from './es/common.ts';
import { confirmations } from './es/confirmations.ts';
import { dashboard } from './es/dashboard.ts';
import { dataHub } from './es/dataHub.ts';
import { events } from './es/events.ts';
import { execution } from './es/execution.ts';
import { farm } from './es/farm.ts';
import { farmRun } from './es/farmRun.ts';
import { headings } from './es/headings.ts';
import { hero } from './es/hero.ts';
import { market } from './es/market.ts';
import { military } from './es/military.ts';
import { npc } from './es/npc.ts';
import { observations } from './es/observations.ts';
import { pageCover } from './es/pageCover.ts';
import { queue } from './es/queue.ts';
import { sessionSetup } from './es/sessionSetup.ts';
import { settings } from './es/settings.ts';
import { shell } from './es/shell.ts';
import { update } from './es/update.ts';
import { villages } from './es/villages.ts';

export const es: Dictionary = {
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
