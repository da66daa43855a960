/*
 * Runs the update cycle as a small state machine: a check yields a verified release, a download
 * fetches it and compares its digest, and an install hands over to the engine. The actions share
 * the current phase and that release, so they only work in this order. Each phase change goes
 * through `commit`, which also tells the subscribers; refusals and failures come back as answers
 * with a code instead of exceptions.
 */
import { createLogger } from '../../logging/logger.ts';
import { errorCode } from '../../utils/errors.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { letGo } from '../../utils/letGo.ts';
import { createListeners } from '../../utils/listeners.ts';
import { clamp } from '../../utils/numbers.ts';
import { hasDigest } from './engines/artifactFile.ts';
import { UPDATE_ENGINE_CODE, type UpdateEngine } from './engines/updateEngine.ts';
import { evaluateFeed } from './evaluateFeed.ts';
import type { FetchManifest } from './manifestFetcher.ts';
import type { VerifiedRelease } from './plan/manifestPayload.ts';
import { PORTABLE_UPDATE_FAILURE_CODES } from './plan/portableCodes.ts';
import type { UpdateConfiguration } from './plan/updateConfiguration.ts';
import type { UpdaterPhase } from './updaterContract.ts';
import {
  applyUpdateTransition,
  createInitialUpdateState,
  toPublicUpdateProjection,
  type UpdatePatch,
  type UpdateStatus,
} from './updateState.ts';

/** Finds, fetches and installs the program's own updates. Nothing is installed unasked, or while the bot plays. */
export type UpdateService = {
  getStatus(): UpdateStatus;
  checkForUpdates(): Promise<UpdateAnswer>;
  downloadUpdate(): Promise<UpdateAnswer>;
  installUpdate(): Promise<UpdateAnswer>;
  subscribe(listener: (status: UpdateStatus) => void): () => void;
};

/**
 * `status` is taken when the answer is made, so it already shows the phase that the action has
 * moved to.
 */
export type UpdateAnswer = { ok: boolean; code: string; status: UpdateStatus };

export type UpdateServiceDeps = {
  configuration: UpdateConfiguration;
  currentVersion: string | null;
  fetchManifest: FetchManifest;
  engine: UpdateEngine;
  /**
   * Asked anew for each status and each install, because it can change at any time.
   */
  isAutomationActive: () => boolean;
};

type Action = 'check' | 'download' | 'install';

const UPDATE_SERVICE_CODE = {
  CHECK_IN_PROGRESS: 'update-check-in-progress',
  CHECK_FAILED: 'update-check-failed',
  BUSY: 'update-busy',
  NOT_AVAILABLE: 'update-not-available',
  ARTIFACT_INTEGRITY_FAILED: 'update-artifact-integrity-failed',
  DOWNLOADED: 'update-downloaded',
  NOT_READY: 'update-not-ready',
  INSTALL_BLOCKED_AUTOMATION_ACTIVE: 'update-install-blocked-automation-active',
  INSTALL_STARTED: 'update-install-started',
} as const;

const CODE = UPDATE_SERVICE_CODE;
/**
 * 'ready' counts as busy too: a new check would otherwise replace the release while its downloaded
 * file waits to be installed.
 */
const BUSY_PHASES: readonly UpdaterPhase[] = ['downloading', 'ready', 'installing'];
/**
 * Error codes outside this list are not passed on; the caller's general code takes their place.
 */
const ENGINE_FAILURE_CODES = [...Object.values(UPDATE_ENGINE_CODE), ...PORTABLE_UPDATE_FAILURE_CODES];

const log = createLogger('UPDATE', '🔄');

export function createUpdateService(deps: UpdateServiceDeps): UpdateService {
  const { currentVersion, engine } = deps;
  // The narrowed configuration is used from here on, not the one in `deps`, which may promise an
  // install that the engine cannot do.
  const configuration = withinReachOf(engine, deps.configuration);
  const subscribers = createListeners<[UpdateStatus]>(() => log.warn('a status subscriber failed and was skipped'));
  let state = createInitialUpdateState(configuration, currentVersion);
  // Set only by a check and cleared by a failure, so after a failed download or install a new
  // check must come first.
  let verifiedRelease: VerifiedRelease | null = null;

  const getStatus = () => toPublicUpdateProjection(state, configuration, deps.isAutomationActive());
  const answer = (ok: boolean, code: string) => ({ ok, code, status: getStatus() });

  // Each action moves the phase before it first waits: that keeps a second one out.
  return {
    getStatus,
    subscribe: subscribers.add,

    async checkForUpdates() {
      if (configuration.availability !== 'enabled') return answer(false, configuration.code);
      const busy = whyBusy();
      if (busy) return answer(false, busy);
      commit('checking', { progressPercent: null });
      // A thrown error becomes an ordinary failed offer; otherwise the phase would stay at
      // 'checking' and keep out later actions.
      const offer = await evaluateFeed(configuration, currentVersion, deps.fetchManifest).catch(
        () => ({ ok: false, code: CODE.CHECK_FAILED }) as const,
      );
      // Also drops the release of an earlier check when this one fails or finds nothing newer.
      verifiedRelease = offer.ok && offer.available ? offer.release : null;
      const found = verifiedRelease ? 'available' : 'up-to-date';
      commit(offer.ok ? found : 'failed', {
        availableVersion: verifiedRelease?.version ?? null,
        releasedAt: verifiedRelease?.releasedAt ?? null,
        lastCheckAt: nowIso(),
        lastCheckCode: offer.code,
        lastErrorCode: offer.ok ? null : offer.code,
      });
      // An offer can be sound without being an update; its version is then logged as 'candidate'.
      const note = offer.ok ? ` ${offer.available ? 'available' : 'candidate'}=${offer.release.version}` : '';
      return report('check', offer.ok, offer.code, note);
    },

    async downloadUpdate() {
      if (configuration.availability !== 'enabled') return answer(false, configuration.code);
      // Held in a constant, so that the digest and the log line refer to the release that was
      // asked for, whatever happens during the wait.
      const release = verifiedRelease;
      const busy = whyBusy();
      if (busy || !release) return answer(false, busy ?? CODE.NOT_AVAILABLE);
      if (!configuration.installSupported) return report('download', false, configuration.installUnsupportedCode);
      commit('downloading', { progressPercent: 0, lastErrorCode: null });
      const failure = await download(release);
      if (failure) return fail('download', failure);
      commit('ready', { progressPercent: 100 });
      return report('download', true, CODE.DOWNLOADED, ` available=${release.version}`);
    },

    async installUpdate() {
      if (configuration.availability !== 'enabled') return answer(false, configuration.code);
      if (!configuration.installSupported) return report('install', false, configuration.installUnsupportedCode);
      // Only a finished download with a matching digest leads to 'ready'.
      if (state.phase !== 'ready') return answer(false, CODE.NOT_READY);
      // The engine's own reason comes first. Automation is asked only if there is none, and gives
      // false when idle, which counts as no refusal.
      const refusal =
        engine.whyNotInstallable() ?? (deps.isAutomationActive() && CODE.INSTALL_BLOCKED_AUTOMATION_ACTIVE);
      // The phase stays 'ready', so the owner can try again once the reason is gone, without a
      // second download.
      if (refusal) return report('install', false, refusal);
      commit('installing', {});
      // Not awaited: the answer says that the install has started, and a later failure reaches the
      // owner through the subscribers.
      letGo(engine.install(), (error) => fail('install', engineCodeOf(error) ?? UPDATE_ENGINE_CODE.INSTALL_FAILED));
      return report('install', true, CODE.INSTALL_STARTED, ` available=${state.availableVersion}`);
    },
  };

  /** Answers why it failed, or null. Whatever the engine has checked, only the signed digest leads on. */
  async function download(release: VerifiedRelease): Promise<string | null> {
    // Without this flag a late progress call could overwrite the percentage after the phase has
    // moved on.
    let isUnderWay = true;
    const onProgress = (percent: number) => {
      const progressPercent = clamp(Math.floor(percent), 0, 100);
      // Whole percents only: 41.2 and then 41.9 both give 41, so the second notifies nobody. NaN
      // and infinite values are dropped.
      if (!isUnderWay || !Number.isFinite(percent) || progressPercent === state.progressPercent) return;
      // Written directly and not through `commit`, since the phase does not change.
      state = { ...state, progressPercent };
      subscribers.notify(getStatus());
    };
    try {
      const { downloadedFile } = await engine.download(release, { onProgress });
      // The await must stay inside the try, so that an unreadable file also ends as a failure code
      // and not as a rejection.
      return (await hasDigest(downloadedFile, release.artifact.sha512)) ? null : CODE.ARTIFACT_INTEGRITY_FAILED;
    } catch (error) {
      return engineCodeOf(error) ?? UPDATE_ENGINE_CODE.DOWNLOAD_FAILED;
    } finally {
      isUnderWay = false;
    }
  }

  function whyBusy(): string | null {
    if (state.phase === 'checking') return CODE.CHECK_IN_PROGRESS;
    return BUSY_PHASES.includes(state.phase) ? CODE.BUSY : null;
  }

  function fail(action: Action, code: string): UpdateAnswer {
    // Cleared before the commit, so that a subscriber reacting to 'failed' cannot start a download
    // of the same release.
    verifiedRelease = null;
    commit('failed', { progressPercent: null, lastErrorCode: code });
    return report(action, false, code);
  }

  function commit(phase: UpdaterPhase, patch: UpdatePatch): void {
    const next = applyUpdateTransition(state, phase, patch);
    // A transition that is not allowed leaves the state as it was and notifies nobody.
    if (!next) return;
    state = next;
    subscribers.notify(getStatus());
  }

  // Logs and answers in one step; refusals that use `answer` directly, such as a busy phase, leave
  // no log line.
  function report(action: Action, ok: boolean, code: string, note = ''): UpdateAnswer {
    const { channel, platform, arch } = configuration;
    log.info(
      `${action} ${code} | channel=${channel} target=${platform}-${arch} current=${currentVersion ?? 'unknown'}${note}`,
    );
    return answer(ok, code);
  }
}

/** A build may be fit for updates that this program has no engine for: its owner then gets them by hand. */
function withinReachOf(engine: UpdateEngine, configuration: UpdateConfiguration): UpdateConfiguration {
  const isWithinReach = configuration.availability !== 'enabled' || engine.installsOn(configuration.platform);
  // A build that already lacks support keeps its own, more precise code and mode.
  if (isWithinReach || !configuration.installSupported) return configuration;
  const installUnsupportedCode = UPDATE_ENGINE_CODE.UNAVAILABLE;
  return { ...configuration, installSupported: false, installUnsupportedCode, updateMode: 'manual-update' };
}

function engineCodeOf(error: unknown): string | undefined {
  // Gives undefined for an unknown error, and each caller then supplies the general code of its
  // action.
  return ENGINE_FAILURE_CODES.find((code) => code === errorCode(error));
}
