import type { Dictionary } from './dictionaries.ts';
import { access } from './pl/access.ts';
import { activity } from './pl/activity.ts';
import { attackProtection } from './pl/attackProtection.ts';
import { breaks } from './pl/breaks.ts';
import { buildings } from './pl/buildings.ts';
import { command } from './pl/command.ts';
import { common } from './pl/common.ts';
import { confirmations } from './pl/confirmations.ts';
import { dashboard } from './pl/dashboard.ts';
import { dataHub } from './pl/dataHub.ts';
import { events } from './pl/events.ts';
import { execution } from './pl/execution.ts';
import { farm } from './pl/farm.ts';
import { farmRun } from './pl/farmRun.ts';
import { headings } from './pl/headings.ts';
import { hero } from './pl/hero.ts';
import { market } from './pl/market.ts';
import { military } from './pl/military.ts';
import { npc } from './pl/npc.ts';
import { observations } from './pl/observations.ts';
import { pageCover } from './pl/pageCover.ts';
import { queue } from './pl/queue.ts';
import { sessionSetup } from './pl/sessionSetup.ts';
import { settings } from './pl/settings.ts';
import { shell } from './pl/shell.ts';
import { update } from './pl/update.ts';
import { villages } from './pl/villages.ts';

export const pl: Dictionary = {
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
