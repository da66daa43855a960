/*
 * Stands between the builder and the sending of reports: prepare offers a part, and
 * onRefreshSucceeded notes that it arrived. Consent starts as false, so no part is offered until
 * an accepted answer has granted it. The state lives in memory, and a new session starts from
 * nothing.
 */
import { readOr } from '../../utils/readOr.ts';
import type { GameOutcome, GamePart } from './gamePart.ts';
import type { GameTelemetryBuilder } from './gameTelemetryBuilder.ts';

/** Decides whether a report carries the game part: with consent, while the bot runs, hourly or when troops changed. */
export type GameTelemetrySession = {
  prepare(): GameOutcome | null;
  /** For whoever delivers a report, once it was accepted. Every answer gives or withdraws consent anew. */
  onRefreshSucceeded(answer: { gameTelemetryConsent?: boolean; telemetry: { game?: GamePart } | null }): void;
  getState(): SessionState;
};

type SessionState = { consent: boolean; lastIncludedAtMs: number | null; lastIncludedRevision: number | null };

export type GameTelemetrySessionDeps = {
  builder: GameTelemetryBuilder;
  getRuntimeState: () => string;
  getTroopRevision: () => number;
  now?: () => number;
  minIntervalMs?: number;
};

export const GAME_MIN_INTERVAL_MS = 3_600_000;

export function createGameTelemetrySession({
  builder,
  getRuntimeState,
  getTroopRevision,
  now = Date.now,
  minIntervalMs = GAME_MIN_INTERVAL_MS,
}: GameTelemetrySessionDeps): GameTelemetrySession {
  const state: SessionState = { consent: false, lastIncludedAtMs: null, lastIncludedRevision: null };
  // The troop revision of the part now on its way. It is read before the build and not at
  // delivery: if revision 5 is sent and troops move to 6 meanwhile, 5 is noted and the next part
  // is due at once.
  let pendingRevision: number | null = null;

  return {
    prepare() {
      pendingRevision = null;
      const revision = readOr(getTroopRevision, null);
      if (!state.consent || getRuntimeState() !== 'running' || !isDue(revision)) return null;
      const outcome = builder.build();
      // A dropped part has no revision to note.
      if (outcome && 'game' in outcome) pendingRevision = revision;
      return outcome;
    },
    onRefreshSucceeded({ gameTelemetryConsent, telemetry }) {
      // A missing answer counts as a withdrawal.
      state.consent = gameTelemetryConsent === true;
      if (telemetry?.game) {
        state.lastIncludedAtMs = now();
        state.lastIncludedRevision = pendingRevision;
      }
      pendingRevision = null;
    },
    getState: () => ({ ...state }),
  };

  function isDue(revision: number | null): boolean {
    const { lastIncludedAtMs, lastIncludedRevision } = state;
    if (lastIncludedAtMs === null || now() - lastIncludedAtMs >= minIntervalMs) return true;
    // Within the interval only a changed revision makes a part due. One that could not be read
    // counts as changed.
    return revision === null || revision !== lastIncludedRevision;
  }
}
