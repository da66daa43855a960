/*
 * Builds the input for a proposal that fills a newly founded village, for a given tribe and for a
 * capital or an ordinary village. The key lists are joined into one ordered list, each key becomes
 * a template step up to its highest catalog level, and a step for the fields goes in front. The
 * joined list can also be had by itself, so that a test can compare the finished village with what
 * was asked for.
 */
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import type { CatalogTribe } from '../../../game/catalog/catalogTribe.ts';
import type { BuildTemplate } from '../templates/buildTemplate.ts';
import type { ProjectedVillageState } from '../village/projectedVillageState.ts';
import { projectedVillage, type SlotPlan } from '../village/village.fixture.ts';
import type { BuildProposalInput } from './buildProposal.ts';

/**
 * Each letter stands for a field key at level 0. The row of 18 below fills slots 1 to 18: four
 * each of the first three kinds and six croplands. Slots 19 to 40 start empty, except 26 and 39.
 */
const W = ['woodcutter', 0] as const;
const C = ['clayPit', 0] as const;
const I = ['ironMine', 0] as const;
const F = ['cropland', 0] as const;

/** A village as it is founded: fields at level 0, a main building, a rally point, and nothing else. */
const NEW_VILLAGE: SlotPlan = {
  ...Object.fromEntries(
    [W, F, W, I, C, C, I, F, F, I, I, F, F, W, F, C, W, C].map((field, index) => [index + 1, field]),
  ),
  ...Object.fromEntries(Array.from({ length: 22 }, (_, index) => [index + 19, null])),
  26: ['mainBuilding', 1],
  39: ['rallyPoint', 1],
};

const IN_EVERY_VILLAGE = [
  'warehouse',
  'granary',
  'mainBuilding',
  'rallyPoint',
  'barracks',
  'academy',
  'smithy',
  'stable',
  'marketplace',
  'embassy',
  'heroMansion',
  'townHall',
];
const IN_CAPITAL = ['stonemasonsLodge', 'treasury', 'sawmill', 'brickyard', 'ironFoundry', 'grainMill', 'bakery'];
const OUTSIDE_CAPITAL = [
  'workshop',
  'residence',
  'hospital',
  'tournamentSquare',
  'tradeOffice',
  'greatBarracks',
  'greatStable',
];
const OF_TRIBE: Readonly<Record<CatalogTribe, { capital: string[]; outside: string[] }>> = {
  roman: { capital: ['cranny', 'workshop'], outside: ['cranny', 'horseDrinkingTrough'] },
  teuton: { capital: ['cranny', 'brewery'], outside: ['cranny', 'treasury'] },
  gaul: { capital: ['cranny', 'workshop'], outside: ['cranny', 'trapper'] },
};

type WholeVillage = BuildProposalInput & { template: BuildTemplate; startingProjectedState: ProjectedVillageState };

/** The buildings that fill a village; what does not fit into one stands in the other. */
export function wholeVillageBuildings(tribe: CatalogTribe, isCapital: boolean): string[] {
  const { capital, outside } = OF_TRIBE[tribe];
  // Twelve common keys, seven for the kind of village and two of the tribe make 21, one less than
  // the 22 slots from 19 to 40, which leaves the wall's slot over. The order here becomes the
  // order of the building steps.
  return [...IN_EVERY_VILLAGE, ...(isCapital ? [...IN_CAPITAL, ...capital] : [...OUTSIDE_CAPITAL, ...outside])];
}

/** Everything a new village can hold, each to its highest level. */
export function wholeVillage(tribe: CatalogTribe, isCapital: boolean): WholeVillage {
  // A key that the catalog does not know gets target level 0 instead of an error.
  const steps = wholeVillageBuildings(tribe, isCapital).map((buildingKey) => ({
    id: buildingKey,
    type: 'building' as const,
    buildingKey,
    slotPreference: { mode: 'auto' as const },
    targetLevel: getBuildingCatalogEntryByKey(buildingKey)?.maxLevel ?? 0,
  }));
  return {
    template: {
      id: 'whole-village',
      name: 'Whole village',
      schemaVersion: 1,
      tribeApplicability: tribe,
      steps: [{ id: 'fields', type: 'resource-group', group: 'all', targetLevel: isCapital ? 20 : 10 }, ...steps],
    },
    startingProjectedState: projectedVillage(NEW_VILLAGE),
    context: { village: { isCapital }, tribe },
    intendedServerHost: 'https://ts1.example.com',
    intendedVillageId: '20001',
  };
}
