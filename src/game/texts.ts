import type { Coordinates } from '../utils/worldMap.ts';

/** What a page says at one place; null where it has none. */
export type PageText = string | null | undefined;

export type Ratio = { nominator: number; denominator: number };

/** Character classes as texts, which a reader inside the game page can be handed. */
export const COORDINATE_PATTERN_SOURCES = {
  bidi: '[\\u061C\\u200B\\u200E\\u200F\\u202A-\\u202E\\u2066-\\u2069]',
  minus: '[\\u2212\\u2012-\\u2015\\uFE63\\uFF0D]',
} as const;

const UNSEEN_MARKS = new RegExp(COORDINATE_PATTERN_SOURCES.bidi, 'g');
const MINUS_SIGNS = new RegExp(COORDINATE_PATTERN_SOURCES.minus, 'g');
const TIGHT_BLANKS = /[\u2007\u2009\u202F]/g;

/** Digits alone, or groups of three with one separator throughout. Within a sentence a plain blank parts two numbers. */
const SEPARATORS = [',', '\\.', "['\u2019]", '\u00A0'];
const GROUPED = SEPARATORS.map((separator) => `\\d{1,3}(?:${separator}\\d{3})+`).join('|');
const AMOUNT = `(?:${GROUPED}|\\d+)`;
const WHOLE_AMOUNT = new RegExp(`^(-?)\u00A0?(${AMOUNT})$`);
const AMOUNTS = new RegExp(AMOUNT, 'g');
const RATIO = `(${AMOUNT})\\s*/\\s*(${AMOUNT})`;
const WHOLE_RATIO = new RegExp(`^${RATIO}$`);
const RATIO_WITHIN = new RegExp(`(?<![\\d.,'\u2019])${RATIO}(?![.,'\u2019]?\\d)`);

/** A colon before or behind may be the sentence's own. */
const DURATION = /(?<!\d:?)(\d+):([0-5]?\d):([0-5]?\d)(?!:?\d)/;
const TIME_OF_DAY = /(?<!\d:?)(?:[01]?\d|2[0-3]):[0-5]\d(?::[0-5]\d)?(?!:?\d)/g;

/** Without the marks that the game wraps around its numbers and that show nothing. */
export function withoutMarks(text: PageText): string {
  return (text ?? '').replace(UNSEEN_MARKS, '');
}

/** A text as a reader sees it, in one line. */
export function shownText(text: PageText): string {
  return withoutMarks(text).replace(/\s+/g, ' ').trim();
}

/** A whole number in any language's way of writing it, or a number of the page's own scripts; everything else is null. */
export function parseTravianAmount(raw: unknown): number | null {
  if (typeof raw === 'number') return Number.isFinite(raw) ? Math.trunc(raw) : null;
  if (typeof raw !== 'string') return null;
  const [, minus, digits] = WHOLE_AMOUNT.exec(withFirmBlanks(raw)) ?? [];
  const amount = numberOf(digits);
  return minus && amount ? -amount : amount;
}

/** An amount of what can't be owed. */
export function parseAmount(text: PageText): number | null {
  const amount = parseTravianAmount(text);
  return amount !== null && amount >= 0 ? amount : null;
}

/** The amount that a text is, or that it holds as its only number: 31 of "31 Phalanx". */
export function onlyAmountIn(text: PageText): number | null {
  const whole = parseAmount(text);
  if (whole !== null) return whole;
  const [digits, ...others] = withPlainSigns(text).match(AMOUNTS) ?? [];
  return others.length === 0 ? numberOf(digits) : null;
}

/** A distance or a share that is the whole text, but for its unit: 12.5 of "12,5 fields" and of "12.5 %". */
export function parseDecimal(text: PageText): number | null {
  const [, found] = /^(\d+(?:,\d{1,2}|\.\d+)?)\s*[^\d\s.,]*$/.exec(shownText(text)) ?? [];
  return found ? Number(found.replace(',', '.')) : null;
}

/** The first distance in a text: 12.5 of "(12,5 fields away)". None is as long as a thousand, so no digits are grouped. */
export function distanceIn(text: PageText): number | null {
  const [found] = /[-\u2212]?\d+(?:[.,]\d+)?/.exec(withoutMarks(text).replace(/\s/g, '')) ?? [];
  return found && /^\d/.test(found) ? Number(found.replace(',', '.')) : null;
}

/** "12/40" */
export function parseRatio(text: PageText): Ratio | null {
  return ratioOf(WHOLE_RATIO.exec(withFirmBlanks(text)));
}

/** The first ratio in a sentence: 3 and 5 of "Villages 3/5". */
export function ratioIn(text: PageText): Ratio | null {
  return ratioOf(RATIO_WITHIN.exec(withPlainSigns(text)));
}

/** The seconds of the first "1:05:09" in a text. */
export function parseDurationSeconds(text: PageText): number | null {
  const [, hours, minutes, seconds] = DURATION.exec(withoutMarks(text)) ?? [];
  return hours ? Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds) : null;
}

/** The "14:05" or "14:05:09" with which a text ends its telling of when. */
export function parseTimeOfDay(text: PageText): string | null {
  return withoutMarks(text).match(TIME_OF_DAY)?.at(-1) ?? null;
}

/** One map coordinate: the first whole number in its text; an attribute that holds a plain one is surer. */
export function parseTravianCoordinate(text: PageText, attributeValue?: string | null): number | null {
  const attribute = attributeValue?.trim();
  if (attribute && /^-?\d+$/.test(attribute)) return Number(attribute);
  const [, minus, digits] = /(-?)\s*(\d+)/.exec(withPlainSigns(text)) ?? [];
  return digits ? Number(`${minus}${digits}`) : null;
}

/** A coordinate in a form's field, where nothing may stand beside it. */
export function typedCoordinate(text: PageText): number | null {
  const typed = withPlainSigns(text).replace(/\s/g, '');
  return /^-?\d+$/.test(typed) ? Number(typed) : null;
}

/** The place that a link to the map names. */
export function parseMapHref(href: PageText): Coordinates | null {
  const [x, y] = [/[?&]x=(-?\d+)/, /[?&]y=(-?\d+)/].map((parameter) => parameter.exec(href ?? '')?.[1]);
  return x && y ? { x: Number(x), y: Number(y) } : null;
}

function withPlainSigns(text: PageText): string {
  return withoutMarks(text).replace(MINUS_SIGNS, '-').replace(TIGHT_BLANKS, '\u00A0');
}

/** Where a text is nothing but its number, every blank in it groups digits. */
function withFirmBlanks(text: PageText): string {
  return withPlainSigns(text).trim().replace(/\s/g, '\u00A0');
}

function numberOf(digits: string | undefined): number | null {
  const amount = digits ? Number(digits.replace(/\D/g, '')) : null;
  return Number.isSafeInteger(amount) ? amount : null;
}

function ratioOf(found: RegExpExecArray | null): Ratio | null {
  const [nominator, denominator] = [numberOf(found?.[1]), numberOf(found?.[2])];
  return nominator === null || denominator === null ? null : { nominator, denominator };
}
