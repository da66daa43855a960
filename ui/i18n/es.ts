/*
 * Merges the Spanish texts of all areas of the interface into one flat dictionary. Each imported
 * part is an object of its own, and the export spreads them side by side, so a lookup needs only
 * the dotted key and not the part it comes from. The import of Dictionary is type-only and leaves
 * nothing behind at run time; it serves to check the merged object. A new part takes effect only
 * when it is both imported and spread.
 */
import type { Dictionary } from './dictionaries.ts';
import { access } from './es/access.ts';
import { activity } from './es/activity.ts';
import { attackProtection } from './es/attackProtection.ts';
import { breaks } from './es/breaks.ts';
import { buildDiagnostics } from './es/buildDiagnostics.ts';
import { buildDirect } from './es/buildDirect.ts';
import { buildings } from './es/buildings.ts';
import { buildPage } from './es/buildPage.ts';
import { buildReasons } from './es/buildReasons.ts';
import { buildReview } from './es/buildReview.ts';
import { buildTemplates } from './es/buildTemplates.ts';
import { buildVisit } from './es/buildVisit.ts';
import { command } from './es/command.ts';
import { common } from './es/common.ts';
import { confirmations } from './es/confirmations.ts';
import { dashboard } from './es/dashboard.ts';
import { dataHub } from './es/dataHub.ts';
import { dual } from './es/dual.ts';
import { dualActivity } from './es/dualActivity.ts';
import { dualProblems } from './es/dualProblems.ts';
import { events } from './es/events.ts';
import { execution } from './es/execution.ts';
import { farm } from './es/farm.ts';
import { farmCandidates } from './es/farmCandidates.ts';
import { farmRun } from './es/farmRun.ts';
import { farmScout } from './es/farmScout.ts';
import { gold } from './es/gold.ts';
import { headings } from './es/headings.ts';
import { hero } from './es/hero.ts';
import { heroCodes } from './es/heroCodes.ts';
import { heroSettings } from './es/heroSettings.ts';
import { market } from './es/market.ts';
import { military } from './es/military.ts';
import { npc } from './es/npc.ts';
import { observations } from './es/observations.ts';
import { pageCover } from './es/pageCover.ts';
import { proxy } from './es/proxy.ts';
import { queue } from './es/queue.ts';
import { reasons } from './es/reasons.ts';
import { sessionSetup } from './es/sessionSetup.ts';
import { settings } from './es/settings.ts';
import { settingsTransfer } from './es/settingsTransfer.ts';
import { shell } from './es/shell.ts';
import { templateReview } from './es/templateReview.ts';
import { update } from './es/update.ts';
import { villages } from './es/villages.ts';
import { webAccess } from './es/webAccess.ts';

/**
 * Spreading copies the keys in the order written, so if two parts hold the same key, the later one
 * silently wins; with the key in both common and dual, the text from dual is used. Keys therefore
 * have to be unique across the parts, not just within one, and the order matters only where they
 * are not. The Dictionary annotation lets the type checker reject a merged object that lacks a key
 * the type requires. It compares types, so it does not notice a wrong translation.
 */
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
