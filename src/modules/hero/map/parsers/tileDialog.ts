/*
 * Turns the raw reading of a tile dialog into an observation and answers unknown or null where the
 * signs disagree. parseTileDetails needs both coordinates, then looks for a raid target among the
 * links; that must come before kindOf, which tells a free oasis from an occupied one by that link.
 * The kind in turn decides whether animals and bonus are read at all. isTileObservation narrows
 * the result for callers that need a map id.
 */
import { parseDecimal, parseTravianCoordinate, shownText } from '../../../../game/texts.ts';
import { mapIdOf } from '../../../../utils/worldMap.ts';
import type { AnimalCounts } from '../../state/oasesState.ts';
import {
  isOasisKind,
  type OasisBonus,
  TILE_DIALOG_SOURCE_CODE,
  TILE_KIND,
  type TileKind,
  type TileObservation,
} from '../tileObservation.ts';
import type { DistributionRow, TileDialogRead, TroopRow } from './tileDialog.page.ts';
import { bonusOf, herdOf } from './tileFacts.ts';

/** A tile outside the world has no map id. */
export type DialogObservation = Omit<TileObservation, 'mapId'> & { mapId: number | null };

/**
 * Matches u31 to u40 as a class of its own: unit u31 gives u31, but unit u310 gives nothing.
 */
const ANIMAL_UNIT_PATTERN = /(?:^|\s)(u3[1-9]|u40)(?=\s|$)/;

/**
 * Strings, because they are compared with the raw text of the query; a link must carry all three
 * to count as a raid.
 */
const RAID_QUERY = { gid: '16', tt: '2', eventType: '4' };

/** Judged by markup alone, never by words of the account's language; null without coordinates. */
export function parseTileDetails(
  read: TileDialogRead,
  { observedAt }: { observedAt: string },
): DialogObservation | null {
  const x = parseTravianCoordinate(read.coordinateXText);
  const y = parseTravianCoordinate(read.coordinateYText);
  if (x === null || y === null) return null;
  // The first link with a raid target decides; later ones are not compared with it.
  const linkMapId = read.optionHrefs.map(raidTargetOf).find((mapId) => mapId !== null) ?? null;
  const kind = kindOf(read, linkMapId !== null);
  return {
    x,
    y,
    mapId: mapIdOf(x, y),
    kind,
    typeClass: read.classes.find((name) => /^(oasis|village)-\d+$/.test(name)) ?? null,
    animals: kind === TILE_KIND.UNOCCUPIED_OASIS ? animalsIn(read.troopRows ?? []) : null,
    bonus: isOasisKind(kind) ? bonusIn(read.distributionRows ?? []) : null,
    distanceFields: distanceIn([...read.distanceTexts, ...read.villageInfoRows]),
    farmListed: isFarmListed(read.farmList),
    linkMapId,
    lastRaid: null,
    lastBounty: null,
    observedAt,
    sourceCode: TILE_DIALOG_SOURCE_CODE,
  };
}

export function isTileObservation(seen: DialogObservation | null): seen is TileObservation {
  return seen !== null && seen.mapId !== null;
}

/**
 * The order of the parameters does not matter: build.php?tt=2&gid=16&eventType=4&targetMapId=123
 * answers 123. A target that is not all digits answers null.
 */
function raidTargetOf(href: string): number | null {
  const query = (name: string) => new RegExp(`[?&]${name}=([^&#]*)`).exec(href)?.[1] ?? '';
  const isRaid =
    /(^|\/)build\.php\?/.test(href) && Object.entries(RAID_QUERY).every(([name, value]) => query(name) === value);
  return isRaid && /^\d+$/.test(query('targetMapId')) ? Number(query('targetMapId')) : null;
}

function kindOf(
  { classes, hasVillageInfo, distributionRows, troopRows }: TileDialogRead,
  hasRaidLink: boolean,
): TileKind {
  const isOasis = classes.includes('oasis');
  // Equal means both classes or neither, and either way the kind is unproven.
  if (isOasis === classes.includes('village')) return TILE_KIND.UNKNOWN;
  if (isOasis) {
    // An oasis must show exactly one of the two signs: the raid link for a free one, village info
    // for an occupied one.
    if (hasVillageInfo === hasRaidLink) return TILE_KIND.UNKNOWN;
    return hasRaidLink ? TILE_KIND.UNOCCUPIED_OASIS : TILE_KIND.OCCUPIED_OASIS;
  }
  if (hasVillageInfo) return TILE_KIND.VILLAGE;
  return distributionRows?.length && !troopRows ? TILE_KIND.ABANDONED_VALLEY : TILE_KIND.UNKNOWN;
}

function animalsIn(troopRows: readonly TroopRow[]): AnimalCounts | null {
  // The row with the simulator link goes first, so that it neither hides an empty oasis from the
  // check below nor reaches herdOf as an animal.
  const rows = troopRows.filter(({ simulatorLink }) => !simulatorLink);
  // The word in that row is translated; its shape is the sign.
  const saysNone = ({ cellCount, hasElements, unitClass }: TroopRow) => cellCount === 1 && !hasElements && !unitClass;
  // An empty object says that there are no animals, null that it is not known. The length is
  // tested because every is true for an empty list, which would turn missing rows into a proven
  // absence.
  if (rows.length > 0 && rows.every(saysNone)) return {};
  return herdOf(
    rows.map(({ unitClass, valText }) => ({
      unit: ANIMAL_UNIT_PATTERN.exec(unitClass ?? '')?.[1],
      count: shownText(valText),
    })),
  );
}

function bonusIn(rows: readonly DistributionRow[]): OasisBonus[] | null {
  // Each row gives one entry even when its icon or percent is not found, since bonusOf refuses the
  // whole bonus by that gap.
  return bonusOf(
    rows.map(({ icons, valText }) => ({
      icon: icons.map(shownText).find((icon) => /^r[1-4]$/.test(icon)),
      percent: /^(\d+)\s*%$/.exec(shownText(valText))?.[1],
    })),
  );
}

function distanceIn(texts: readonly (string | null)[]): number | null {
  // Takes texts of exactly two words and reads the first as the number, whatever the second says.
  const numbers = texts.flatMap((text) => parseDecimal(/^(\S+) \S+$/.exec(shownText(text))?.[1]) ?? []);
  // The set folds repeats: 7 and 7 give 7, while 7 and 8 contradict each other and give null, as
  // does no number at all.
  const [distance = null, ...others] = new Set(numbers);
  return others.length === 0 ? distance : null;
}

function isFarmListed({ create, edit, remove, details }: TileDialogRead['farmList']): boolean | null {
  if (edit || remove || details) return true;
  // An offer to create without a sign of an entry means not listed; no control at all proves
  // nothing.
  return create ? false : null;
}
