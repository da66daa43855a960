import os from 'node:os';
import { toIsoTime } from '../../utils/isoTime.ts';
import { asInteger, asRecord, type JsonRecord, within } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import {
  DIAGNOSTICS_KIND,
  DIAGNOSTICS_LIMITS,
  DIAGNOSTICS_SANITIZE_OPTIONS,
  DIAGNOSTICS_SCHEMA_VERSION,
  DIAGNOSTICS_SECTION as SECTION,
} from './diagnosticsFormat.ts';
import { readRecentEvents, recentLogsReader } from './historySections.ts';
import {
  type OsInfo,
  type ProcessInfo,
  type RuntimeVersions,
  readEnvironmentSummary,
  readPlatform,
  readRuntime,
} from './machineSections.ts';
import type { SanitizeOptions } from './sanitizer/options.ts';
import { sanitizeDiagnostics } from './sanitizer/sanitizeDiagnostics.ts';
import { type Collector, createSectionCollection } from './sectionCollection.ts';
import { readApplication, readModules, readUpdates, readWorkspace } from './stateSections.ts';

export type DiagnosticsCollectors = {
  [Section in 'application' | 'updates' | 'workspace' | 'modules' | 'recentLogs' | 'recentEvents']?: Collector | null;
};

export type DiagnosticsOptions = Pick<SanitizeOptions, 'homeDir' | 'secrets'> & {
  collectors?: DiagnosticsCollectors;
  runtimeVersions?: RuntimeVersions;
  env?: NodeJS.ProcessEnv;
  processInfo?: ProcessInfo;
  osInfo?: OsInfo;
  maxLogEntries?: number;
  collectorTimeoutMs?: number;
  now?: () => number;
};

const { defaultMaxLogEntries, hardMaxLogEntries, defaultCollectorTimeoutMs } = DIAGNOSTICS_LIMITS;

const atLeast = (least: number) => within(least, Number.MAX_SAFE_INTEGER, asInteger);

/** How the process stands, sanitised, for somebody who is to help. It never fails. */
export async function createDiagnosticsSnapshot(options: DiagnosticsOptions = {}): Promise<JsonRecord> {
  const { collectors = {}, env = process.env, processInfo = process, osInfo = os, now = Date.now } = options;
  const hidden = { homeDir: options.homeDir, secrets: options.secrets, env };
  const maxLogEntries = Math.min(atLeast(0)(options.maxLogEntries) ?? defaultMaxLogEntries, hardMaxLogEntries);
  const timeoutMs = atLeast(1)(options.collectorTimeoutMs) ?? defaultCollectorTimeoutMs;
  const { collect, readLocal, errors } = createSectionCollection(timeoutMs, hidden);

  const document = {
    kind: DIAGNOSTICS_KIND,
    schemaVersion: DIAGNOSTICS_SCHEMA_VERSION,
    generatedAt: toIsoTime(readOr(now, null)),
    application: {
      ...(await collect(SECTION.APPLICATION, collectors.application, readApplication)),
      diagnosticsSchemaVersion: DIAGNOSTICS_SCHEMA_VERSION,
    },
    runtime: readLocal(SECTION.RUNTIME, () => readRuntime(processInfo, options.runtimeVersions)),
    platform: readLocal(SECTION.PLATFORM, () => readPlatform(osInfo)),
    updates: await collect(SECTION.UPDATES, collectors.updates, readUpdates),
    workspace: await collect(SECTION.WORKSPACE, collectors.workspace, readWorkspace),
    modules: await collect(SECTION.MODULES, collectors.modules, readModules),
    recentLogs: await collect(SECTION.RECENT_LOGS, collectors.recentLogs, recentLogsReader(maxLogEntries, hidden)),
    recentEvents: await collect(SECTION.RECENT_EVENTS, collectors.recentEvents, readRecentEvents),
    environmentSummary: readLocal(SECTION.ENVIRONMENT_SUMMARY, () => readEnvironmentSummary(env, hidden)),
    errors,
  };
  return asRecord(sanitizeDiagnostics(document, { ...DIAGNOSTICS_SANITIZE_OPTIONS, ...hidden })) ?? {};
}
