/*
 * Words the next military wake for the dashboard. A visit names its village and building; other
 * wakes are looked up by their reason code. The look-ahead list uses the same words and appends
 * why a visit is held.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { buildingName } from '../../parts/buildTasks.ts';
import { findCodeText } from '../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { dashboardVillageName } from '../../parts/villageName.ts';

/** What training wakes for next; null where there are no words for it. */
export function getDashboardMilitaryNextReason({ military, villages }: StatusSnapshot): string | null {
  const wake = military.nextWake;
  // Also taken when there is no wake at all; the reason is then undefined.
  if (wake?.reason !== 'visit') return findCodeText('dashboard.military.reason.', wake?.reason);
  // An unknown village or building gets a placeholder, so the other one is still told.
  return translate('dashboard.military.reason.visit', {
    village: wake.villageId === null ? NOT_AVAILABLE : dashboardVillageName(villages, wake.villageId),
    building: wake.buildingType === null ? NOT_AVAILABLE : buildingName(wake.buildingType),
  });
}
