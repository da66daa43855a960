import { withoutBidiControls } from '../../../../utils/text.ts';
import { parseTravianAmount } from '../../../liveStatus/amount.ts';
import { parseDurationSeconds as parseClockDuration } from '../../../villageStatistics/troopTrainingPage.ts';
import { asCount, asPercent, asPositiveCount } from '../../state/heroSnapshot.ts';

type Shown = string | null | undefined;

export function cleanText(text: Shown): string {
  return withoutBidiControls(text ?? '')
    .replace(/[\u2212\u2012-\u2014]/g, '-')
    .replace(/\s+/g, ' ')
    .trim();
}

export const countIn = (text: Shown) => asCount(parseTravianAmount(cleanText(text)));

export const positiveCountIn = (text: Shown) => asPositiveCount(countIn(text));

/** "87 %" */
export const wholePercentIn = (text: Shown) => asPercent(countIn(/^(\d+)\s*%$/.exec(cleanText(text))?.[1]));

/** "12.5 %" */
export function decimalPercentIn(text: Shown): number | null {
  const digits = /^(\d+(?:\.\d+)?)\s*%$/.exec(cleanText(text))?.[1];
  return digits ? Number(digits) : null;
}

/** "1:05:09" */
export const parseDurationSeconds = (text: Shown) => parseClockDuration(cleanText(text));

/** The "14:05" that ends a line. */
export const arrivalClockIn = (text: Shown) => /\b\d{1,2}:\d{2}$/.exec(cleanText(text))?.[0] ?? null;

export const withoutTrailingSlashes = (path: string) => path.replace(/(?<=.)\/+$/, '');

/** What a page shows twice proves nothing. */
export function onlyOne<T>(values: readonly T[]): T | null {
  return values.length === 1 ? (values[0] ?? null) : null;
}
