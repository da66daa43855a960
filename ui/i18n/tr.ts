/*
 * Assembles the complete Turkish dictionary from topic modules, each of which contributes a flat
 * set of dotted keys. Every imported table is spread into a single object, so a lookup needs no
 * knowledge of which module a text came from. The modules are evaluated on import and the merge
 * happens once, when this module loads. Adding a topic takes two edits, an import and a matching
 * spread; an import alone puts nothing into the dictionary.
 */
import type { Dictionary } from './dictionaries.ts';
import { access } from './tr/access.ts';
import { activity } from './tr/activity.ts';
import { attackProtection } from './tr/attackProtection.ts';
import { breaks } from './tr/breaks.ts';
import { buildDiagnostics } from './tr/buildDiagnostics.ts';
import { buildDirect } from './tr/buildDirect.ts';
import { buildings } from './tr/buildings.ts';
import { buildPage } from './tr/buildPage.ts';
import { buildReasons } from './tr/buildReasons.ts';
import { buildReview } from './tr/buildReview.ts';
import { buildTemplates } from './tr/buildTemplates.ts';
import { buildVisit } from './tr/buildVisit.ts';
import { command } from './tr/command.ts';
import { common } from './tr/common.ts';
import { confirmations } from './tr/confirmations.ts';
import { dashboard } from './tr/dashboard.ts';
import { dataHub } from './tr/dataHub.ts';
import { dual } from './tr/dual.ts';
import { dualActivity } from './tr/dualActivity.ts';
import { dualProblems } from './tr/dualProblems.ts';
import { events } from './tr/events.ts';
import { execution } from './tr/execution.ts';
import { farm } from './tr/farm.ts';
import { farmCandidates } from './tr/farmCandidates.ts';
import { farmRun } from './tr/farmRun.ts';
import { farmScout } from './tr/farmScout.ts';
import { gold } from './tr/gold.ts';
import { headings } from './tr/headings.ts';
import { hero } from './tr/hero.ts';
import { heroCodes } from './tr/heroCodes.ts';
import { heroSettings } from './tr/heroSettings.ts';
import { market } from './tr/market.ts';
import { military } from './tr/military.ts';
import { npc } from './tr/npc.ts';
import { observations } from './tr/observations.ts';
import { pageCover } from './tr/pageCover.ts';
import { proxy } from './tr/proxy.ts';
import { queue } from './tr/queue.ts';
import { reasons } from './tr/reasons.ts';
import { sessionSetup } from './tr/sessionSetup.ts';
import { settings } from './tr/settings.ts';
import { settingsTransfer } from './tr/settingsTransfer.ts';
import { shell } from './tr/shell.ts';
import { templateReview } from './tr/templateReview.ts';
import { update } from './tr/update.ts';
import { villages } from './tr/villages.ts';
import { webAccess } from './tr/webAccess.ts';

/**
 * Spreads are applied from top to bottom, so if two modules define the same key, the later one
 * silently wins. For example, `buildReview` holds keys starting with `buildProposal.`; should
 * `templateReview` define one of the same keys, its text would be used, because it is spread
 * further down. The `Dictionary` annotation checks the merged result against the required shape,
 * but the compiler does not report surplus keys that arrive through a spread. Keep keys unique
 * across modules so that the order does not matter.
 */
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
