/*
 * Judges single oases for one hero by joining the combat model's estimate, the owner's skip rules
 * and the remembered simulator rejections. evaluationContext has to come first: it derives the
 * combat inputs and the fighting hero once, and evaluateOasis reads them for each oasis that it is
 * given. Objections come back as data beside the figures, so a refused oasis can still be shown
 * with its numbers. Hard reasons and the owner's preferences stay in separate lists, and only the
 * hard ones take the score away.
 */
import { clamp, toTwoDecimals } from '../../../utils/numbers.ts';
import { isRecord } from '../../../utils/readers.ts';
import { type Coordinates, wrappedDistance } from '../../../utils/worldMap.ts';
import { totalAnimals } from '../combat/animals.ts';
import { type FightHero, fightHeroOfRead } from '../combat/fightHero.ts';
import {
  type HeroCombat,
  type HeroCombatInputs,
  type HeroRaidEstimate,
  heroCombatInputs,
} from '../combat/heroCombat.ts';
import { TILE_KIND } from '../map/tileObservation.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { HeroDetails } from '../state/heroDetails.ts';
import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import type { Objections } from '../state/oasisDecision.ts';
import type { RunRecord } from '../state/runRecords.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';
import { timeOf } from '../timing/isoTime.ts';
import { DECISION_CODE as CODE, PREFERENCE_CODE_BY_SKIP_REASON, SIEVE_MIN_MODEL_MARGIN } from './decisionCodes.ts';
import { fightKey } from './fightKey.ts';
import { detailOf, raisedCodes } from './figures.ts';
import { isRecentlyRejected } from './rejectionMemory.ts';
import { LAST_RAID_SOURCE, lastOwnRaid, previewOasisSkipReasons } from './skipPolicy.ts';

/** What the model and the owner's rules make of one oasis. */
export type OasisEvaluation = Objections & {
  entry: OasisRecord;
  /**
   * Null when the home village is not known.
   */
  distanceFields: number | null;
  sim: HeroRaidEstimate | null;
  rewardTotal: number | null;
  healthAfter: number | null;
  /** Resources for a field of distance; null when a reason stands against the oasis, or nobody is there to fight. */
  score: number | null;
  /**
   * The score after the discount for old animal counts; it serves the sorting, while the stored
   * rows show the plain score.
   */
  rankScore: number | null;
  warnings: string[];
};

export type EvaluationInput = {
  heroState: HeroStateSnapshot;
  heroDetails: HeroDetails | null;
  homeVillage: Coordinates | null;
  runs: readonly RunRecord[];
  settings: OasisSettings;
  now: number;
  combat: HeroCombat;
  simulatorRuns?: readonly SimulatorRunRecord[] | undefined;
};

export type EvaluationContext = EvaluationInput & { inputs: HeroCombatInputs; fightHero: FightHero };

/**
 * Age stops counting after a day, and costs at most a tenth of the score.
 */
const STALE_AFTER_MS = 24 * 3_600_000;
const STALE_PENALTY = 0.1;

export function evaluationContext(input: EvaluationInput): EvaluationContext {
  const { heroState, heroDetails, settings } = input;
  const inputs = heroCombatInputs(heroState, heroDetails, settings);
  return { ...input, inputs, fightHero: fightHeroOfRead(heroState, heroDetails) };
}

/** The unoccupied ones. */
export function oasisEntries(oases: OasesState['oases']): OasisRecord[] {
  // The records are checked again at run time, and one without a whole-number map id is dropped,
  // since later steps sort and key by that id.
  return Object.values(oases).filter(
    (entry) => isRecord(entry) && entry.kind === TILE_KIND.UNOCCUPIED_OASIS && Number.isInteger(entry.mapId),
  );
}

export function distanceFrom(home: Coordinates | null, entry: OasisRecord): number | null {
  return home && toTwoDecimals(wrappedDistance(home, entry));
}

export function evaluateOasis(entry: OasisRecord, context: EvaluationContext): OasisEvaluation {
  const { combat, inputs, fightHero, settings, runs, now, simulatorRuns = [] } = context;
  const { mapId, animals } = entry;
  const distanceFields = distanceFrom(context.homeVillage, entry);
  // Without animals there is nothing to simulate, and the owner's rules are not asked either: the
  // one reason is OASIS_ANIMALS_UNKNOWN.
  if (!isRecord(animals)) return { entry, distanceFields, ...withoutAnimals() };

  const sim = combat.simulate(inputs, animals);
  const rewardTotal = sim && combat.rewardTotal(inputs, animals);
  // Hands the skip rules the reward that was just worked out, so that their minimum and the score
  // rest on the same number.
  const rewardEstimator = { estimate: () => ({ total: rewardTotal }) };
  const skip = previewOasisSkipReasons(entry, settings, { nowMs: now, runs, rewardEstimator });
  const preferenceReasons: string[] = skip.reasons.map((reason) => PREFERENCE_CODE_BY_SKIP_REASON[reason]);
  // Without an estimate, only OASIS_SIM_UNKNOWN is raised. An unknown reward is a hard reason here
  // unless the owner's rule has already named it; that rule speaks only when a minimum above 0 is
  // set, so with a minimum of 0 this check is the one that stops the oasis.
  const reasons = sim
    ? raisedCodes(
        sim.margin < SIEVE_MIN_MODEL_MARGIN && CODE.OASIS_WIN_MARGIN,
        isRecentlyRejected(simulatorRuns, fightKey(mapId, animals, fightHero), context) && CODE.OASIS_SIM_REJECTED,
        rewardTotal === null && !preferenceReasons.includes(CODE.OASIS_REWARD_UNKNOWN) && CODE.OASIS_REWARD_UNKNOWN,
      )
    : [CODE.OASIS_SIM_UNKNOWN];
  const reasonDetails = [
    detailOf(CODE.OASIS_WIN_MARGIN, sim && toTwoDecimals(sim.margin), SIEVE_MIN_MODEL_MARGIN, { estimate: true }),
    detailOf(CODE.OASIS_LOW_REWARD, rewardTotal, settings.minExpectedRewardResources, { estimate: true }),
    detailOf(CODE.OASIS_RECENT_RAID, skip.lastRaidAgeHours, settings.skipRecentOwnRaidHours),
  ].filter(({ code }) => reasons.includes(code) || preferenceReasons.includes(code));
  // The warning matters only when the recent-raid rule is on and the latest raid is known from the
  // map's text, whose time zone is assumed. A run's own timestamp needs no such guess.
  const isZoneAssumed =
    settings.skipRecentOwnRaidHours > 0 && entry.lastRaid && lastOwnRaid(entry, runs).source === LAST_RAID_SOURCE.MAP;
  // Preferences are left out on purpose of the test: an oasis that only the owner's rules refuse
  // keeps its score, and isRanked holds it back later. An oasis with no animals gets no score.
  const isWorthTrying = reasons.length === 0 && totalAnimals(animals) > 0;
  // A distance below one field, or an unknown one, counts as 1, which also avoids a division by
  // zero. A reward of 600 at 4 fields scores 150; at 0.5 fields it scores 600.
  const score = isWorthTrying && rewardTotal !== null ? rewardTotal / Math.max(distanceFields ?? 1, 1) : null;

  return {
    entry,
    distanceFields,
    sim,
    rewardTotal,
    healthAfter: sim && Math.max(0, (inputs.healthPercent ?? 0) - sim.expectedHealthLossPoints),
    score,
    rankScore: score === null ? null : score * freshnessFactor(entry, now),
    reasons,
    preferenceReasons,
    reasonDetails,
    warnings: raisedCodes(
      sim && CODE.MODEL_ASSUMED,
      sim && CODE.REWARD_ASSUMED,
      isZoneAssumed ? CODE.LAST_RAID_ZONE_ASSUMED : null,
    ),
  };
}

function withoutAnimals(): Omit<OasisEvaluation, 'entry' | 'distanceFields'> {
  return {
    sim: null,
    rewardTotal: null,
    healthAfter: null,
    score: null,
    rankScore: null,
    reasons: [CODE.OASIS_ANIMALS_UNKNOWN],
    preferenceReasons: [],
    reasonDetails: [],
    warnings: [],
  };
}

/** Of two equal oases, the one that was seen later goes first. */
function freshnessFactor({ animalsAt }: OasisRecord, nowMs: number): number {
  const readMs = timeOf(animalsAt);
  // An unknown read time counts as a full day old, and one that lies ahead of the clock as age 0.
  // Animals read 12 hours ago give 1 - 0.1 * 0.5 = 0.95; a day or more gives 0.9.
  const ageMs = readMs === null ? STALE_AFTER_MS : clamp(nowMs - readMs, 0, STALE_AFTER_MS);
  return 1 - (STALE_PENALTY * ageMs) / STALE_AFTER_MS;
}
