import type { Dictionary } from './dictionaries.ts';
import { access } from './tr/access.ts';
import { activity } from './tr/activity.ts';
import { attackProtection } from './tr/attackProtection.ts';
import { breaks } from './tr/breaks.ts';
import { buildings } from './tr/buildings.ts';
import { command } from './tr/command.ts';
import { common } from './tr/common.ts';
import { confirmations } from './tr/confirmations.ts';
import { dashboard } from './tr/dashboard.ts';
import { dataHub } from './tr/dataHub.ts';
import { events } from './tr/events.ts';
import { execution } from './tr/execution.ts';
import { farm } from './tr/farm.ts';
import { farmRun } from './tr/farmRun.ts';
import { headings } from './tr/headings.ts';
import { hero } from './tr/hero.ts';
import { market } from './tr/market.ts';
import { military } from './tr/military.ts';
import { npc } from './tr/npc.ts';
import { observations } from './tr/observations.ts';
import { pageCover } from './tr/pageCover.ts';
import { queue } from './tr/queue.ts';
import { sessionSetup } from './tr/sessionSetup.ts';
import { settings } from './tr/settings.ts';
import { shell } from './tr/shell.ts';
import { update } from './tr/update.ts';
import { villages } from './tr/villages.ts';

export const tr: Dictionary = {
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
