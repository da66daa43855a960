/*
 * Assembles one telemetry report from many small sources, or answers null when the result may not
 * go out. The core is read first, mostly through ask, which turns a source that throws into null.
 * The game part is judged apart, with its own size limit, and leaves only a code behind when it is
 * rejected. The core with that code must then pass the secret check and its own byte limit, or
 * there is no report at all.
 */
import { hostname } from 'node:os';
import type { TelemetryModuleKey } from '../../core/moduleHealth.ts';
import { toRuntimeTelemetryCode } from '../../core/telemetryCode.ts';
import { normalizeWorldHost } from '../../modules/controlPlane/worldHost.ts';
import { findSecretClassifiedFields } from '../../modules/diagnostics/secretClassification.ts';
import {
  GAME_MAX_BYTES,
  GAME_OVER_CAP_CODE,
  GAME_SECRET_DROPPED_CODE,
  type GameOutcome,
  jsonBytes,
} from '../../modules/gameTelemetry/gamePart.ts';
import { toIsoTime } from '../../utils/isoTime.ts';
import { knownMembers } from '../../utils/knownMembers.ts';
import { oneOf } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type { LifecycleState } from '../runtimeState.ts';
import type { ModuleHealth } from './moduleHealthRecorder.ts';
import {
  type ModuleEntry,
  type OperationalTelemetryReport as Report,
  TELEMETRY_MAX_BYTES,
  TELEMETRY_RELEASE_CHANNELS,
  TELEMETRY_SCHEMA_VERSION,
} from './operationalReport.ts';

/** Answers a whole report or none: never one that is too large, or in which something looks secret. */
export type OperationalTelemetryBuilder = { build(): Report | null };

/** A source that fails costs the report its field. */
export type OperationalTelemetrySources = {
  getAppVersion: () => string | null;
  getReleaseChannel: () => string | null;
  isPackaged: () => boolean;
  getRuntimeState: () => LifecycleState;
  getRuntimeSince: () => number;
  isInspectionActive: () => boolean;
  getRuntimeLastError: () => string | null;
  getWorldHost: () => string | null;
  getDesiredModules: () => Readonly<Record<TelemetryModuleKey, boolean>>;
  isModuleEffective: (key: TelemetryModuleKey) => boolean;
  healthRecorder: Pick<ModuleHealth, 'getModuleHealth'>;
  getGame: () => GameOutcome | null;
  getPlatform?: () => string;
  getArch?: () => string;
  getLocalHostname?: () => string;
  /**
   * Answers with the fields that look secret; an empty list lets the data pass.
   */
  classify?: (data: object) => readonly unknown[];
  now?: () => number;
  maxBytes?: number;
  gameMaxBytes?: number;
};

/**
 * The lookahead limits the whole text to 32 characters, and the parts after '-' and '+' are
 * optional. '1.2.3-beta.1' passes, 'v1.2.3' and '1.2' do not.
 */
const VERSION = /^(?=.{1,32}$)\d+\.\d+\.\d+(-[A-Za-z0-9.-]+)?(\+[A-Za-z0-9.-]+)?$/;
/**
 * At most 16 characters, beginning with a lower-case letter: 'win32' and 'x64' pass, a name with a
 * hyphen or a capital does not.
 */
const IDENTIFIER = /^[a-z][a-z0-9_]{0,15}$/;

/**
 * Failure and a source that answers null look the same from here on.
 */
const ask = <T>(source: () => T) => readOr(source, null);
const matching = (pattern: RegExp, text: string | null) => (text && pattern.test(text) ? text : null);

export function createOperationalTelemetryBuilder({
  getPlatform = () => process.platform,
  getArch = () => process.arch,
  getLocalHostname = hostname,
  classify = findSecretClassifiedFields,
  now = Date.now,
  maxBytes = TELEMETRY_MAX_BYTES,
  gameMaxBytes = GAME_MAX_BYTES,
  ...sources
}: OperationalTelemetrySources): OperationalTelemetryBuilder {
  // A classifier that throws counts as a find, so in doubt the data is held back.
  const isClean = (data: object) => readOr(() => classify(data).length === 0, false);

  // Whatever still throws inside build makes the answer null, so the caller of the builder needs
  // no try of its own.
  return { build: () => ask(build) };

  function build(): Report | null {
    const core: Report = {
      schema: TELEMETRY_SCHEMA_VERSION,
      ...knownMembers({ sentAt: toIsoTime(ask(now)) }),
      app: readApp(),
      runtime: readRuntime(),
      world: { host: toWorldHost(ask(sources.getWorldHost), ask(getLocalHostname)) },
      modules: readModules(),
    };
    // Separates the game from its drop code, so that the check and the limit below see the core
    // and, at most, that code.
    const { game, ...dropped } = resolveGame(ask(sources.getGame));
    const report = { ...core, ...dropped };
    // The game has passed its own check and limit by now and is added last. It does not count
    // towards maxBytes, so the whole report may be larger than that. A core of exactly maxBytes is
    // still accepted.
    return isClean(report) && jsonBytes(report) <= maxBytes ? { ...report, ...(game && { game }) } : null;
  }

  function readApp(): Report['app'] {
    return knownMembers({
      version: matching(VERSION, ask(sources.getAppVersion)),
      channel: oneOf(TELEMETRY_RELEASE_CHANNELS)(ask(sources.getReleaseChannel)),
      packaged: ask(sources.isPackaged),
      platform: matching(IDENTIFIER, ask(getPlatform)),
      arch: matching(IDENTIFIER, ask(getArch)),
    });
  }

  function readRuntime(): Report['runtime'] {
    const state = ask(sources.getRuntimeState);
    const since = toIsoTime(ask(sources.getRuntimeSince));
    // The runtime state keeps its last message until the next start, so without this condition a
    // bot that was stopped after an error would still report it.
    const message = state === 'error' || state === 'auth-failed' ? ask(sources.getRuntimeLastError) : null;
    // The message text stays out of the report; only the code made from it goes in.
    return {
      ...knownMembers({ state, since, inspection: ask(sources.isInspectionActive) }),
      lastErrorCode: message ? toRuntimeTelemetryCode(message) : null,
    };
  }

  function readModules(): Report['modules'] {
    // Read once for all entries. If it fails, they lack only desired, while effective is still
    // asked for each module.
    const switches = ask(sources.getDesiredModules);
    const entry = (key: TelemetryModuleKey): ModuleEntry => {
      const { lastOkAt, lastErrorCode, lastErrorAt, errorStreak } = sources.healthRecorder.getModuleHealth(key);
      return {
        ...knownMembers({ desired: switches?.[key], effective: ask(() => sources.isModuleEffective(key)) }),
        lastOkAt: toIsoTime(lastOkAt),
        lastErrorCode,
        lastErrorAt: toIsoTime(lastErrorAt),
        errorStreak,
      };
    };
    // Written out key by key, so that the compiler demands an entry when a module key is added.
    return {
      farm: entry('farm'),
      build: entry('build'),
      military: entry('military'),
      npc: entry('npc'),
      attackDetection: entry('attackDetection'),
      autoDodge: entry('autoDodge'),
    };
  }

  function resolveGame(outcome: GameOutcome | null): Pick<Report, 'game' | 'gameDroppedCode'> {
    // Null, which is also what a failing source gives, leaves neither a game nor a drop code in
    // the report.
    if (!outcome) return {};
    if ('droppedCode' in outcome) return { gameDroppedCode: outcome.droppedCode };
    // Comes before the size check, so a part that is both too large and suspect is reported with
    // the secret code.
    if (!isClean(outcome.game)) return { gameDroppedCode: GAME_SECRET_DROPPED_CODE };
    return jsonBytes(outcome.game) > gameMaxBytes ? { gameDroppedCode: GAME_OVER_CAP_CODE } : outcome;
  }
}

/** Only a game world's host, and never what would name this machine. */
function toWorldHost(value: string | null, localHostname: string | null): string | null {
  const host = normalizeWorldHost(value?.trim().toLowerCase());
  const local = localHostname?.trim().toLowerCase();
  // A DNS label holds at most 63 characters, so a single longer one rules out the whole host.
  if (!host || host.split('.').some((label) => label.length > 63)) return null;
  // The added dots make the match end at a label border: with the local name 'box', both 'box' and
  // 'box.lan' are withheld, but 'boxer.lan' is kept. When the local name is unknown, the host is
  // kept.
  return local && `${host}.`.startsWith(`${local}.`) ? null : host;
}
