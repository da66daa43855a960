/*
 * Opens one list and turns its rows into candidates for a raid. Rows are read from the page,
 * joined with their map places, cut down to the active ones and then freed of targets raided
 * lately. What holds for the list as a whole, such as its identity, its home village and whether
 * losses are tolerated, is worked out once and copied into each candidate. Every early way out
 * returns an empty array, so the caller need not tell the reasons apart.
 */
import type { Config } from '../../../config/config.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import type { FarmListIdentity } from '../farmListIdentity.ts';
import type { FarmListCandidate } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';
import { isConfiguredOasisFarmList } from '../oasisFarmLists.ts';
import { rowBoxesOf } from '../page/rowBoxes.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_TARGET_ROW_SELECTOR } from '../page/selectors.ts';
import { findHomeVillage } from './homeVillage.ts';
import {
  isTargetRecentlySent,
  logTargetSkippedAsRecentlySent,
  type RecentlySentRegistry,
} from './recentlySentTargets.ts';

export type CandidateList = {
  startButton: ElementHandle;
  listLabel: string;
  listIndex: number;
  /** Without one nobody could tell which of its targets were raided lately. */
  listId: string;
};

/**
 * The time is passed in rather than read here, so all rows are judged at the same moment.
 */
type CandidateRules = { registry: RecentlySentRegistry; config: Pick<Config, 'farmSafety' | 'villages'>; now: number };

/** The targets of one list that may be raided now, in the list's order; none when it cannot be opened or read. */
export async function scrapeFarmListCandidates(
  farmPage: FarmPage,
  page: GamePage,
  { startButton, listLabel, listIndex, listId }: CandidateList,
  { registry, config, now }: CandidateRules,
): Promise<FarmListCandidate[]> {
  const container = await farmPage.getFarmListContainer(startButton);
  if (!container) return [];
  // The rows must be unfolded before they are counted and scraped below.
  if (!(await farmPage.expandFarmListIfNeeded(page, container, listLabel))) {
    const selector = `selector "${FARM_TARGET_ROW_SELECTOR}"`;
    console.log(`📋 ${listLabel} DOM diagnostic: zero usable rows after expansion using ${selector}.`);
    return [];
  }
  // These counts serve the log alone; the decisions below rest on the scraped rows.
  const rowCount = await farmPage.countElements(container, FARM_TARGET_ROW_SELECTOR);
  const checkboxCount = await farmPage.countElements(container, FARM_CHECKBOX_SELECTOR);
  console.log(
    `📋 ${listLabel} DOM scan | Rows: ${rowCount} using "${FARM_TARGET_ROW_SELECTOR}" | ` +
      `Checkboxes: ${checkboxCount} using "${FARM_CHECKBOX_SELECTOR}".`,
  );

  const rows = await farmPage.scrapeFarmListTargets(container);
  console.log(`📋 ${listLabel}: scraped ${rows.length} raw targets.`);
  if (rows.length === 0) return skip('No parseable targets');
  const list = await farmPage.readFarmList(container);
  // If the list could not be read, the map is built from null and stays empty. The rows then all
  // get a null place, and no home village can be found for them, but they can still become
  // candidates.
  const places = new Map(list && rowBoxesOf(list).map(({ id, row }) => [id, row.coordinates]));
  const active = rows
    .filter(({ isActive }) => isActive)
    .map((row) => ({ ...row, place: places.get(row.targetId) ?? null }));
  console.log(`📋 ${listLabel} targets | active: ${active.length} | inactive: ${rows.length - active.length}`);
  if (active.length === 0) return skip('No active targets');

  // The captured identity is spread last here, yet the candidates below set listId and listIndex
  // once more after it, so the values given by the caller win.
  const identity: FarmListIdentity = { listId, listIndex, ...(await farmPage.captureFarmListIdentity(container)) };
  const name = list?.name ?? null;
  const position = listIndex + 1;
  console.log(`🌾 FARM | Farm List name detected | List: ${position} | Name: "${name ?? '[missing]'}"`);
  // Depends on the list's name and the configuration, so the answer is the same for every row of
  // the list.
  const yellowAllowed = isConfiguredOasisFarmList(name, config);
  // Tolerates a raid won with losses but not a lost one. A row with both marks has the reason
  // 'lost_last_attack' and is therefore not accepted.
  const isAccepted = (row: { unsafeLastRaidReason: string | null }) =>
    yellowAllowed && row.unsafeLastRaidReason === 'won_with_losses';

  // Uses all active rows, even those raided lately, because each further distance can rule out a
  // village. One row without a place or distance is enough to make the answer null.
  const homeVillageId = findHomeVillage(active, config.villages);
  const eligible = active.flatMap((row): FarmListCandidate[] => {
    const slot = { listId, targetId: row.targetId };
    // The registry is asked by list and target together, so the same target id in another list is
    // a different slot.
    if (isTargetRecentlySent(registry, slot, now)) {
      logTargetSkippedAsRecentlySent(registry, slot, now);
      return [];
    }
    // Clears the unsafe flag for an accepted row but keeps its reason, so the mark remains visible
    // on the candidate. A row that was not unsafe stays as it was.
    const isUnsafeLastRaid = row.isUnsafeLastRaid && !isAccepted(row);
    return [{ ...row, ...identity, listId, listIndex, listLabel, yellowAllowed, homeVillageId, isUnsafeLastRaid }];
  });
  console.log(
    `📋 ${listLabel} targets | eligible: ${eligible.length} | recently sent: ${active.length - eligible.length}`,
  );
  // Counted over the active rows, so it also includes accepted targets that are resting from a
  // recent raid.
  const accepted = active.filter(isAccepted).length;
  if (accepted > 0) {
    console.log(
      `🌾 FARM | Yellow swords accepted | ${listLabel} is a configured oasis Farm List (name: "${name}") | ` +
        `Targets: ${accepted}`,
    );
  }
  return eligible;
}

/**
 * The empty tuple type lets callers return the result directly wherever an array of candidates is
 * expected.
 */
function skip(finding: string): [] {
  console.warn(`⚠️ ${finding} found in Farm List; skipping list.`);
  return [];
}
