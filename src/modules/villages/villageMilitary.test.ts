/*
 * Checks how training settings are read from village records of both forms, and how shares are
 * filtered and summed. The older form goes through normalizeMilitaryConfig alone; the newer one is
 * followed on through the active buildings to their total share.
 */
import { expect, test } from 'vitest';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import { getActiveTrainingBuildings, normalizeMilitaryConfig, sumOfActiveShares } from './villageMilitary.ts';

/**
 * Without `military` the record takes the path for the older form; a test adds the old fields or a
 * `military` of its own.
 */
const { military: _, ...OLDER_RECORD } = buildSafeDefaultVillage('1', 'Oakford');

test('a record of the older form names at most one barracks', () => {
  expect(normalizeMilitaryConfig({ ...OLDER_RECORD, isMilitaryEnabled: true, barracksId: '19', unitId: '1' })).toEqual({
    enabled: true,
    mode: null,
    trainingBuildings: [{ type: 'barracks', buildingId: '19', unitId: '1', enabled: true }],
    resourceMode: 'economy',
    cropThreshold: null,
    resourceShares: {},
    isLegacy: true,
  });
  expect(normalizeMilitaryConfig(OLDER_RECORD)).toMatchObject({ enabled: false, trainingBuildings: [] });
  expect(normalizeMilitaryConfig(null).isLegacy).toBe(true);
});

test('shares that make no sense are left out, and a building counts once', () => {
  const raw = { 'barracks:19': 30, 'stable:20': '40', 'wall:3': 10, 'stable:21': 0 };
  // JSON.parse returns an untyped value, so shares of the wrong type get past the type checker, as
  // they could from a file.
  const stored = JSON.parse(JSON.stringify({ enabled: true, mode: 'live', resourceShares: raw }));
  const { resourceShares, trainingBuildings } = normalizeMilitaryConfig({ ...OLDER_RECORD, military: stored });
  expect(trainingBuildings).toEqual([]);
  // '40' is text, 'wall' is no training building and 0 is below the minimum of 1.
  expect(resourceShares).toEqual({ 'barracks:19': 30 });

  const barracks = { type: 'barracks', buildingId: '19', unitId: '1', enabled: true } as const;
  const active = getActiveTrainingBuildings({
    trainingBuildings: [barracks, barracks, { ...barracks, enabled: false }],
  });
  // The switched-off entry goes but the duplicate stays; only the sum counts it once, giving 30
  // and not 60.
  expect(active).toHaveLength(2);
  expect(sumOfActiveShares(resourceShares, active)).toBe(30);
});
