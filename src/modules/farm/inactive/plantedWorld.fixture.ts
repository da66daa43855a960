/*
 * Provides a small world whose players each stand for one case of the finder, together with the
 * own villages and the fixed time that the expected results rest on. plant describes a player, and
 * dataOf has the census turn the players into a response, which must pass the production check.
 */
import { censusOf, type Resident } from '../../../../world/census.ts';
import { isValidInactiveResponse, type ReadyResponse } from './inactiveResponse.ts';

export const HOST = 'ts1.practice.travian.com';
export const NOON = Date.parse('2026-05-10T12:00:00Z');

/**
 * The ids are strings, while the planted vids are numbers; the coordinates must equal those of
 * player 9, or the world counts as a mismatch.
 */
export const OWN_VILLAGES = [
  { id: '11', name: 'Oakford', x: 0, y: 0 },
  { id: '12', name: 'Edge', x: 199, y: 199 },
];

/**
 * Newest first, one value a day: eight equal values make 7 days without growth.
 */
const STILL = [100, 100, 100, 100, 100, 100, 100, 100];

type Place = [vid: number, x: number, y: number];

/**
 * Each village gets the whole series, so two villages of 100 make a player of 200.
 */
export function plant(uid: number, places: Place[], population: (number | null)[] = STILL, allianceId = 0): Resident {
  const villages = places.map(([vid, x, y]) => ({ vid, x, y, name: `V${vid}`, population }));
  return { uid, name: `P${uid}`, allianceId, tribe: 1, villages };
}

/** One player for each thing that the finder can do with one. */
// biome-ignore format: a player a line
export const PLANTED = [
  plant(9, [[11, 0, 0], [12, 199, 199]], STILL, 7),
  plant(1, [[100, 1, 1]]),
  plant(20, [[201, 50, 50], [200, 3, 4]]),
  plant(21, [[210, -200, -200]], [90, 95, 100, 100, 100, 100, 80, 70]),
  plant(22, [[220, 0, 2]], [130, 120, 110, 100, 90, 80, 70, 60]),
  plant(23, [[230, 0, 3]], [100, 100, 100, null, 100, 100, 100, 100]),
  plant(24, [[240, 1, 0]], STILL, 7),
  plant(25, [[250, 2, 0]], STILL, 8),
  plant(26, [[260, 0, 21]]),
  plant(27, [[270, 4, 0]], [null, 100, 100, 100, 100, 100, 100, 100]),
  plant(19, [[190, -4, -3]]),
];

export function dataOf(residents: readonly Resident[] = PLANTED, days?: number): ReadyResponse {
  const census: unknown = censusOf(residents, { host: HOST, now: NOON, days });
  if (isValidInactiveResponse(census, HOST) && census.status === 'ready') return census;
  throw new Error('The census is not what a control plane would send.');
}
