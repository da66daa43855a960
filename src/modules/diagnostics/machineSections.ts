import { asFilledText, asFiniteNumber, type JsonRecord } from '../../utils/readers.ts';
import { DIAGNOSTICS_LIMITS } from './diagnosticsFormat.ts';
import type { SanitizeOptions } from './sanitizer/options.ts';
import { createTextSanitizer } from './sanitizer/sanitizeText.ts';

export type ProcessInfo = {
  version: string;
  versions: Readonly<Record<string, string | undefined>>;
  platform: string;
  arch: string;
  uptime(): number;
};

export type OsInfo = Record<'platform' | 'release' | 'arch' | 'type', () => string>;

/** What the desktop knows of itself. */
export type RuntimeVersions = { shell?: string | null; chrome?: string | null };

const ENVIRONMENT_FLAG_ALLOWLIST = [
  'RUNTIME_ENV',
  'TRAVIAN_RELEASE_CHANNEL',
  'QUELMAR_LIFECYCLE_CONTROL',
  'QUELMAR_LIFECYCLE_CONTROL_PORT',
] as const;

export function readRuntime(info: ProcessInfo, { shell, chrome }: RuntimeVersions = {}): JsonRecord {
  return {
    runtimeVersion: asFilledText(info.version),
    shellVersion: asFilledText(shell) ?? asFilledText(info.versions.shell),
    chromeVersion: asFilledText(chrome) ?? asFilledText(info.versions.chrome),
    platform: asFilledText(info.platform),
    arch: asFilledText(info.arch),
    uptimeSeconds: asFiniteNumber(Math.floor(info.uptime())),
  };
}

export function readPlatform(os: OsInfo): JsonRecord {
  return {
    platform: asFilledText(os.platform()),
    release: asFilledText(os.release()),
    arch: asFilledText(os.arch()),
    type: asFilledText(os.type()),
  };
}

export function readEnvironmentSummary(env: NodeJS.ProcessEnv, hidden: SanitizeOptions): JsonRecord {
  const sanitize = createTextSanitizer({ ...hidden, maxStringLength: DIAGNOSTICS_LIMITS.maxEnvironmentValueLength });
  const flags = ENVIRONMENT_FLAG_ALLOWLIST.map((name) => {
    const value = env[name];
    return [name, value === undefined ? null : sanitize.text(value)];
  });
  return { flags: Object.fromEntries(flags) };
}
