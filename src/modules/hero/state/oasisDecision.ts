import type { HeroMode } from '../settings/heroSettingsTypes.ts';
import type { HeroStatus } from './heroSnapshot.ts';
import type { AnimalCounts } from './oasesState.ts';
import type { SimulatorGameReading } from './simulatorCycle.ts';

/** Whether the hero should raid an oasis at one moment, and which. */
export type OasisDecision = Objections & {
  version: 1;
  decidedAt: string;
  mode: HeroMode;
  verdict: 'would-send' | 'no-go';
  warnings: string[];
  /** They keep a live send from acting on it, and leave its verdict as it is. */
  liveBlockers: string[];
  warningDetails: ReasonDetail[];
  hero: DecisionHero;
  target: DecisionTarget | null;
  estimate: RaidEstimate | null;
  ranking: { candidates: number; evaluated: RankingRow[] };
  world: { mapIdProven: boolean };
  simulation: DecisionSimulation | null;
  stage?: 'simulating' | 'simulated';
  liveGate?: { allowed: boolean; blockers: string[] };
  hoverRefresh?: HoverRefreshRecord;
  /** In a dry run no tile is read. */
  farmListUnproven?: boolean;
};

export type Objections = {
  reasons: string[];
  /** Of the owner's oasis rules. */
  preferenceReasons: string[];
  reasonDetails: ReasonDetail[];
};

/** Explains one code by a number. */
export type ReasonDetail = {
  code: string;
  value: number | null;
  limit: number | null;
  estimate: boolean;
  source?: 'game';
};

export type DecisionHero = {
  status: HeroStatus | null;
  healthPercent: number | null;
  fightingStrength: number | null;
  offBonusFraction: number | null;
  mounted: boolean | null;
  damageReduction: number | null;
  homeVillageId: string | null;
  homeMapId: number | null;
  observedAt: string | null;
};

export type OasisPlace = { mapId: number; x: number; y: number };

export type DecisionTarget = OasisPlace & {
  distanceFields: number | null;
  animals: AnimalCounts | null;
  animalsAt: string | null;
  /** Its tile was read right before this decision. */
  fresh: boolean;
  linkMapId: number | null;
  farmListed: boolean | null;
};

/** The model's numbers, or with `source` those of the game's simulator laid over them. */
export type RaidEstimate = {
  attack: number | null;
  defenceUsed: number | null;
  margin: number | null;
  attackerWins: boolean | null;
  attackerLossFraction?: number;
  expectedHealthLossPoints: number | null;
  healthAfter: number | null;
  defenderLossFraction?: number;
  rewardTotal: number | null;
  expectedXp?: number;
  assumed: boolean;
  source?: 'game';
};

export type RankingRow = Objections & {
  mapId: number;
  /** Resources for a field of distance. */
  score: number | null;
  expectedHealthLossPoints: number | null;
  rewardTotal: number | null;
};

export type DecisionSimulation = {
  approved: boolean;
  code: string | null;
  cycleId: string | null;
  simulatedAt: string | null;
  game: SimulatorGameReading | null;
};

export type HoverRefreshRecord = {
  targets: OasisPlace[];
  hovers: number;
  observed: number;
  stillStale: number;
  code: string | null;
};

/** What the model thinks of one oasis; only ever shown. */
export type OasisModel = Objections & {
  loss: number | null;
  healthAfter: number | null;
  margin: number | null;
  reward: number | null;
};
