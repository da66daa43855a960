import { readOr } from '../../../utils/readOr.ts';
import type { AndroidComposition } from '../runtime/androidComposition.ts';
import type { AndroidRuntime } from '../runtime/androidRuntime.ts';
import type { AndroidWorkers } from '../runtime/workers.ts';
import type { UiMethodName, UiModule } from './served.ts';

export type UiContext = Readonly<{
  androidComposition: Pick<AndroidComposition, 'getComposition' | 'gameplayGate'>;
  runtime: Pick<AndroidRuntime, 'start' | 'stop' | 'isActive'>;
  workers: Pick<AndroidWorkers, 'isAndroidWorkerAllowed'>;
  /** Tells the app how the run stands. */
  reportStatus(): void;
}>;

/** One call of the page, with arguments that nobody has checked yet. */
export type UiCall = UiContext & { method: UiMethodName; args: readonly unknown[] };

/** An operation's own refusal is a value. */
export type UiResult = { ok: true; value: unknown } | UiRefusal;
type UiRefusal = { ok: false; code: string };
export type UiMethod = (call: UiCall) => UiResult | Promise<UiResult>;

export const UI_COMMAND_CODE = {
  UNKNOWN: 'android-ui-method-unknown',
  NOT_READY: 'android-ui-not-ready',
  INVALID: 'android-ui-arguments-invalid',
  FAILED: 'android-ui-command-failed',
  SESSION_BUSY: 'session-setup-not-allowed',
  FARM_OFF: 'android-farm-not-allowed',
  NPC_OFF: 'android-npc-not-allowed',
  HERO_OFF: 'android-hero-not-allowed',
  GAMEPLAY_NOT_ALLOWED: 'android-gameplay-not-allowed',
  COMMAND_NOT_SUPPORTED: 'command-not-supported',
  FARM_INACTIVE_FAILED: 'farm-inactive-failed',
  FARM_SCOUT_FAILED: 'farm-scout-failed',
} as const;

export const MODULE_OFF_CODE: Readonly<Record<UiModule, string>> = {
  farm: UI_COMMAND_CODE.FARM_OFF,
  npcExchange: UI_COMMAND_CODE.NPC_OFF,
  hero: UI_COMMAND_CODE.HERO_OFF,
};

export const answer = (value: unknown): UiResult => ({ ok: true, value });

/** For what acts at once and not through a worker: it ends with the lease, also while the run is still stopping. */
export function gameplayRefusalCode({ androidComposition }: UiContext): string | null {
  const { allowed, code } = readOr(androidComposition.gameplayGate, {
    allowed: false,
    code: UI_COMMAND_CODE.GAMEPLAY_NOT_ALLOWED,
  });
  return allowed ? null : code;
}
