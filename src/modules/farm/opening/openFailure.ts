import { isRecord } from '../../../utils/readers.ts';
import { BUILD_UI_NAVIGATION_CODE } from '../../navigation/navigationResult.ts';
import { RALLY_POINT_NAVIGATION_CODE, type RallyPointOpening } from '../../navigation/rallyPoint.ts';

/** Why a village cannot show the farm lists. */
export type FarmListVillageOutcome = (typeof FARM_LIST_VILLAGE_OUTCOME)[keyof typeof FARM_LIST_VILLAGE_OUTCOME];

export type FarmListAttempt = { villageId: string; villageName: string | null; outcome: FarmListVillageOutcome };

export const FARM_LIST_VILLAGE_OUTCOME = {
  NO_FARM_LIST_TAB: 'no-farm-list-tab',
  NO_RALLY_POINT: 'no-rally-point',
} as const;

/** What a failure says about the village itself; null for one that may pass, or that has nothing to do with it. */
export function classifyOpenFailure(result: RallyPointOpening): FarmListVillageOutcome | null {
  // With a reason of its own the game asks for a login or a world instead.
  if (result.success || result.reason !== result.code) return null;
  if (result.code === RALLY_POINT_NAVIGATION_CODE.TAB_NOT_FOUND) return FARM_LIST_VILLAGE_OUTCOME.NO_FARM_LIST_TAB;
  const { navigation } = result.details;
  const isOtherBuilding =
    result.code === RALLY_POINT_NAVIGATION_CODE.SLOT_FAILED &&
    isRecord(navigation) &&
    navigation.code === BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH &&
    isRecord(navigation.details) &&
    isRecord(navigation.details.mismatch) &&
    Object.hasOwn(navigation.details.mismatch, 'gid');
  return isOtherBuilding ? FARM_LIST_VILLAGE_OUTCOME.NO_RALLY_POINT : null;
}

/** Tells the owner why no village showed the farm lists. */
export function describeFarmListOpenFailure({
  attempts,
  goldClubSuspected,
}: {
  attempts: readonly FarmListAttempt[];
  goldClubSuspected: boolean;
}): string {
  const names = attempts.map(({ villageId, villageName }) => villageName || villageId).join(', ');
  const tried = names && ` (tried: ${names})`;
  if (goldClubSuspected) {
    return `No tried village shows the Farm List tab${tried}. Gold Club may be inactive on this account.`;
  }
  if (names && attempts.every(({ outcome }) => outcome === FARM_LIST_VILLAGE_OUTCOME.NO_RALLY_POINT)) {
    return `No Rally Point in the tried village(s): ${names}.`;
  }
  return `No village with a Farm List tab found this cycle${tried}.`;
}
