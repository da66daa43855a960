/*
 * Maps a training building's type to the door through which the general building navigation
 * reaches it, and opens it. An unknown type is refused before the page is touched; everything
 * else, including the other failures, comes from `openBuilding`. Progress goes to the military log
 * under the building's label.
 */
import type { TrainingBuildingType } from '../../../config/village.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import {
  type BuildingDoor,
  type BuildingNavigation,
  type BuildingOpening,
  type BuildingOpenOptions,
  type BuildingRoute,
  openBuilding,
} from '../../navigation/openBuilding.ts';
import { logBuilding } from '../militaryLog.ts';

export type TrainingRoute = BuildingRoute;

export type TrainingOpenResult = BuildingOpening | { success: false; reason: 'unsupported-building-type' };

/**
 * Callers can't set these two: the log is supplied here, and the check for absence is not offered
 * for training buildings.
 */
export type TrainingOpenOptions = Omit<BuildingOpenOptions, 'isAbsenceChecked' | 'log'>;

/** The great buildings have no quick link. */
const BUILDINGS: Readonly<Record<TrainingBuildingType, BuildingDoor>> = {
  barracks: { gid: 19, tooltipType: 'BarracksManagement' },
  stable: { gid: 20, tooltipType: 'StableManagement' },
  workshop: { gid: 21, tooltipType: 'WorkshopManagement' },
  greatBarracks: { gid: 29 },
  greatStable: { gid: 30 },
};

/** Opens a building, found by its type, through the game's own controls. */
export async function openTrainingBuildingForActiveVillage(
  page: GamePage,
  navigation: BuildingNavigation,
  building: { type: TrainingBuildingType },
  options: TrainingOpenOptions = {},
): Promise<TrainingOpenResult> {
  // The type may come from a hand-written record, so it is checked at run time. `hasOwn` also
  // refuses inherited names such as "toString".
  if (!Object.hasOwn(BUILDINGS, building.type)) return { success: false, reason: 'unsupported-building-type' };
  const log = (message: string) => logBuilding(building, message);
  // The log stands after the spread so that nothing in the options can replace it.
  return openBuilding(page, navigation, BUILDINGS[building.type], { ...options, log });
}
