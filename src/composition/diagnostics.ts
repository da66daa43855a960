/*
 * Supplies the desktop with three things for a diagnostics file: collectors for its content, a
 * list of values to keep out of it, and a signal that a run has failed. Collectors and secrets are
 * functions, so both describe the moment of writing the file and not that of composition. Nothing
 * is stored here.
 */
import { activityFeed } from '../core/activityFeed.ts';
import { logStore } from '../logging/logStore.ts';
import type { DiagnosticsCollectors } from '../modules/diagnostics/diagnosticsSnapshot.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Release } from './release.ts';
import type { Workspace } from './workspace.ts';

export type DiagnosticsSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  release: Release;
  controls: Controls;
  game: Game;
};

/** What the desktop needs for a diagnostics file: what goes into it, what must not, and when it is time. */
export function composeDiagnostics({ foundation, workspace, release, controls, game }: DiagnosticsSurroundings) {
  const { config, runtimeState, selectedWorldStore } = foundation;

  const collectors: DiagnosticsCollectors = {
    application: release.getIdentity,
    updates: release.getUpdateDiagnostics,
    // Reports the world bound to the workspace and the one selected on this device side by side,
    // so a difference between them shows. Without a binding the first host is undefined.
    workspace: () => ({
      workspaceId: workspace.getWorkspaceId(),
      world: { host: workspace.getWorkspaceBinding()?.worldHost },
      localWorld: { host: foundation.getSelectedWorldHost() },
      appDataRoot: getAppDataRootDecision().root,
    }),
    modules: controls.getStatusSnapshot,
    recentLogs: logStore.getLogHistory,
    recentEvents: () => activityFeed.getActivityJournal().events,
  };

  return {
    collectors,
    // Reads the values at each call, so credentials changed after composition are covered too.
    // `flatMap` drops what is not set: `['u', null, undefined, '42']` becomes `['u', '42']`.
    listSecrets: () =>
      [
        config.username,
        config.password,
        selectedWorldStore.getSelectedWorld().avatarName,
        config.telegram.botToken,
        ...config.telegram.chatIds,
        ...game.browserProxy.listSecrets(),
      ].flatMap((secret) => secret ?? []),
    onRunFailed(listener: () => void) {
      runtimeState.onTransition((state) => {
        // Every first start ends with the question which world to play, and that is no failure.
        const isAsking = game.session.getSessionSetupState().state === 'world-selection-required';
        // `error` always reports; `auth-failed` does so only if the session is not asking for a
        // world. The listener stays subscribed and is called again for each later failure.
        if (state === 'error' || (state === 'auth-failed' && !isAsking)) listener();
      });
    },
  };
}
