import type { Dictionary } from './dictionaries.ts';
import { access } from './uk/access.ts';
import { activity } from './uk/activity.ts';
import { attackProtection } from './uk/attackProtection.ts';
import { breaks } from './uk/breaks.ts';
import { buildings } from './uk/buildings.ts';
import { command } from './uk/command.ts';
import { common } from './uk/common.ts';
import { confirmations } from './uk/confirmations.ts';
import { dashboard } from './uk/dashboard.ts';
import { dataHub } from './uk/dataHub.ts';
import { events } from './uk/events.ts';
import { execution } from './uk/execution.ts';
import { farm } from './uk/farm.ts';
import { farmRun } from './uk/farmRun.ts';
import { headings } from './uk/headings.ts';
import { hero } from './uk/hero.ts';
import { market } from './uk/market.ts';
import { military } from './uk/military.ts';
import { npc } from './uk/npc.ts';
import { observations } from './uk/observations.ts';
import { pageCover } from './uk/pageCover.ts';
import { queue } from './uk/queue.ts';
import { sessionSetup } from './uk/sessionSetup.ts';
import { settings } from './uk/settings.ts';
import { shell } from './uk/shell.ts';
import { update } from './uk/update.ts';
import { villages } from './uk/villages.ts';

export const uk: Dictionary = {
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
