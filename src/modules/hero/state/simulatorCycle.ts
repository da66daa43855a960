import type { HeroInputs } from './decisionState.ts';
import type { AnimalCounts } from './oasesState.ts';
import type { OasisPlace, ReasonDetail } from './oasisDecision.ts';

/** A cycle of runs in the game's simulator that is still to be made. */
export type PreSendRecord = {
  /** The time of the decision that planned it. */
  cycleId: string;
  decidedAt: string;
  expiresAt: string;
  homeVillageId: string;
  hero: HeroInputs;
  /** The best first. */
  candidates: SimulationCandidate[];
  runsUsed: number;
  /** The one more run that a send asks for when it finds other animals. */
  resimulated: boolean;
  lastRun: Pick<SimulatorRunRecord, 'mapId' | 'verdict' | 'reasons'> | null;
};

export type SimulationCandidate = OasisPlace & {
  /** The very counts that the simulator gets, and that the send must find again. */
  animals: AnimalCounts;
  animalsAt: string | null;
  model: { lossPoints: number | null; rewardTotal: number | null; score: number | null } | null;
};

/** A send that the game's simulator has approved; only in live mode. */
export type PendingSendRecord = OasisPlace &
  Pick<PreSendRecord, 'homeVillageId' | 'decidedAt' | 'expiresAt' | 'hero'> & { simulation: SimulatorApproval };

export type SimulatorApproval = {
  cycleId: string;
  mapId: number;
  simulatedAt: string;
  expiresAt: string;
  animals: AnimalCounts;
  game: SimulatorGameReading | null;
  heroInputs: SimulatedHero | null;
  /** The number of the approving run in its cycle. */
  runsUsed: number;
  resimulated: boolean;
  model: SimulationCandidate['model'];
};

export type SimulatorRunRecord = OasisPlace & {
  at: string;
  cycleId: string;
  animals: AnimalCounts;
  fightKey: string | null;
  inputs: SimulatedHero | null;
  model: { attack: number; defence: number; lossPoints: number; kills: AnimalCounts; margin: number } | null;
  game: SimulatorGameReading | null;
  agree: boolean | null;
  agreeReason: string | null;
  verdict: 'pass' | 'reject' | 'refused';
  reasons: string[];
  preferenceReasons: string[];
  details: ReasonDetail[];
  /** Of a refusal: the step at which it stopped, and its evidence in one line. */
  stage?: string | null;
  detail?: string | null;
};

/** The game's own numbers for one fight; null is what could not be read. */
export type SimulatorGameReading = {
  attack: number | null;
  defence: number | null;
  margin: number | null;
  healthBefore: number | null;
  lossPoints: number | null;
  healthAfter: number | null;
  survived: boolean | null;
  kills: AnimalCounts | null;
  rewardTotal: number | null;
  /** Why the loss is not known. */
  unknownCode: string | null;
};

/** The hero that the game's simulator fought with. */
export type SimulatedHero = {
  fightingStrength: number;
  offBonusPercent: number;
  mounted: boolean;
  damageReduction: number;
  strengthPoints: number;
  offPoints: number;
  health: number;
};
