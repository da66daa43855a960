/*
 * Decides how serious an event is when no valid severity comes with it. The feed asks for this
 * default both when it records an event and when it reads a stored one. The table is keyed by
 * module and kind joined with a dot.
 */
import type { ActivityModule } from './activityEntry.ts';

/**
 * The feed also checks given severities against this list, and the type below is derived from it,
 * so a new level needs adding only here.
 */
export const ACTIVITY_SEVERITIES = ['info', 'success', 'warning', 'error'] as const;
export type ActivitySeverity = (typeof ACTIVITY_SEVERITIES)[number];

/** How an event counts when its module doesn't say; what is not listed is for information. */
const DEFAULT_SEVERITIES: { readonly [event in `${ActivityModule}.${string}`]?: ActivitySeverity } = {
  'farm.listsSent': 'success',
  'farm.listSkipped': 'warning',
  'farm.listSkippedUnnamed': 'warning',
  'build.upgradeQueued': 'success',
  'build.constructQueued': 'success',
  'build.taskWaiting': 'warning',
  'build.taskBlocked': 'warning',
  'build.goldFinished': 'success',
  'build.goldFinishUnproven': 'warning',
  'military.unitsOrdered': 'success',
  'military.buildingPaused': 'warning',
  'npc.exchangeDone': 'success',
  'npc.exchangeSkipped': 'warning',
  'market.merchantsSent': 'success',
  'market.offerCreated': 'success',
  'hero.oasisSent': 'success',
  'hero.oasisSkipped': 'warning',
  'attackDetection.newAttack': 'error',
  'attackDetection.scansWithAttacks': 'warning',
  'attackDetection.villageUnread': 'error',
  'attackDetection.blind': 'warning',
  'attackDetection.blindPageLost': 'warning',
  'autoDodge.troopsDodged': 'warning',
  'session.loggedIn': 'success',
  'session.sessionRestored': 'success',
  'session.pageRestored': 'success',
  'session.pageCoverCleared': 'success',
  'session.pageCoverFlappingCleared': 'success',
  'session.waitingLobbyLogin': 'warning',
  'session.waitingWorldSelection': 'warning',
  'session.signInFailed': 'error',
  'session.pageLost': 'error',
  'session.sessionLost': 'error',
  'session.pageCovered': 'error',
  'session.pageCoverFlapping': 'error',
  'system.runFailed': 'error',
};

/**
 * The compiler checks the module part of the table's keys but not the kind, so a misspelled kind
 * falls back to info: farm.listsSent gives success, farm.listSent gives info.
 */
export function defaultActivitySeverity(module: ActivityModule, kind: string): ActivitySeverity {
  return DEFAULT_SEVERITIES[`${module}.${kind}`] ?? 'info';
}
