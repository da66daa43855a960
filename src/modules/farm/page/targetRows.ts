/*
 * Turns the rows of a farm list on the page into typed records. One call into the page brings back
 * plain views, and the rest works on those views without touching the page again. Each view yields
 * parsed amounts, a status flag from its signs, and a check of the last loot against what the
 * row's troops could carry. Amounts that cannot be read stay null instead of becoming zero, so
 * later steps can tell "unknown" from "nothing".
 */
import { CARRY_CAPACITY_BY_TRIBE_AND_UNIT } from '../../../config/units.ts';
import { distanceIn, parseAmount } from '../../../game/texts.ts';
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle } from '../../../utils/gamePage.ts';
import { ROW_ID_PLACES } from '../farmListIdentity.ts';
import type { FarmTargetRowRecord, RaidStatusFlag } from '../farmListRow.ts';
import {
  FARM_TARGET_ROW_SELECTOR,
  LAST_RAID_LOST_SELECTOR,
  LAST_RAID_WON_WITH_LOSSES_SELECTOR,
  UNIT_ICON_SELECTOR,
} from './selectors.ts';
import { readTargetRowsInPage, type TargetRowView } from './targetRows.page.ts';

/**
 * Limits the loot parse log to the first rows of a list; capacity warnings are not limited by it.
 */
const ROWS_LOGGED = 3;

const log = createLogger('FARM', '🌾');

/** Reads every target of a list in one look at the page; empty when the list cannot be read. */
export async function scrapeFarmListTargets(container: ElementHandle): Promise<FarmTargetRowRecord[]> {
  try {
    // The function runs inside the page, so the selectors are handed over as an argument: it
    // cannot see this module's imports there.
    const views = await container.evaluate(readTargetRowsInPage, {
      row: FARM_TARGET_ROW_SELECTOR,
      idPlaces: ROW_ID_PLACES,
      unitIcon: UNIT_ICON_SELECTOR,
      lost: LAST_RAID_LOST_SELECTOR,
      wonWithLosses: LAST_RAID_WON_WITH_LOSSES_SELECTOR,
    });
    // Thrown to reach the catch below, which gives the same empty result as a failed read.
    if (!views) throw new Error('the list is gone from the page');
    // A null view is dropped, but the index is the one from before dropping. With views [A, null,
    // B] the records carry rowIndex 0 and 2, so the index still points at the row's place in what
    // the page returned.
    const rows = views.flatMap((view, rowIndex) => (view ? [{ view, record: farmTargetRow(view, rowIndex) }] : []));
    for (const { view, record } of rows.slice(0, ROWS_LOGGED)) logLoot(view, record);
    for (const { record } of rows) if (record.lootExceedsCapacity) warnOfCapacity(record);
    return rows.map(({ record }) => record);
  } catch (error) {
    console.warn(`⚠️ Unable to scrape Farm List targets: ${safeErrorMessage(error)}`);
    return [];
  }
}

/**
 * Needs no page and has no side effects. The raid marks come from the view as booleans, while the
 * status flag is worked out from text; the two are kept side by side and neither corrects the
 * other.
 */
export function farmTargetRow(view: TargetRowView, rowIndex: number): FarmTargetRowRecord {
  const { unitClasses, hasLostAttack, hasWonWithLosses } = view;
  const lastLoot = parseAmount(view.lastLoot);
  const statusFlag = raidStatusFlag(view.signs);
  // The unit and the tribe are both found among the icon's classes: ['unit_small', 'tribe2', 't1']
  // gives 't1' and 'tribe2'. The anchors keep 'tribe2' from passing as a unit.
  const troops = {
    requiredUnitClass: unitClasses?.find((name) => /^t\d+$/.test(name)) ?? null,
    requiredTribeClass: unitClasses?.find((name) => /^tribe\d+$/.test(name)) ?? null,
    requiredTroops: parseAmount(view.troopCount),
  };
  // Null here means the limit is unknown, and then the loot is never reported as exceeding it.
  const mostLoot = maximumLoot(troops);
  // An id that is missing or only whitespace falls back to the row index. A loot of 0 still counts
  // as parsed, because validity is tested against null. When both raid marks are set, the lost
  // attack gives the reason.
  return {
    targetId: view.id?.trim() || String(rowIndex),
    rowIndex,
    ...troops,
    requiredUnitType: unitClasses?.join(' ') ?? null,
    isActive: view.isActive,
    distance: distanceIn(view.texts.distance),
    lastLoot,
    averageRaidLoot: parseAmount(view.averageLoot),
    lootParseValid: lastLoot !== null,
    lootExceedsCapacity: lastLoot !== null && mostLoot !== null && lastLoot > mostLoot,
    lootParseSource: 'lastRaidBounty',
    loot: lastLoot,
    rawFields: view.texts,
    statusFlag,
    icons: statusFlag === 'safe' ? [] : [statusFlag],
    hasLostAttack,
    hasWonWithLosses,
    isUnsafeLastRaid: hasLostAttack || hasWonWithLosses,
    unsafeLastRaidReason: hasLostAttack ? 'lost_last_attack' : hasWonWithLosses ? 'won_with_losses' : null,
  };
}

/** What a row's icons and titles say about its last raid, in the words of older pages. */
export function raidStatusFlag(signs: string): RaidStatusFlag {
  // Spaces, underscores, hyphens or nothing may stand between the two words, so 'full_loss', 'Full
  // loss' and 'fullLoss' all match. The words are used as pattern source, which is why 'swords?'
  // can make its last letter optional.
  const says = (first: string, second: string) => new RegExp(`${first}[\\s_-]*${second}`, 'i').test(signs);
  // The order of these tests ranks the signs: 'full_loss orange swords' ends here, and 'Red
  // swords, partial loss' ends at the red test before the partial one is tried.
  if (says('full', 'loss')) return 'full_loss';
  if (says('red', 'sword') || says('swords?', 'red')) return 'red_swords';
  if (says('partial', 'loss')) return 'partial_loss';
  if (says('orange', 'sword') || says('swords?', 'orange')) return 'orange_swords';
  return 'safe';
}

type Troops = Pick<FarmTargetRowRecord, 'requiredUnitClass' | 'requiredTribeClass' | 'requiredTroops'>;

/** Null when the unit's capacity or the number of troops is not known. */
function maximumLoot({ requiredTribeClass, requiredUnitClass, requiredTroops }: Troops): number | null {
  const each = CARRY_CAPACITY_BY_TRIBE_AND_UNIT[requiredTribeClass ?? '']?.[requiredUnitClass ?? ''];
  // A troop count of 0 gives null as well, not a limit of 0, so a row without troops raises no
  // capacity warning.
  return each !== undefined && requiredTroops ? each * requiredTroops : null;
}

function logLoot(view: TargetRowView, { targetId, lastLoot, averageRaidLoot, lootParseValid }: FarmTargetRowRecord) {
  console.log(
    `📦 LOOT PARSE | Target ${targetId} | Last bounty raw: ${JSON.stringify(view.lastLoot)} | Last loot: ${lastLoot} | ` +
      `Average raw: ${JSON.stringify(view.averageLoot)} | Average: ${averageRaidLoot} | Valid: ${lootParseValid}`,
  );
}

/**
 * Works the maximum out again from the record, which holds the same three troop fields it was
 * first computed from. It just logs; the record stays in the list.
 */
function warnOfCapacity(record: FarmTargetRowRecord): void {
  const { targetId, lastLoot, requiredUnitClass, requiredTroops } = record;
  log.warn(
    'Loot exceeds current troop capacity (target still eligible) | ' +
      `Target ${targetId} | Parsed: ${lastLoot} | Maximum possible: ${maximumLoot(record)} | ` +
      `Unit: ${requiredUnitClass} x${requiredTroops} | ` +
      'Check manually: troop count for this row may have been reduced since the last raid.',
  );
}
