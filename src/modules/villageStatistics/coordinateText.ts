/** Character classes as texts, which a reader inside the game page could be handed; none is yet. */
const COORDINATE_PATTERN_SOURCES = {
  bidi: '[\\u200E\\u200F\\u202A-\\u202E\\u2066-\\u2069]',
  minus: '[\\u2212\\u2012-\\u2015]',
} as const;

const DIRECTION_MARKS = new RegExp(COORDINATE_PATTERN_SOURCES.bidi, 'g');
const MINUS_SIGNS = new RegExp(COORDINATE_PATTERN_SOURCES.minus, 'g');

/** One map coordinate as the game writes it; an attribute that holds a plain number is surer than the text. */
export function parseTravianCoordinate(text: string | null | undefined, attributeValue?: string | null): number | null {
  const attribute = attributeValue?.trim();
  if (attribute && /^-?\d+$/.test(attribute)) return Number(attribute);
  const [found] = /-?\d+/.exec(withoutDirectionMarks(text ?? '').replace(MINUS_SIGNS, '-')) ?? [];
  return found ? Number(found) : null;
}

/** The game wraps its numbers in invisible marks that fix their reading direction. */
export function withoutDirectionMarks(text: string): string {
  return text.replace(DIRECTION_MARKS, '');
}

/** The first two whole numbers with a slash between them, as in "3/5". */
export function parseNumberPair(text: string): [number, number] | null {
  const [, first, second] = /(\d+)\s*\/\s*(\d+)/.exec(withoutDirectionMarks(text)) ?? [];
  return first && second ? [Number(first), Number(second)] : null;
}
