/*
 * Holds the updater's state as an immutable value, together with the table of phase moves it may
 * make. A state is created from the configuration, replaced through applyUpdateTransition, and
 * combined with the configuration into a status for display. The boundary decision and the
 * diagnostics are both cut from that status, not from the state. Nothing is stored here, so the
 * caller has to keep the state each transition returns.
 */
import type { UpdateConfiguration } from './plan/updateConfiguration.ts';
import type { UpdaterPhase } from './updaterContract.ts';

export type UpdateState = Readonly<{
  phase: UpdaterPhase;
  currentVersion: string | null;
  availableVersion: string | null;
  releasedAt: string | null;
  progressPercent: number | null;
  lastCheckAt: string | null;
  lastCheckCode: string | null;
  lastErrorCode: string | null;
}>;

/**
 * Leaves out the phase, which has to pass the transition table, and the running version, which
 * stays as it was first set.
 */
export type UpdatePatch = Partial<Omit<UpdateState, 'phase' | 'currentVersion'>>;

/** What the control page is told: no feed address, key or path. */
export type UpdateStatus = ReturnType<typeof toPublicUpdateProjection>;

/** An install that works is not in here: it ends the process. */
const UPDATE_TRANSITIONS: Readonly<Record<UpdaterPhase, readonly UpdaterPhase[]>> = {
  idle: ['checking'],
  checking: ['up-to-date', 'available', 'failed'],
  'up-to-date': ['checking'],
  available: ['checking', 'downloading'],
  downloading: ['ready', 'failed'],
  ready: ['installing'],
  installing: ['failed'],
  failed: ['checking'],
  disabled: [],
  'configuration-error': [],
};

/**
 * 'failed' is absent, so a failed download reports no update even while availableVersion is still
 * set.
 */
const UPDATE_AVAILABLE_PHASES: readonly UpdaterPhase[] = ['available', 'downloading', 'ready', 'installing'];

export function createInitialUpdateState(
  { availability }: UpdateConfiguration,
  currentVersion: string | null,
): UpdateState {
  // An availability other than 'enabled' becomes the phase itself. For 'disabled' and
  // 'configuration-error' the table has no way out, so such a state stays put.
  return {
    phase: availability === 'enabled' ? 'idle' : availability,
    currentVersion,
    availableVersion: null,
    releasedAt: null,
    progressPercent: null,
    lastCheckAt: null,
    lastCheckCode: null,
    lastErrorCode: null,
  };
}

/** Null where the table doesn't lead there. */
export function applyUpdateTransition(state: UpdateState, phase: UpdaterPhase, patch: UpdatePatch): UpdateState | null {
  // Fields the patch leaves out carry over: an old lastErrorCode stays until a patch sets it to
  // null.
  return isUpdateTransitionAllowed(state.phase, phase) ? { ...state, ...patch, phase } : null;
}

export function toPublicUpdateProjection(
  state: UpdateState,
  configuration: UpdateConfiguration,
  automationActive: boolean,
) {
  const { code: configurationCode, channel, platform, arch } = configuration;
  const enabled = configuration.availability === 'enabled' ? configuration : null;
  const installSupported = enabled?.installSupported ?? false;
  // The actions ask for more than the table does: 'available' may lead to 'downloading', yet
  // canDownload is false where installing isn't supported, and a 'ready' update has to wait while
  // automation is active.
  return {
    ...state,
    configured: enabled !== null,
    configurationCode,
    channel,
    platform,
    arch,
    installSupported,
    installUnsupportedCode: enabled?.installUnsupportedCode ?? null,
    distribution: enabled?.distribution ?? null,
    updateMode: enabled?.updateMode ?? null,
    actions: {
      canCheck: isUpdateTransitionAllowed(state.phase, 'checking'),
      canDownload: state.phase === 'available' && installSupported,
      canInstall: state.phase === 'ready' && !automationActive,
    },
    installBlockedByAutomation: automationActive,
  };
}

/** As the release's readiness reads it. */
export function toUpdaterBoundaryDecision(status: UpdateStatus) {
  const { phase, channel, currentVersion, availableVersion: latestVersion } = status;
  // The code is the first one that isn't null: the last error, then the configuration, then the
  // last check.
  return {
    phase,
    channel,
    currentVersion,
    latestVersion,
    updateAvailable: latestVersion !== null && UPDATE_AVAILABLE_PHASES.includes(phase),
    code: status.lastErrorCode ?? status.configurationCode ?? status.lastCheckCode,
  };
}

export function toUpdateDiagnostics(status: UpdateStatus) {
  // Works by leaving out, so a field added to the status later shows up in the diagnostics unless
  // it is listed here too.
  const { releasedAt, progressPercent, actions, installUnsupportedCode, installBlockedByAutomation, ...kept } = status;
  return kept;
}

function isUpdateTransitionAllowed(from: UpdaterPhase, to: UpdaterPhase): boolean {
  return UPDATE_TRANSITIONS[from].includes(to);
}
