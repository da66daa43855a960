/*
 * Turns an unchecked request into one order for each mission, or into a code that says why there
 * is none. The request is read first, then the source village is looked up among our own and the
 * target in the world's data. All orders of a request share target, count and source, and differ
 * in the mission.
 */
import { asInteger, asRecord, listOf, oneOf, within } from '../../../utils/readers.ts';
import { isAlly, type OwnVillage, type OwnWorldData } from '../inactive/ownWorld.ts';
import { SCOUT_COMMAND_CODE as CODE, type ScoutCode } from './scoutCodes.ts';
import { SCOUT_MISSIONS, type ScoutMission, type ScoutOrder } from './scoutQueue.ts';

/** It names no coordinates: where the scouts go, only the world's data say. */
export type FarmScoutRequest = { targetVid: number; missions: ScoutMission[]; count: number; sourceVillageId: string };

const MAX_SCOUT_COUNT = 999_999;

/** An order for each mission, or why there are none. */
export function planScoutOrders(
  raw: unknown,
  ownVillages: readonly OwnVillage[],
  data: OwnWorldData | null,
): ScoutOrder[] | ScoutCode {
  const request = readScoutRequest(raw);
  if (!request) return CODE.INVALID_REQUEST;
  const { targetVid, missions, count, sourceVillageId } = request;
  if (ownVillages.some(({ id }) => id === String(targetVid))) return CODE.TARGET_OWN_VILLAGE;
  const source = ownVillages.find(({ id }) => id === sourceVillageId);
  if (!source) return CODE.SOURCE_VILLAGE_UNKNOWN;
  const target = findTarget(data, targetVid);
  // findTarget answers either the target's fields or a code, and a code is a string.
  if (typeof target === 'string') return target;
  // Compared by place as well as by id, since a village of ours can stand on the target's
  // coordinates under another id.
  if (ownVillages.some(({ x, y }) => x === target.targetX && y === target.targetY)) return CODE.TARGET_OWN_VILLAGE;
  return missions.map((mission) => ({ ...target, mission, count, sourceVillageId, sourceVillageName: source.name }));
}

function readScoutRequest(raw: unknown): FarmScoutRequest | null {
  const given = asRecord(raw) ?? {};
  const missions = listOf(oneOf(SCOUT_MISSIONS))(given.missions) ?? [];
  const count = within(1, MAX_SCOUT_COUNT, asInteger)(given.count);
  const targetVid = asInteger(given.targetVid);
  // Null and undefined become an empty text, which is refused below; the number 11 becomes '11',
  // because village ids are compared as text.
  const sourceVillageId = String(given.sourceVillageId ?? '');
  // Two times the same mission gives a set of 1 for a list of 2, and the request is refused
  // instead of being cut down.
  if (missions.length === 0 || new Set(missions).size < missions.length) return null;
  return count !== null && targetVid !== null && sourceVillageId
    ? { targetVid, missions, count, sourceVillageId }
    : null;
}

function findTarget(data: OwnWorldData | null, targetVid: number) {
  if (!data) return CODE.TARGET_UNKNOWN;
  for (const player of data.players) {
    const village = player.villages.find(({ vid }) => vid === targetVid);
    if (!village) continue;
    // The first player found with the village decides; an allied one is refused before any
    // coordinates are handed out.
    if (isAlly(player, data.own)) return CODE.TARGET_OWN_ALLIANCE;
    const { x: targetX, y: targetY, name: targetName } = village;
    return { targetVid, targetX, targetY, targetName, playerName: player.name };
  }
  return CODE.TARGET_UNKNOWN;
}
