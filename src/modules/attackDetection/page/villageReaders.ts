import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { awaitActiveVillageId } from '../../navigation/activeVillage.ts';
import { waitForElement } from '../../navigation/waitForElement.ts';
import { parseTravianCoordinate } from '../../villageStatistics/coordinateText.ts';
import type { PageCoords } from '../attacks/attackRecord.ts';
import { sanitizeText } from '../attacks/attackText.ts';
import { readAttackRowTexts, readDocumentIdentity, readSidebarRows, readStockTexts } from './village.page.ts';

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

/** Every newly loaded document has a later time origin; nothing else proves that one was replaced. */
export type DocumentIdentity = { timeOrigin: number; activeVillageId: string | null; hasSidebarRows: boolean };

export const SIDEBAR_VILLAGE_ROW_SELECTOR = '#sidebarBoxVillageList .listEntry.village[data-did]';
export const MOVEMENT_BOX_SELECTOR = '.villageInfobox.movements';

const MOVEMENT_BOX_TIMEOUT_MS = 3_000;
const ATTACK_COUNT_TEXT = /^(\d+)\s+Attacks?$/i;

export async function scrapeSidebarVillageCandidates(page: GamePage): Promise<SidebarRead> {
  const fail = (reason: string): SidebarRead => ({ success: false, villages: [], reason });
  try {
    const rows = await page.evaluate(readSidebarRows, SIDEBAR_VILLAGE_ROW_SELECTOR);
    if (rows.length === 0) return fail(`sidebar village list not found or empty (${SIDEBAR_VILLAGE_ROW_SELECTOR})`);
    const villages = rows.map(({ id, name, x, y, isAttacked }) => ({
      villageId: id.trim(),
      villageName: name.trim() || null,
      villageCoords: { x: parseTravianCoordinate(x), y: parseTravianCoordinate(y) },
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
    await waitForElement(page, MOVEMENT_BOX_SELECTOR, MOVEMENT_BOX_TIMEOUT_MS);
    const texts = await page.evaluate(readAttackRowTexts, MOVEMENT_BOX_SELECTOR);
    if (!texts) return { success: false, reason: 'movements-box-missing' };
    let count = 0;
    for (const text of texts.map(sanitizeText)) {
      const [, stated] = ATTACK_COUNT_TEXT.exec(text) ?? [];
      if (!stated) return { success: false, reason: `unparseable-attack-count-text:${text || 'empty'}` };
      count += Number(stated);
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
  const capturedAt = Date.now();
  try {
    const texts = await page.evaluate(readStockTexts, SIDEBAR_VILLAGE_ROW_SELECTOR);
    const [lumber = null, clay = null, iron = null, crop = null] = texts.amounts.map(parseAmount);
    const capacities = { warehouseCapacity: parseAmount(texts.warehouse), granaryCapacity: parseAmount(texts.granary) };
    const resources = { lumber, clay, iron, crop, ...capacities };
    return {
      success: true,
      snapshot: { villageId: texts.activeVillageId ?? village.villageId, resources, capturedAt },
    };
  } catch (error) {
    return { success: false, reason: `Unable to read village snapshot: ${safeErrorMessage(error)}` };
  }
}

/** Null when the page can't be read now. */
export async function readPageIdentity(page: GamePage): Promise<DocumentIdentity | null> {
  const identity = await page.evaluate(readDocumentIdentity, SIDEBAR_VILLAGE_ROW_SELECTOR).catch(() => null);
  return Number.isFinite(identity?.timeOrigin) ? identity : null;
}

export async function verifyActiveVillageIsExpected(page: GamePage, expectedVillageId: string): Promise<boolean> {
  const readMarked = async () => (await readPageIdentity(page))?.activeVillageId ?? null;
  return (await awaitActiveVillageId(page, readMarked)) === expectedVillageId;
}

function parseAmount(text: string | null): number | null {
  const [digits] =
    /-?\d+/.exec(
      sanitizeText(text)
        .replace(/\u2212/g, '-')
        .replace(/[\s,.']/g, ''),
    ) ?? [];
  return digits ? Number(digits) : null;
}
