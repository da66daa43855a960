import type { ResourceKey } from '../../../src/utils/resources.ts';
import { buildings as englishNames } from '../../i18n/en/buildings.ts';
import { findText, translate } from '../../i18n/translate.ts';

const DIRECT_FIELD_RESOURCE_TYPE_BY_BUILDING_KEY: ReadonlyMap<string | null, ResourceKey> = new Map([
  ['woodcutter', 'wood'],
  ['clayPit', 'clay'],
  ['ironMine', 'iron'],
  ['cropland', 'crop'],
]);

/** A building that has no name here is told by the game's number for it. */
export function getLocalizedBuildingLabel(record: { buildingKey: string | null; gid?: number | null }): string {
  const { buildingKey, gid = null } = record;
  if (gid === null) return resolveBuildingLabel(buildingKey);
  return findBuildingName(buildingKey) ?? translate('build.planner.building.unknown', { gid });
}

/** A building that has no name here is told by its key. */
export function resolveBuildingLabel(buildingKey: string | null | undefined): string {
  return findBuildingName(buildingKey) ?? (buildingKey || translate('build.slotGrid.unknownBuilding'));
}

export function findBuildingName(buildingKey: string | null | undefined): string | null {
  return buildingKey && buildingKey !== 'unknown' ? findText(`build.planner.building.${buildingKey}`) : null;
}

/** For what only the game's own, English name tells; a name without a translation stays. */
export function translateBuildingName(gameName: string): string {
  const [key] = Object.entries(englishNames).find(([, name]) => name === gameName) ?? [];
  return (key && findText(key)) ?? gameName;
}

export function getGroupLabel(group: string): string {
  return findText(`buildDirect.group.${group}`) ?? group;
}

/** Of work on one building or on a group of fields. */
export function getWorkLabel(buildingKey: string | null, group: string | null): string {
  return !buildingKey && group ? getGroupLabel(group) : resolveBuildingLabel(buildingKey);
}

export function getResourceLabel(resource: ResourceKey): string {
  return translate(`shell.resources.${resource}`);
}

export function getDirectFieldResourceType(buildingKey: string | null): ResourceKey | null {
  return DIRECT_FIELD_RESOURCE_TYPE_BY_BUILDING_KEY.get(buildingKey) ?? null;
}
