import type { JsonRecord } from '../../../utils/readers.ts';
import { timeOf } from '../timing/isoTime.ts';
import type { HeroDetails } from './heroDetails.ts';
import type { HeroStateSnapshot } from './heroSnapshot.ts';
import type { LastSendRecord } from './lastSend.ts';
import type { OasisDecision } from './oasisDecision.ts';
import type { PendingSendRecord, PreSendRecord, SimulatorRunRecord } from './simulatorCycle.ts';

export type DecisionState = {
  version: 1;
  lastDecision: OasisDecision | null;
  lastStop: DecisionStop | null;
  home?: HeroHomeRecord | null;
  heroRead?: HeroReadRecord | null;
  /** The last read that did not find the hero away. */
  heroInputs?: HeroInputs | null;
  preSend?: PreSendRecord | null;
  pendingSend?: PendingSendRecord | null;
  /** Retired: only ever cleared. */
  pendingSimulation?: JsonRecord | null;
  lastSend?: LastSendRecord | null;
  lastFullDecision?: OasisDecision | null;
  simulatorRuns?: SimulatorRunRecord[];
};

type DecisionStop = { code: string; at: string; phase?: string };

export type HeroHomeRecord = { villageId: string; mapId: number; name: string | null; resolvedAt: string | null };

/** The last try of the hero page; all but its time stem from the last try that was proven, if there was one. */
export type HeroReadRecord = {
  attemptedAt: string;
  observedAt?: string;
  homeMapId?: number | null;
  homeVillageName?: string | null;
  topBarAttemptedAt?: string;
};

export type HeroInputs = { heroState: HeroStateSnapshot; heroDetails: HeroDetails };

export const VERDICT = { WOULD_SEND: 'would-send', NO_GO: 'no-go' } as const;

export const HERO_AWAY_HINT = 'HERO_AWAY_HINT';

/** When the hero was last seen on the move, unless a decision has been made since. */
export function currentAwayHintMs({ lastStop, lastDecision }: DecisionState): number | null {
  const atMs = lastStop?.code === HERO_AWAY_HINT ? timeOf(lastStop.at) : null;
  const decidedMs = timeOf(lastDecision?.decidedAt);
  return atMs !== null && (decidedMs === null || atMs > decidedMs) ? atMs : null;
}
