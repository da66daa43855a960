/*
 * Builds a decision input in which everything is in order, so that a test needs to name only what
 * it changes. One oasis with bears lies at (3|0), the hero is at home in (0|0), and the approval
 * and the game's reading describe that same fight. The pieces have to agree: changing the bears or
 * the tile in one place alone makes the approval stop matching.
 */
import { createHeroCombat } from '../combat/heroCombat.ts';
import { seenAt, tileAt } from '../map/map.fixture.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import { HOME, knowing, OASIS_SETTINGS } from '../oases/oases.fixture.ts';
import type { HeroInputs } from '../state/decisionState.ts';
import { at, heroAt, NOON } from '../state/hero.fixture.ts';
import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { OasisRun } from '../state/runRecords.ts';
import type { SimulatorApproval, SimulatorGameReading } from '../state/simulatorCycle.ts';
import type { DecisionInput } from './decideOasisRaid.ts';

export const BEARS = { u37: 9 };
export const NO_DODGES = { scheduledCount: 0, executingCount: 0, nearestJob: null };

/**
 * The figures fit together: 8350 / 1810 gives the margin of 4.61, and 90 health less 9 lost leaves
 * 81.
 */
export const GAME: SimulatorGameReading = {
  attack: 8_350,
  defence: 1_810,
  margin: 4.61,
  healthBefore: 90,
  lossPoints: 9,
  healthAfter: 81,
  survived: true,
  kills: { u37: 8 },
  rewardTotal: 3_840,
  unknownCode: null,
};

/** Of the bears at (3|0), at noon. */
export const APPROVAL: SimulatorApproval = {
  cycleId: at(0),
  mapId: tileAt(3, 0).mapId,
  simulatedAt: at(0),
  expiresAt: at(10),
  animals: BEARS,
  game: GAME,
  heroInputs: null,
  runsUsed: 1,
  resimulated: false,
  model: null,
};

/**
 * The changes come last, so a test can replace the bears too.
 */
export const bearsAt = (x: number, changes: Partial<TileObservation> = {}) =>
  seenAt(x, 0, { animals: BEARS, ...changes });

/** At home in (0|0), as his page showed him at noon. */
export function heroInputs(changes: Partial<HeroStateSnapshot> = {}): HeroInputs {
  // One object serves both bonuses, so a test should replace it rather than alter it.
  const none = { points: 0, percent: 0 };
  return {
    heroState: heroAt(0, { homeMapId: tileAt(0, 0).mapId, ...changes }),
    heroDetails: {
      experience: null,
      speedFieldsPerHour: null,
      productionPoints: null,
      pointsAvailable: null,
      away: null,
      fightingStrengthPoints: 100,
      offBonus: none,
      defBonus: none,
      hideOnAttack: null,
      unrecognizedBenefits: [],
      homeVillageName: HOME.name,
      statusIconClasses: [],
      items: {
        fightingStrength: null,
        damageReduction: 0,
        healthRegenerationPerDay: null,
        experiencePercent: null,
        returnSpeedPercent: null,
        mountedSpeed: null,
        mounted: null,
      },
    },
  };
}

/**
 * Minutes count from noon and are negative for the past: raidOn(9, -5) was sent from home to (9|0)
 * at five minutes to twelve.
 */
export function raidOn(x: number, minutes: number, changes: Partial<OasisRun> = {}): OasisRun {
  return {
    id: `${x} ${minutes}`,
    outcome: 'sent',
    verdict: 'would-send',
    decidedAt: at(minutes),
    sentAt: at(minutes),
    ...tileAt(x, 0),
    ...changes,
  };
}

export function situation(readings = [bearsAt(3)], changes: Partial<DecisionInput> = {}): DecisionInput {
  // Changes replace whole top-level fields and are not merged into them, so a changed setting has
  // to bring the other settings along.
  return {
    ...heroInputs(),
    mode: 'live',
    now: NOON,
    homeVillage: HOME,
    runs: [],
    settings: OASIS_SETTINGS,
    oases: knowing(readings).oasesState.oases,
    combat: createHeroCombat(),
    world: { mapIdProven: true },
    autoDodge: { snapshot: NO_DODGES, windowMinutes: 15 },
    homeScan: { scanned: true, planned: 9, done: 9 },
    ...changes,
  };
}
