import type { TelemetryModuleKey } from '../../core/moduleHealth.ts';
import { GAME_OVER_CAP_CODE, GAME_SECRET_DROPPED_CODE, type GamePart } from '../../modules/gameTelemetry/gamePart.ts';
import type { LifecycleState } from '../runtimeState.ts';

/** How the process is doing at one moment. What its source does not say is absent; times are ISO texts. */
export type OperationalTelemetryReport = {
  schema: typeof TELEMETRY_SCHEMA_VERSION;
  sentAt?: string;
  app: { version?: string; channel?: string; packaged?: boolean; platform?: string; arch?: string };
  runtime: { state?: LifecycleState; since?: string; inspection?: boolean; lastErrorCode: string | null };
  world: { host: string | null };
  modules: Record<TelemetryModuleKey, ModuleEntry>;
  /** Why a game part that was due is missing. */
  gameDroppedCode?: (typeof GAME_DROPPED_CODES)[number];
  game?: GamePart;
};

export type ModuleEntry = {
  /** Its switch. */
  desired?: boolean;
  /** Whether it may act now. */
  effective?: boolean;
  lastOkAt: string | null;
  lastErrorCode: string | null;
  lastErrorAt: string | null;
  errorStreak: number;
};

export const TELEMETRY_SCHEMA_VERSION = 1;
/** Of the report without its game part, which has a limit of its own. */
export const TELEMETRY_MAX_BYTES = 8192;
export const TELEMETRY_RELEASE_CHANNELS = ['dev', 'beta', 'stable'] as const;
const GAME_DROPPED_CODES = [GAME_OVER_CAP_CODE, GAME_SECRET_DROPPED_CODE] as const;
