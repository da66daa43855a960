import { once } from 'node:events';
import { CodedError } from '../../../utils/errors.ts';
import type { VerifiedRelease } from '../plan/manifestPayload.ts';

/** How one kind of build fetches and installs a release. It fails with an error whose code says why. */
export type UpdateEngine = {
  /** Whether it can install anything on this system: where it can't, nothing is offered for download. */
  installsOn(platform: string): boolean;
  download(
    release: VerifiedRelease,
    options: { onProgress(percent: number): void },
  ): Promise<{ downloadedFile: string }>;
  /** Null when an install can go ahead. */
  whyNotInstallable(): string | null;
  /** An install that works ends the process: this only ever fails. */
  install(): Promise<never>;
};

/** Starts a process that outlives this one; answers whether it really runs. */
export type SpawnDetached = (start: {
  command: string;
  args: readonly string[];
  cwd: string;
  /** This process's own without it. */
  env?: NodeJS.ProcessEnv;
}) => Promise<boolean>;

/** What an engine needs of the program around it. */
export type EngineHost = {
  fetchImpl: typeof fetch;
  spawnDetached: SpawnDetached;
  quit(): void;
  downloadTimeoutMs?: number;
  installTimeoutMs?: number;
};

export const UPDATE_ENGINE_CODE = {
  UNAVAILABLE: 'update-engine-unavailable',
  REFUSED: 'update-engine-refused',
  DOWNLOAD_FAILED: 'update-download-failed',
  INTEGRITY_FAILED: 'update-artifact-integrity-failed',
  INSTALL_FAILED: 'update-install-failed',
} as const;

const DEFAULT_UPDATE_INSTALL_TIMEOUT_MS = 120_000;

export const engineFailure = (code: string) => new CodedError(code, code);

/** Has the program quit; one that is still there after a while has failed to. */
export async function quitOrFail(
  { quit, installTimeoutMs = DEFAULT_UPDATE_INSTALL_TIMEOUT_MS }: EngineHost,
  code: string,
): Promise<never> {
  quit();
  await once(AbortSignal.timeout(installTimeoutMs), 'abort');
  throw engineFailure(code);
}
