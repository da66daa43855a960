/*
 * Turns the raw texts of the rally point's tables into attack records, and separately judges
 * whether the page on show lists attacks only. The two halves are independent: scraping checks for
 * the container but not for the filter, so records count as incoming attacks only on a page that
 * proveIncomingAttacksContext accepts. Both halves answer with a result object whose reason says
 * what was missing.
 */
import type { AttackedVillage, IncomingAttack } from '../../../game/attackRecord.ts';
import { isOnPage, waitForElement } from '../../../game/elements.ts';
import { COORDINATES } from '../../../game/frame.ts';
import { parseAmount, parseTimeOfDay, parseTravianCoordinate, shownText } from '../../../game/texts.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { RALLY_POINT_CONTENT, TROOP_TABLE } from '../../rallyPoint/selectors.ts';
import { resolveSecondsUntilArrival } from '../attacks/attackText.ts';
import { type AttackTableTexts, readAttackTables, readSectionHeadings } from './incomingList.page.ts';

/** One page of the rally point's incoming list; `summaryCount` is how many movements all its pages hold. */
export type RallyPointPageRead =
  | { success: true; attacks: IncomingAttack[]; summaryCount: number | null }
  | { success: false; attacks: []; summaryCount: null; reason: string };

export type IncomingContextProof = { proven: true } | { proven: false; reason: string };

export const RALLY_POINT_CONTAINER_SELECTOR = `div.data${RALLY_POINT_CONTENT.overview}`;
export const INCOMING_FILTER_SELECTOR = 'button.iconFilter:has(img.filterCategory1)';

/**
 * This selector and OTHER_TABLES split the troop tables between them: one marked as attack or raid
 * falls here, one with neither mark falls there. A change to one needs the matching change to the
 * other.
 */
const ATTACK_TABLES = `${TROOP_TABLE.table}.inAttack, ${TROOP_TABLE.table}.inRaid`;
const OTHER_TABLES = `${TROOP_TABLE.table}:not(.inAttack):not(.inRaid)`;
const CONTAINER_TIMEOUT_MS = 8_000;

/** Takes every attack and raid on the page for an incoming one; whether it is the right page is the caller's affair. */
export async function scrapeRallyPointIncomingAttacks(
  page: GamePage,
  village: AttackedVillage,
): Promise<RallyPointPageRead> {
  // Taken once before the read, so that all attacks from this page carry the same detection time.
  const detectedAt = Date.now();
  const fail = (reason: string): RallyPointPageRead => ({ success: false, attacks: [], summaryCount: null, reason });
  if (!(await isOnPage(page, RALLY_POINT_CONTAINER_SELECTOR))) {
    return fail(`Rally Point incoming-attacks container not found (${RALLY_POINT_CONTAINER_SELECTOR})`);
  }
  try {
    // table has to come last: it overrides the general table selector of TROOP_TABLE, and without
    // it the read would take in other movements too.
    const tables = await page.evaluate(readAttackTables, { ...TROOP_TABLE, ...COORDINATES, table: ATTACK_TABLES });
    const attacks = tables.map((table) => attackOf(table, village, detectedAt));
    // A heading that can't be read only makes summaryCount null; the attacks already read are
    // kept.
    return { success: true, attacks, summaryCount: await readSummaryCount(page) };
  } catch (error) {
    return fail(`Unable to read Rally Point incoming attack tables: ${safeErrorMessage(error)}`);
  }
}

/** Whether the page is the incoming list with nothing but attacks on it. */
export async function proveIncomingAttacksContext(page: GamePage): Promise<IncomingContextProof> {
  const unproven = (reason: string): IncomingContextProof => ({ proven: false, reason });
  // The reason names the first condition that fails. Other movements are looked for before
  // attacks, so a mixed page is reported as mixed, and a filtered list without any attack table
  // stays unproven as well.
  if (!(await isOnPage(page, RALLY_POINT_CONTAINER_SELECTOR))) return unproven('overview-container-missing');
  if (!(await isOnPage(page, INCOMING_FILTER_SELECTOR))) return unproven('incoming-filter-control-missing');
  if (!isAttackFilterActive(page.url())) return unproven('incoming-filter-not-active');
  if (await isOnPage(page, OTHER_TABLES)) return unproven('non-attack-movements-present');
  return (await isOnPage(page, ATTACK_TABLES)) ? { proven: true } : unproven('incoming-attack-tables-missing');
}

export async function hasRallyPointIncomingTables(page: GamePage): Promise<boolean> {
  return (await proveIncomingAttacksContext(page)).proven;
}

export function waitForRallyPointContainer(page: GamePage): Promise<boolean> {
  return waitForElement(page, RALLY_POINT_CONTAINER_SELECTOR, CONTAINER_TIMEOUT_MS);
}

function isAttackFilterActive(url: string): boolean {
  // new URL throws on an address it can't parse; such a page simply counts as unfiltered.
  if (!URL.canParse(url)) return false;
  const query = new URL(url).searchParams;
  // Both parameters must be exactly 1: an address with filter=1 alone, or with subfilters=1,2, is
  // refused.
  return query.get('filter') === '1' && query.get('subfilters') === '1';
}

async function readSummaryCount(page: GamePage): Promise<number | null> {
  const headings = await page.evaluate(readSectionHeadings).catch(() => []);
  // The first matching heading wins: "Incoming troops (12)" gives "12". Headings that don't match
  // become empty arrays, which flatMap drops, so count is undefined when none matches.
  const [count] = headings.flatMap((text) => find(/Incoming troops\s*\(([^()]+)\)/i, shownText(text)) ?? []);
  return parseAmount(count);
}

/**
 * The target id comes from the headline's map link and falls back to the scanned village when
 * there is none, while targetVillageDid is the scanned village's id in either case. The link
 * patterns want ? or & right before d=, so "/karte.php?d=123" gives "123" but "?id=123" gives
 * null.
 */
function attackOf(table: AttackTableTexts, village: AttackedVillage, detectedAt: number): IncomingAttack {
  return {
    movementId: find(/markAttackSymbol\s*\(\s*(\d+)/, table.markHandler),
    sourceVillageId: find(/[?&]d=(\d+)/, table.sourceLink),
    sourceVillageName: shownText(table.sourceName) || null,
    sourceVillageCoords: { x: parseTravianCoordinate(table.sourceX), y: parseTravianCoordinate(table.sourceY) },
    targetVillageId: find(/[?&]d=(\d+)/, table.targetLink) ?? village.villageId,
    targetVillageDid: village.villageId,
    targetVillageName: village.villageName,
    ...(village.villageCoords && { targetVillageCoords: village.villageCoords }),
    movementTitle: shownText(table.title) || null,
    secondsUntilArrival: resolveSecondsUntilArrival(table.timer),
    timerText: shownText(table.timer.text),
    exactArrivalTime: find(/(.+:.+:.+)/, parseTimeOfDay(table.arrival)),
    detectedAt,
  };
}

/**
 * Returns the first capture group, so a pattern passed here needs one; null text is searched as if
 * it were empty and gives null.
 */
function find(pattern: RegExp, text: string | null): string | null {
  return pattern.exec(text ?? '')?.[1] ?? null;
}
