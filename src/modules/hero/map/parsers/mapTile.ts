/*
 * Reads one raw tile record of the map's data into an observation. parseMapTile places the tile by
 * its position, cuts its text into lines and lets kindOf choose a kind from the title and the ids.
 * The kind then decides what is read further: animals for an unoccupied oasis alone, bonus, last
 * raid and last bounty for either oasis kind. A reader that does not understand its lines answers
 * null for its own field and leaves the rest of the observation standing.
 */
import { parseRatio, parseTravianCoordinate } from '../../../../game/texts.ts';
import { asInteger, asText, isRecord, type JsonRecord, recordOf } from '../../../../utils/readers.ts';
import { type Coordinates, mapIdOf } from '../../../../utils/worldMap.ts';
import type { AnimalCounts } from '../../state/oasesState.ts';
import {
  isOasisKind,
  MAP_POSITION_SOURCE_CODE,
  type OasisBonus,
  TILE_KIND,
  type TileKind,
  type TileObservation,
} from '../tileObservation.ts';
import { plainText, splitAtBreaks } from './markupText.ts';
import { bonusOf, herdOf } from './tileFacts.ts';

/** With the coordinates that the tile's own text shows. */
export type ParsedMapTile = TileObservation & { textCoordinates: Coordinates | null };

const OASIS_DID = -1;
/**
 * The s flag lets the count run over line ends. The captured count may still hold inner markup, so
 * it has to go through plainText before it is used.
 */
const ANIMAL = /<i\b[^>]*\bclass="unit (u\d+)"[^>]*><\/i>\s*<span\b[^>]*\bclass="value\s*"[^>]*>(.*?)<\/span>/s;
const RAID_LINE = /^\{b:ri\d+\}/;
const BOUNTY_LINE = /^\{b:bi\d+\}/;

const asPosition = recordOf<Coordinates>({ x: asInteger, y: asInteger });

/** One tile of the map's data, told by the game's untranslated keys; null when it has no place in the world. */
export function parseMapTile(tile: unknown, { observedAt }: { observedAt: string }): ParsedMapTile | null {
  if (!isRecord(tile)) return null;
  const position = asPosition(tile.position);
  const mapId = position && mapIdOf(position.x, position.y);
  if (!position || mapId === null) return null;
  const markup = asText(tile.text) ?? '';
  // Blank lines go before the slice, so what it drops is the first line with words, even when the
  // markup starts with a break.
  const lines = splitAtBreaks(markup).map(plainText).filter(Boolean).slice(1);
  const kind = kindOf(tile, lines);
  const oasisLines = isOasisKind(kind) ? lines : [];
  return {
    ...position,
    mapId,
    kind,
    typeClass: null,
    animals: kind === TILE_KIND.UNOCCUPIED_OASIS ? animalsIn(markup) : null,
    bonus: bonusIn(oasisLines),
    distanceFields: null,
    farmListed: null,
    linkMapId: null,
    lastRaid: lastRaidIn(oasisLines, observedAt),
    lastBounty: lastBountyIn(oasisLines, observedAt),
    observedAt,
    sourceCode: MAP_POSITION_SOURCE_CODE,
    textCoordinates: coordinatesIn(markup),
  };
}

/**
 * The tests run from the narrowest evidence to the weakest, and their order matters: a kind is
 * given only when title and ids agree.
 */
function kindOf(tile: JsonRecord, lines: readonly string[]): TileKind {
  const title = asText(tile.title)?.trim() ?? '';
  const hasPlayer = asInteger(tile.uid) !== null;
  const hasOwner = hasPlayer || asInteger(tile.aid) !== null;
  if (title === '{k.fo}' && tile.did === OASIS_DID && !hasOwner) return TILE_KIND.UNOCCUPIED_OASIS;
  if (title === '{k.bt}' && tile.did === OASIS_DID && hasPlayer) return TILE_KIND.OCCUPIED_OASIS;
  if (title.startsWith('{k.dt} ') && (asInteger(tile.did) ?? 0) > 0) return TILE_KIND.VILLAGE;
  // A tile with a did or an owner that matched none of the kinds above stays unknown. The test is
  // against undefined, so a did of null counts as present too. The two kinds below are therefore
  // left to tiles with neither.
  if (tile.did !== undefined || hasOwner) return TILE_KIND.UNKNOWN;
  if (/^\{k\.vt\} \{k\.f\d+\}$/.test(title)) return TILE_KIND.ABANDONED_VALLEY;
  // Landscape needs a title in plain words, without a key in braces, and no further line below it.
  return title && !title.includes('{') && lines.length === 0 ? TILE_KIND.LANDSCAPE : TILE_KIND.UNKNOWN;
}

/**
 * Null leaves parseMapPositionResponse with nothing to compare; it does not make the tile
 * unusable.
 */
function coordinatesIn(markup: string): Coordinates | null {
  const read = (name: string) =>
    parseTravianCoordinate(plainText(new RegExp(`class="${name}">(.*?)</span>`, 's').exec(markup)?.[1] ?? ''));
  return asPosition({ x: read('coordinateX'), y: read('coordinateY') });
}

/** A missing list proves nothing: only a dialog can say that there are none. */
function animalsIn(markup: string): AnimalCounts | null {
  // Works on the raw pieces and not on the plain lines, because the unit stands in a class
  // attribute that plainText strips. A piece with an icon but no words is kept for the same
  // reason.
  const pieces = splitAtBreaks(markup).filter((piece) => plainText(piece) || /<i\b/.test(piece));
  const marker = pieces.findIndex((piece) => plainText(piece) === '{k.animals}');
  if (marker < 0) return null;
  const following = pieces.slice(marker + 1);
  // The list ends at the raid or bounty line, or with the markup. An end of -1 must become
  // undefined below, since slice(0, -1) would lose the last animal.
  const end = following.map(plainText).findIndex((line) => RAID_LINE.test(line) || BOUNTY_LINE.test(line));
  return herdOf(
    following.slice(0, end < 0 ? undefined : end).map((piece) => {
      // A piece that does not match stays in the list with an undefined unit, so that herdOf sees
      // the gap instead of a herd that is silently too small.
      const [, unit, count = ''] = ANIMAL.exec(piece) ?? [];
      return { unit, count: plainText(count) };
    }),
  );
}

function bonusIn(lines: readonly string[]): OasisBonus[] | null {
  return bonusOf(
    lines
      .filter((line) => line.startsWith('{a:r'))
      .map((line) => {
        // The back reference makes both keys name the same icon: {a:r4} {a.r4} 25% gives r4 and
        // 25, while {a:r4} {a.r1} 25% gives neither, and bonusOf then answers null for the whole
        // bonus.
        const [, icon, percent] = /^\{a:(r[1-4])\} \{a\.\1\} (\d+)%$/.exec(line) ?? [];
        return { icon, percent };
      }),
  );
}

function lastRaidIn(lines: readonly string[], observedAt: string): TileObservation['lastRaid'] {
  const line = lines.find((each) => RAID_LINE.test(each)) ?? '';
  // The closing key must repeat the opening one: {b:ri1} today {b.ri1} gives the icon ri1 and the
  // text today.
  const [, reportIcon, text] = /^\{b:(ri\d+)\} (.+) \{b\.\1\}$/.exec(line) ?? [];
  return reportIcon && text ? { reportIcon, text, observedAt } : null;
}

function lastBountyIn(lines: readonly string[], observedAt: string): TileObservation['lastBounty'] {
  const line = lines.find((each) => BOUNTY_LINE.test(each)) ?? '';
  const [, bountyIcon, carried] = /^\{b:(bi\d+)\} (.+)$/.exec(line) ?? [];
  const { nominator: bounty, denominator: capacity } = parseRatio(carried) ?? {};
  // Compared with undefined and not by truthiness, so a raid that carried 0 still counts as a
  // bounty.
  return bountyIcon && bounty !== undefined && capacity !== undefined
    ? { bountyIcon, bounty, capacity, observedAt }
    : null;
}
