/*
 * Small readers that turn page text into checked numbers and clock times, and tidy paths.
 */
import {
  type PageText,
  parseDecimal,
  parseTimeOfDay,
  parseTravianAmount,
  shownText,
  withoutMarks,
} from '../../../../game/texts.ts';
import { asCount, asPercent, asPositiveCount } from '../../state/heroSnapshot.ts';

export const countIn = (text: PageText) => asCount(parseTravianAmount(text));

export const positiveCountIn = (text: PageText) => asPositiveCount(countIn(text));

/** "87 %" */
export const wholePercentIn = (text: PageText) => asPercent(countIn(/^(\d+)\s*%$/.exec(shownText(text))?.[1]));

/** "12.5 %" */
export const decimalPercentIn = (text: PageText) => (/%\s*$/.test(withoutMarks(text)) ? parseDecimal(text) : null);

/** The "14:05" that a line tells beside its countdown, without the seconds that some pages add. */
export function arrivalClockIn(line: PageText, countdown: PageText): string | null {
  // The countdown is cut out first, so that its digits are not taken for the clock.
  const clock = parseTimeOfDay(shownText(line).replace(shownText(countdown), ''));
  // "14:05:33" comes back as "14:05".
  return clock?.split(':', 2).join(':') ?? null;
}

/**
 * The lookbehind wants a character before the slashes, so "/hero//" becomes "/hero" while a lone
 * "/" stays.
 */
export const withoutTrailingSlashes = (path: string) => path.replace(/(?<=.)\/+$/, '');

/** What a page shows twice proves nothing. */
export function onlyOne<T>(values: readonly T[]): T | null {
  // Two equal values give null as well.
  return values.length === 1 ? (values[0] ?? null) : null;
}
