/*
 * Turns the text, field values and links of game pages into numbers, ratios, seconds and
 * coordinates. Text goes through `cleanText` first, then has to match a whole pattern; links are
 * searched for their parameters instead. What doesn't match comes back as null, so callers can
 * tell an unreadable value from a real 0.
 */
import type { Coordinates } from '../../../utils/worldMap.ts';
import { withoutDirectionMarks } from '../../villageStatistics/coordinateText.ts';

export type Ratio = { nominator: number; denominator: number };

type RawText = string | null | undefined;

/**
 * `Number` understands only the ASCII hyphen, so these dash and minus characters are turned into
 * it before a coordinate is parsed.
 */
const MINUS_SIGNS = /[\u2212\u2012-\u2014\uFE63\uFF0D]/g;

/** Without the marks that the game wraps around its numbers; null when nothing is left. */
export function cleanText(raw: RawText): string | null {
  return (
    withoutDirectionMarks(raw ?? '')
      .replaceAll('\u00A0', ' ')
      .trim() || null
  );
}

/** Commas and dots only ever group thousands. */
export function parseAmount(raw: RawText): number | null {
  const text = cleanText(raw) ?? '';
  if (!/^\d[\d,.\s]*$/.test(text)) return null;
  // Separators are dropped, not interpreted: "1,234" and "1.234" both give 1234.
  const amount = Number(text.replace(/\D/g, ''));
  return Number.isSafeInteger(amount) ? amount : null;
}

export function parseRatio(raw: RawText): Ratio | null {
  const [, first, second] = /^(\d[\d,]*)\s*\/\s*(\d[\d,]*)$/.exec(cleanText(raw) ?? '') ?? [];
  const nominator = parseAmount(first);
  const denominator = parseAmount(second);
  return nominator === null || denominator === null ? null : { nominator, denominator };
}

export function parseClockSeconds(raw: RawText): number | null {
  const [clock, hours, minutes, seconds] = /^(\d+):(\d\d):(\d\d)$/.exec(cleanText(raw) ?? '') ?? [];
  // "1:02:03" gives 3,600 + 120 + 3 = 3,723. Hours may have more than two digits.
  return clock ? Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds) : null;
}

export function parseMapHref(href: RawText): Coordinates | null {
  const [x, y] = [/[?&]x=(-?\d+)/, /[?&]y=(-?\d+)/].map((parameter) => parameter.exec(href ?? '')?.[1]);
  // The captures are still strings here, so a coordinate of "0" is truthy and x=0 is kept.
  return x && y ? { x: Number(x), y: Number(y) } : null;
}

export function parseCoordinateInput(raw: RawText): number | null {
  const text = (cleanText(raw) ?? '').replace(/[\s\u200B]/g, '').replace(MINUS_SIGNS, '-');
  return /^-?\d+$/.test(text) ? Number(text) : null;
}
