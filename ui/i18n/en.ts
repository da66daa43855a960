import { access } from './en/access.ts';
import { activity } from './en/activity.ts';
import { attackProtection } from './en/attackProtection.ts';
import { breaks } from './en/breaks.ts';
import { buildings } from './en/buildings.ts';
import { command } from './en/command.ts';
import { common } from './en/common.ts';
import { confirmations } from './en/confirmations.ts';
import { dashboard } from './en/dashboard.ts';
import { dataHub } from './en/dataHub.ts';
import { events } from './en/events.ts';
import { execution } from './en/execution.ts';
import { farm } from './en/farm.ts';
import { farmRun } from './en/farmRun.ts';
import { headings } from './en/headings.ts';
import { hero } from './en/hero.ts';
import { market } from './en/market.ts';
import { military } from './en/military.ts';
import { npc } from './en/npc.ts';
import { observations } from './en/observations.ts';
import { pageCover } from './en/pageCover.ts';
import { queue } from './en/queue.ts';
import { sessionSetup } from './en/sessionSetup.ts';
import { settings } from './en/settings.ts';
import { shell } from './en/shell.ts';
import { update } from './en/update.ts';
import { villages } from './en/villages.ts';

/** Every text of the page. The other languages have the same keys. */
export const en = {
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
