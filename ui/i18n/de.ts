/*
 * Joins the German texts, which are kept in one module per topic, into a single flat dictionary.
 * The modules have no level of their own in the result: a text is found by its full key, such as
 * 'attackProtection.card.stateAlert', whichever module it comes from. The modules shown here check
 * their keys against the English module of the same name, and this object as a whole has to fit
 * the Dictionary type.
 */
import { access } from './de/access.ts';
import { activity } from './de/activity.ts';
import { attackProtection } from './de/attackProtection.ts';
import { breaks } from './de/breaks.ts';
import { buildDiagnostics } from './de/buildDiagnostics.ts';
import { buildDirect } from './de/buildDirect.ts';
import { buildings } from './de/buildings.ts';
import { buildPage } from './de/buildPage.ts';
import { buildReasons } from './de/buildReasons.ts';
import { buildReview } from './de/buildReview.ts';
import { buildTemplates } from './de/buildTemplates.ts';
import { buildVisit } from './de/buildVisit.ts';
import { command } from './de/command.ts';
import { common } from './de/common.ts';
import { confirmations } from './de/confirmations.ts';
import { dashboard } from './de/dashboard.ts';
import { dataHub } from './de/dataHub.ts';
import { dual } from './de/dual.ts';
import { dualActivity } from './de/dualActivity.ts';
import { dualProblems } from './de/dualProblems.ts';
import { events } from './de/events.ts';
import { execution } from './de/execution.ts';
import { farm } from './de/farm.ts';
import { farmCandidates } from './de/farmCandidates.ts';
import { farmRun } from './de/farmRun.ts';
import { farmScout } from './de/farmScout.ts';
import { gold } from './de/gold.ts';
import { headings } from './de/headings.ts';
import { hero } from './de/hero.ts';
import { heroCodes } from './de/heroCodes.ts';
import { heroSettings } from './de/heroSettings.ts';
import { market } from './de/market.ts';
import { military } from './de/military.ts';
import { npc } from './de/npc.ts';
import { observations } from './de/observations.ts';
import { pageCover } from './de/pageCover.ts';
import { proxy } from './de/proxy.ts';
import { queue } from './de/queue.ts';
import { reasons } from './de/reasons.ts';
import { sessionSetup } from './de/sessionSetup.ts';
import { settings } from './de/settings.ts';
import { settingsTransfer } from './de/settingsTransfer.ts';
import { shell } from './de/shell.ts';
import { templateReview } from './de/templateReview.ts';
import { update } from './de/update.ts';
import { villages } from './de/villages.ts';
import { webAccess } from './de/webAccess.ts';
import type { Dictionary } from './dictionaries.ts';

/**
 * A new topic needs both its import above and a spread here; the import alone adds no text. The
 * order matters only when two modules hold the same key: the later spread then wins without any
 * error, so a key in both settings and heroSettings would show the text of heroSettings. A prefix
 * of its own for each topic avoids that. The prefix needn't be the module's name, as buildReview
 * with its 'buildProposal.' keys shows.
 */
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
