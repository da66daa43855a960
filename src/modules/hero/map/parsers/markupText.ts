/*
 * Makes readable text of tile markup: splitAtBreaks cuts it into lines, and plainText cleans one
 * piece.
 */
import { shownText } from '../../../../game/texts.ts';

const NAMED_ENTITIES = new Map(
  Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ', minus: '\u2212' }),
);
const LAST_CODE_POINT = 0x10ffff;

export function splitAtBreaks(markup: string): string[] {
  return markup.split(/<br\s*\/?>/i);
}

/** What a piece of the markup in the map's data says. */
export function plainText(markup: string): string {
  // Tags go first: an escaped angle bracket decoded earlier would be taken for the start of a tag.
  const text = markup.replace(/<[^>]*>/g, '').replace(/&(#\d+|#x[\da-f]+|[a-z]+);/gi, decodeEntity);
  return shownText(text);
}

function decodeEntity(written: string, name: string): string {
  // The lookup minds case, so an unlisted or upper-case name stays as written.
  if (!name.startsWith('#')) return NAMED_ENTITIES.get(name) ?? written;
  // The leading 0 serves both notations: x2212 becomes 0x2212, and 65 becomes 065, which Number
  // reads as 65.
  const codePoint = Number(`0${name.slice(1)}`);
  return codePoint > 0 && codePoint <= LAST_CODE_POINT ? String.fromCodePoint(codePoint) : written;
}
