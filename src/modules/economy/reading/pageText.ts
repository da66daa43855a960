import { shownText } from '../../../game/texts.ts';

/** Null when nothing is left. */
export function collapsedText(text: string | null): string | null {
  return shownText(text) || null;
}

/** The number that a text of digits alone stands for. */
export function wholeNumberOf(digits: string | null | undefined): number | null {
  return digits && /^\d+$/.test(digits) && Number.isSafeInteger(Number(digits)) ? Number(digits) : null;
}
