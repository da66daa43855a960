/*
 * Builds the complete Polish dictionary by merging the per-topic tables under pl/ into one flat
 * object. Each topic module exports a table of message ids and texts, and each imported table is
 * spread exactly once into the result. The merge runs once, when this module loads, so the outcome
 * is a fixed set of strings with no trace of which table an id came from. Dictionary is a
 * type-only import and leaves no run-time dependency on dictionaries.ts.
 */
import type { Dictionary } from './dictionaries.ts';
import { access } from './pl/access.ts';
import { activity } from './pl/activity.ts';
import { attackProtection } from './pl/attackProtection.ts';
import { breaks } from './pl/breaks.ts';
import { buildDiagnostics } from './pl/buildDiagnostics.ts';
import { buildDirect } from './pl/buildDirect.ts';
import { buildings } from './pl/buildings.ts';
import { buildPage } from './pl/buildPage.ts';
import { buildReasons } from './pl/buildReasons.ts';
import { buildReview } from './pl/buildReview.ts';
import { buildTemplates } from './pl/buildTemplates.ts';
import { buildVisit } from './pl/buildVisit.ts';
import { command } from './pl/command.ts';
import { common } from './pl/common.ts';
import { confirmations } from './pl/confirmations.ts';
import { dashboard } from './pl/dashboard.ts';
import { dataHub } from './pl/dataHub.ts';
import { dual } from './pl/dual.ts';
import { dualActivity } from './pl/dualActivity.ts';
import { dualProblems } from './pl/dualProblems.ts';
import { events } from './pl/events.ts';
import { execution } from './pl/execution.ts';
import { farm } from './pl/farm.ts';
import { farmCandidates } from './pl/farmCandidates.ts';
import { farmRun } from './pl/farmRun.ts';
import { farmScout } from './pl/farmScout.ts';
import { gold } from './pl/gold.ts';
import { headings } from './pl/headings.ts';
import { hero } from './pl/hero.ts';
import { heroCodes } from './pl/heroCodes.ts';
import { heroSettings } from './pl/heroSettings.ts';
import { market } from './pl/market.ts';
import { military } from './pl/military.ts';
import { npc } from './pl/npc.ts';
import { observations } from './pl/observations.ts';
import { pageCover } from './pl/pageCover.ts';
import { proxy } from './pl/proxy.ts';
import { queue } from './pl/queue.ts';
import { reasons } from './pl/reasons.ts';
import { sessionSetup } from './pl/sessionSetup.ts';
import { settings } from './pl/settings.ts';
import { settingsTransfer } from './pl/settingsTransfer.ts';
import { shell } from './pl/shell.ts';
import { templateReview } from './pl/templateReview.ts';
import { update } from './pl/update.ts';
import { villages } from './pl/villages.ts';
import { webAccess } from './pl/webAccess.ts';

/**
 * Order matters only when two tables share an id: the later spread silently wins, and TypeScript
 * does not report an overlap between two spreads. If dual also defined 'dual.common.unknown',
 * which confirmations holds, its text would replace that one because dual comes last. Prefixes do
 * not follow table names, so check an id against the other tables before adding it. A new topic
 * needs both its import and its spread here; an import alone adds nothing to the dictionary.
 */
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
