import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';

/** What some building work costs, and how long it takes at the game's base speed. */
export type PricedWork = { readonly cost: BuildingCosts; readonly buildTimeSeconds: number };

export type BuildTotals = BuildingCosts & {
  readonly baseBuildTimeSeconds: number;
  readonly timeScenarios: {
    readonly advertising25PercentReduction: { readonly reductionPercent: number; readonly buildTimeSeconds: number };
  };
};

/** Watching the game's advertisement cuts the remaining time of a construction by a quarter. */
const ADVERTISING_BUILD_TIME_REDUCTION_PERCENT = 25;
const ADVERTISING_BUILD_TIME_MULTIPLIER = 0.75;

export function buildTotalsWithTimeScenarios(cost: BuildingCosts, baseBuildTimeSeconds: number): BuildTotals {
  return {
    wood: cost.wood,
    clay: cost.clay,
    iron: cost.iron,
    crop: cost.crop,
    baseBuildTimeSeconds,
    timeScenarios: {
      advertising25PercentReduction: {
        reductionPercent: ADVERTISING_BUILD_TIME_REDUCTION_PERCENT,
        buildTimeSeconds: baseBuildTimeSeconds * ADVERTISING_BUILD_TIME_MULTIPLIER,
      },
    },
  };
}

export function sumWork(parts: readonly PricedWork[]): PricedWork {
  const cost = { wood: 0, clay: 0, iron: 0, crop: 0 };
  let buildTimeSeconds = 0;
  for (const part of parts) {
    cost.wood += part.cost.wood;
    cost.clay += part.cost.clay;
    cost.iron += part.cost.iron;
    cost.crop += part.cost.crop;
    buildTimeSeconds += part.buildTimeSeconds;
  }
  return { cost, buildTimeSeconds };
}

/** Totals of any amount of work; the shortened time is always made once, from the summed base time. */
export function totalsOf(parts: readonly PricedWork[]): BuildTotals {
  const { cost, buildTimeSeconds } = sumWork(parts);
  return buildTotalsWithTimeScenarios(cost, buildTimeSeconds);
}

export function addTotals(totals: readonly BuildTotals[]): BuildTotals {
  return totalsOf(totals.map((cost) => ({ cost, buildTimeSeconds: cost.baseBuildTimeSeconds })));
}
