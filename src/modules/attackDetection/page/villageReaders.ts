/*
 * Reads what a village page says about the account: the villages in the sidebar, the attack count
 * in the movements box, the stock bar and which village is active. The scrape functions catch read
 * errors and answer with a reason, so a page that can't be read is never confused with one that
 * shows no attacks. Questions about the active village go through readPageIdentity, which turns an
 * unreadable page into null.
 */
import type { PageCoords } from '../../../game/attackRecord.ts';
import { waitForElement } from '../../../game/elements.ts';
import type { DocumentIdentity } from '../../../game/frame.page.ts';
import {
  awaitActiveVillageId,
  FRAME,
  MOVEMENTS,
  readDocumentIdentity,
  readStockBar,
  readVillageRows,
} from '../../../game/frame.ts';
import { parseAmount, parseTravianCoordinate, shownText } from '../../../game/texts.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { readAttackRowTexts } from './village.page.ts';

export type SidebarVillageCandidate = {
  villageId: string;
  villageName: string | null;
  villageCoords: PageCoords;
  /** As it was when the document was loaded: the flag never changes on an idle page. */
  attackPresent: boolean;
};

export type SidebarRead =
  { success: true; villages: SidebarVillageCandidate[] } | { success: false; villages: []; reason: string };

export type MovementCountRead = { success: true; count: number } | { success: false; reason: string };

export type VillageScanSnapshot = {
  villageId: string;
  resources: Record<'lumber' | 'clay' | 'iron' | 'crop' | 'warehouseCapacity' | 'granaryCapacity', number | null>;
  capturedAt: number;
};

export const MOVEMENT_BOX_SELECTOR = '.villageInfobox.movements';
/** `attack` marks the row of incoming attacks. */
export const ATTACK_ROW = {
  table: `${MOVEMENT_BOX_SELECTOR} ${MOVEMENTS.table}`,
  attack: `${MOVEMENTS.kind}:has(img.att1)`,
  count: MOVEMENTS.count,
} as const;

const MOVEMENT_BOX_TIMEOUT_MS = 3_000;
/**
 * Captures what stands before the last word: "3 Attacks" gives "3" and "1 Attack" gives "1". A
 * bare "Attacks" does not match.
 */
const ATTACK_COUNT_TEXT = /^(.+?)\s+Attacks?$/i;

export async function scrapeSidebarVillageCandidates(page: GamePage): Promise<SidebarRead> {
  const fail = (reason: string): SidebarRead => ({ success: false, villages: [], reason });
  try {
    const rows = await readVillageRows(page);
    // An empty list is a failure, so that a sidebar not yet drawn does not pass for an account
    // without villages.
    if (rows.length === 0) return fail(`sidebar village list not found or empty (${FRAME.village})`);
    const villages = rows.map(({ villageId, name, coordinates, isAttacked }) => ({
      villageId,
      villageName: name,
      villageCoords: { x: parseTravianCoordinate(coordinates.x), y: parseTravianCoordinate(coordinates.y) },
      attackPresent: isAttacked,
    }));
    return { success: true, villages: villages.filter(({ villageId }) => villageId !== '') };
  } catch (error) {
    return fail(`Unable to read sidebar village list: ${safeErrorMessage(error)}`);
  }
}

/** How many attacks the village's movements box states; one row that can't be read leaves the count unknown. */
export async function scrapeVillageMovementAttackCount(page: GamePage): Promise<MovementCountRead> {
  try {
    // Only gives the box time to appear. Whether it is there is decided by the read below, which
    // answers null when the table is missing.
    await waitForElement(page, MOVEMENT_BOX_SELECTOR, MOVEMENT_BOX_TIMEOUT_MS);
    const texts = await page.evaluate(readAttackRowTexts, ATTACK_ROW);
    if (!texts) return { success: false, reason: 'movements-box-missing' };
    // Stays 0 when the table is there but holds no attack row, which is a valid answer and differs
    // from a missing table.
    let count = 0;
    for (const text of texts.map(shownText)) {
      const stated = parseAmount(ATTACK_COUNT_TEXT.exec(text)?.[1]);
      if (stated === null) return { success: false, reason: `unparseable-attack-count-text:${text || 'empty'}` };
      // Rows add up: "2 Attacks" and "1 Attack" make 3.
      count += stated;
    }
    return { success: true, count };
  } catch (error) {
    return { success: false, reason: `Unable to read movements box: ${safeErrorMessage(error)}` };
  }
}

export async function scrapeVillageSnapshot(
  page: GamePage,
  village: { villageId: string },
): Promise<{ success: true; snapshot: VillageScanSnapshot } | { success: false; reason: string }> {
  // Taken before the reads, so the stated time is never later than the amounts it belongs to.
  const capturedAt = Date.now();
  try {
    // The reads run side by side, and if either fails there is no snapshot at all.
    const [{ activeVillageId }, stockBar] = await Promise.all([readDocumentIdentity(page), readStockBar(page)]);
    // Only wood gets another name here; the other amounts keep the names the stock bar gives them.
    const { wood: lumber, ...others } = stockBar.amounts;
    const capacities = { warehouseCapacity: stockBar.warehouse, granaryCapacity: stockBar.granary };
    const resources = { lumber, ...others, ...capacities };
    // The snapshot is credited to the village that the page shows as active; the requested id is
    // used only when the page names none.
    return { success: true, snapshot: { villageId: activeVillageId ?? village.villageId, resources, capturedAt } };
  } catch (error) {
    return { success: false, reason: `Unable to read village snapshot: ${safeErrorMessage(error)}` };
  }
}

/** Null when the page can't be read now. */
export async function readPageIdentity(page: GamePage): Promise<DocumentIdentity | null> {
  const identity = await readDocumentIdentity(page).catch(() => null);
  // Covers a failed read and an unusable timeOrigin alike, since Number.isFinite(undefined) is
  // false. Callers can therefore compare timeOrigin without checking it again.
  return Number.isFinite(identity?.timeOrigin) ? identity : null;
}

/** A page without any village, such as a login form, shows no other one. */
export async function isOtherVillageOpen(page: GamePage, villageId: string): Promise<boolean> {
  const activeVillageId = (await readPageIdentity(page))?.activeVillageId ?? null;
  return activeVillageId !== null && activeVillageId !== villageId;
}

/**
 * Not the negation of isOtherVillageOpen: when the active village can't be told, both answer
 * false. Use this one where the right village must be certain, and the other where only a definite
 * mismatch matters.
 */
export async function verifyActiveVillageIsExpected(page: GamePage, expectedVillageId: string): Promise<boolean> {
  const readMarked = async () => (await readPageIdentity(page))?.activeVillageId ?? null;
  return (await awaitActiveVillageId(page, readMarked)) === expectedVillageId;
}
