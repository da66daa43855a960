import { access } from './en/access.ts';
import { activity } from './en/activity.ts';
import { attackProtection } from './en/attackProtection.ts';
import { breaks } from './en/breaks.ts';
import { buildDiagnostics } from './en/buildDiagnostics.ts';
import { buildDirect } from './en/buildDirect.ts';
import { buildings } from './en/buildings.ts';
import { buildPage } from './en/buildPage.ts';
import { buildReasons } from './en/buildReasons.ts';
import { buildReview } from './en/buildReview.ts';
import { buildTemplates } from './en/buildTemplates.ts';
import { buildVisit } from './en/buildVisit.ts';
import { command } from './en/command.ts';
import { common } from './en/common.ts';
import { confirmations } from './en/confirmations.ts';
import { dashboard } from './en/dashboard.ts';
import { dataHub } from './en/dataHub.ts';
import { dual } from './en/dual.ts';
import { dualActivity } from './en/dualActivity.ts';
import { dualProblems } from './en/dualProblems.ts';
import { events } from './en/events.ts';
import { execution } from './en/execution.ts';
import { farm } from './en/farm.ts';
import { farmCandidates } from './en/farmCandidates.ts';
import { farmRun } from './en/farmRun.ts';
import { farmScout } from './en/farmScout.ts';
import { gold } from './en/gold.ts';
import { headings } from './en/headings.ts';
import { hero } from './en/hero.ts';
import { heroCodes } from './en/heroCodes.ts';
import { heroSettings } from './en/heroSettings.ts';
import { market } from './en/market.ts';
import { military } from './en/military.ts';
import { npc } from './en/npc.ts';
import { observations } from './en/observations.ts';
import { pageCover } from './en/pageCover.ts';
import { proxy } from './en/proxy.ts';
import { queue } from './en/queue.ts';
import { reasons } from './en/reasons.ts';
import { sessionSetup } from './en/sessionSetup.ts';
import { settings } from './en/settings.ts';
import { settingsTransfer } from './en/settingsTransfer.ts';
import { shell } from './en/shell.ts';
import { templateReview } from './en/templateReview.ts';
import { update } from './en/update.ts';
import { villages } from './en/villages.ts';
import { webAccess } from './en/webAccess.ts';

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
  ...reasons,
  ...buildVisit,
  ...settingsTransfer,
  ...proxy,
  ...gold,
  ...heroCodes,
  ...heroSettings,
  ...buildReasons,
  ...buildDirect,
  ...buildReview,
  ...buildPage,
  ...buildDiagnostics,
  ...farmCandidates,
  ...farmScout,
  ...buildTemplates,
  ...templateReview,
  ...webAccess,
  ...dualProblems,
  ...dualActivity,
  ...dual,
};
