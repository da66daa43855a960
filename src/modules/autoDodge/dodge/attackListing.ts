/*
 * Decides whether an attack is still on its way by looking for its movement id in the rally
 * point's incoming list. Finding it settles the matter at once; its absence counts only when the
 * list agrees with the movement count read beforehand. Whatever falls short of that is reported as
 * inconclusive, with the reason.
 */
import { isOnPage } from '../../../game/elements.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { scrapeRallyPointIncomingAttacks } from '../../attackDetection/page/incomingList.ts';
import {
  MOVEMENT_BOX_SELECTOR,
  scrapeSidebarVillageCandidates,
  scrapeVillageMovementAttackCount,
} from '../../attackDetection/page/villageReaders.ts';
import type { DodgedAttack } from '../jobs/dodgeJob.ts';
import type { ListedArrival } from './dodgeRun.ts';

export type AttackListing =
  | { status: 'listed'; arrival: ListedArrival }
  | { status: 'absent'; listedCount: number }
  | { status: 'inconclusive'; reason: Doubt };

type Doubt = 'no-movement-id' | 'scrape-error' | 'scrape-failed' | 'list-not-complete' | 'sidebar-not-confirmed';

/** How many attacks the movements box counts, where the page has one. */
export async function readMovementCount(page: GamePage): Promise<number | null> {
  // Null stands for unknown, which differs from a count of 0.
  if (!(await isOnPage(page, MOVEMENT_BOX_SELECTOR))) return null;
  const read = await scrapeVillageMovementAttackCount(page);
  return read.success ? read.count : null;
}

/** Only a list that is provably complete may stop a dodge: troops left at home die. */
export async function verifyAttackStillListed(
  page: GamePage,
  attack: DodgedAttack,
  movementCount: number | null,
): Promise<AttackListing> {
  const doubt = (reason: Doubt): AttackListing => ({ status: 'inconclusive', reason });
  const movementId = String(attack.movementId ?? '').trim();
  if (!movementId) return doubt('no-movement-id');

  const village = { villageId: attack.targetVillageDid, villageName: attack.targetVillageName };
  // A thrown error becomes null, so the doubt below can tell a crash from a scrape that reports
  // failure.
  const list = await scrapeRallyPointIncomingAttacks(page, village).catch(() => null);
  if (!list?.success) return doubt(list ? 'scrape-failed' : 'scrape-error');
  const ids = list.attacks.map((listed) => listed.movementId?.trim() ?? '');
  // An id that is not found gives index -1, and so no arrival.
  const arrival = list.attacks[ids.indexOf(movementId)];
  if (arrival) return { status: 'listed', arrival };
  // Two rows with one id give a set of 1 against a length of 2, so the list is doubted. A
  // movementCount of null equals no length and is doubted as well.
  if (ids.includes('') || new Set(ids).size < ids.length || ids.length !== movementCount) {
    return doubt('list-not-complete');
  }

  if (movementCount === 0) {
    const { villages } = await scrapeSidebarVillageCandidates(page);
    const row = villages.find(({ villageId }) => villageId === village.villageId);
    // An empty list and a count of 0 could both come from a page that failed to show its data. The
    // sidebar must say outright that there is no attack; a missing row is not enough.
    if (row?.attackPresent !== false) return doubt('sidebar-not-confirmed');
  }
  return { status: 'absent', listedCount: ids.length };
}
