/*
 * Builds the Ukrainian text table by joining per-area objects, each holding flat dotted keys and
 * string values, into one object of the Dictionary type. The work happens once, when the module
 * loads; there is no lookup or placeholder filling here, so callers receive raw templates. Area
 * names and key prefixes don't line up: confirmations carries dual, web and window keys, for
 * example. To find the home of a key, search for the key itself, not for a file named after its
 * prefix.
 */
import type { Dictionary } from './dictionaries.ts';
import { access } from './uk/access.ts';
import { activity } from './uk/activity.ts';
import { attackProtection } from './uk/attackProtection.ts';
import { breaks } from './uk/breaks.ts';
import { buildDiagnostics } from './uk/buildDiagnostics.ts';
import { buildDirect } from './uk/buildDirect.ts';
import { buildings } from './uk/buildings.ts';
import { buildPage } from './uk/buildPage.ts';
import { buildReasons } from './uk/buildReasons.ts';
import { buildReview } from './uk/buildReview.ts';
import { buildTemplates } from './uk/buildTemplates.ts';
import { buildVisit } from './uk/buildVisit.ts';
import { command } from './uk/command.ts';
import { common } from './uk/common.ts';
import { confirmations } from './uk/confirmations.ts';
import { dashboard } from './uk/dashboard.ts';
import { dataHub } from './uk/dataHub.ts';
import { dual } from './uk/dual.ts';
import { dualActivity } from './uk/dualActivity.ts';
import { dualProblems } from './uk/dualProblems.ts';
import { events } from './uk/events.ts';
import { execution } from './uk/execution.ts';
import { farm } from './uk/farm.ts';
import { farmCandidates } from './uk/farmCandidates.ts';
import { farmRun } from './uk/farmRun.ts';
import { farmScout } from './uk/farmScout.ts';
import { gold } from './uk/gold.ts';
import { headings } from './uk/headings.ts';
import { hero } from './uk/hero.ts';
import { heroCodes } from './uk/heroCodes.ts';
import { heroSettings } from './uk/heroSettings.ts';
import { market } from './uk/market.ts';
import { military } from './uk/military.ts';
import { npc } from './uk/npc.ts';
import { observations } from './uk/observations.ts';
import { pageCover } from './uk/pageCover.ts';
import { proxy } from './uk/proxy.ts';
import { queue } from './uk/queue.ts';
import { reasons } from './uk/reasons.ts';
import { sessionSetup } from './uk/sessionSetup.ts';
import { settings } from './uk/settings.ts';
import { settingsTransfer } from './uk/settingsTransfer.ts';
import { shell } from './uk/shell.ts';
import { templateReview } from './uk/templateReview.ts';
import { update } from './uk/update.ts';
import { villages } from './uk/villages.ts';
import { webAccess } from './uk/webAccess.ts';

/**
 * Spread order settles duplicates: the later object silently wins, and TypeScript reports no error
 * when two spreads share a key. If command and reasons both defined one key, the text from reasons
 * would be shown. The merge is shallow, which is enough because keys are whole dotted strings with
 * no nested objects. An area counts only once it is both imported and spread, and the Dictionary
 * annotation doesn't flag surplus keys that arrive through a spread.
 */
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
