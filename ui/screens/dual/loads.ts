/*
 * Asks the commands for the overview, the activity log and the shared settings, writes the answers
 * into the one ui object and redraws after each. The overview leads: it decides which workspace is
 * on show, and a change of workspace wipes what was loaded for the former one. Overlapping
 * overview loads are settled by a counter, overlapping log loads by a flag. The returned functions
 * share that counter and the key of the workspace shown.
 */
import type { Page } from '../../shell/page.ts';
import { callDualBridge } from './bridge.ts';
import { type DualUi, dualWorkspaceKey, resetDualWorkspaceState } from './model/state.ts';

export type DualLoads = {
  /** The overview first; nothing else is asked for when that fails. */
  refreshEverything(): Promise<void>;
  /** All but the activity log, and no overview while one is awaited: a slow answer would never be the newest. */
  poll(): Promise<unknown>;
  followWorkspaceChange(): Promise<unknown>;
  loadOlderAudit(): Promise<void>;
  loadOperationalState(): Promise<void>;
  forgetWorkspace(): void;
};

export type DualLoadsDeps = {
  ui: DualUi;
  commands: Pick<Page['commands'], 'getDualOverview' | 'getDualAuditPage' | 'getDualSharedSettings'>;
  workspace: Pick<Page['workspace'], 'load'>;
  webAccess: { load(): Promise<unknown>; reset(): void };
  draw(): void;
};

export function createDualLoads({ ui, commands, workspace, webAccess, draw }: DualLoadsDeps): DualLoads {
  // Counts overview requests, so that an answer can tell whether a newer request has been made
  // since.
  let newestLoad = 0;
  let shownKey: string | null = null;

  return {
    async refreshEverything() {
      await loadOverview();
      if (!ui.overview?.ok) return;
      await Promise.all([loadAudit(null), loadSharedSettings(), loadOperationalState(), webAccess.load()]);
    },
    poll: () =>
      Promise.all([ui.loading || loadOverview(), loadSharedSettings(), loadOperationalState(), webAccess.load()]),
    followWorkspaceChange: () => Promise.all([loadOverview(), loadSharedSettings()]),
    loadOlderAudit: () => loadAudit(ui.audit.nextCursor),
    loadOperationalState,
    forgetWorkspace,
  };

  async function loadOverview(): Promise<void> {
    const thisLoad = ++newestLoad;
    ui.loading = true;
    // Only the first load draws its waiting state; later ones leave the old content up until the
    // answer is in.
    if (!ui.loaded) draw();
    const answer = await callDualBridge(() => commands.getDualOverview());
    // With two requests under way, the answer to the first is dropped whichever comes first, and
    // loading stays true until the second has answered.
    if (thisLoad !== newestLoad) return;

    // Any other failure may pass, and so forgets nothing.
    if (answer.ok || answer.code === 'CREDENTIAL_ABSENT') {
      const key = answer.ok ? dualWorkspaceKey(answer) : null;
      // The first key ever seen forgets nothing. This must run before the next line, since
      // forgetWorkspace sets shownKey to null.
      if (shownKey !== null && key !== shownKey) forgetWorkspace();
      shownKey = key;
    }
    ui.loading = false;
    ui.loaded = true;
    ui.overview = answer;
    // A host that doesn't serve this screen refuses in a shape of its own, without a code.
    ui.loadErrorCode = answer.ok ? null : (answer.code ?? 'dual-response-invalid');
    // The remaining time is turned into a moment on the local clock: 9000 ms left means now plus
    // 9000. Without an executor the deadline is now, so no wait is left.
    ui.handoverDeadline = Date.now() + ('executor' in answer ? answer.executor.handoverRemainingMs : 0);
    draw();
  }

  async function loadAudit(cursor: number | null): Promise<void> {
    const { audit } = ui;
    // A second call while one is awaited does nothing, or the same older page would be appended
    // twice.
    if (audit.loading) return;
    audit.loading = true;
    const answer = await callDualBridge(() => commands.getDualAuditPage(cursor));
    audit.loading = false;
    audit.loaded = true;
    audit.errorCode = answer.ok ? null : answer.code;
    if (answer.ok) {
      audit.events = cursor === null ? answer.events : [...audit.events, ...answer.events];
      audit.nextCursor = answer.nextCursor;
    }
    draw();
  }

  async function loadSharedSettings(): Promise<void> {
    const { shared } = ui;
    const answer = await callDualBridge(() => commands.getDualSharedSettings());
    shared.errorCode = answer.ok ? null : answer.code;
    // After a failure the settings read before stay, with the error code beside them.
    if (answer.ok) shared.settings = answer.settings;
    draw();
  }

  async function loadOperationalState(): Promise<void> {
    await workspace.load();
    draw();
  }

  function forgetWorkspace(): void {
    resetDualWorkspaceState(ui);
    shownKey = null;
    webAccess.reset();
  }
}
