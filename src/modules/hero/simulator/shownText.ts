import { shownText } from '../../../game/texts.ts';

type Text = string | null | undefined;

export function cleaned(text: Text): string | null {
  return typeof text === 'string' ? shownText(text) : null;
}

/** Nothing but digits. */
export function wholeNumberIn(text: Text): number | null {
  const digits = cleaned(text) ?? '';
  return /^\d+$/.test(digits) ? Number(digits) : null;
}

/** What a count's field holds; an empty one counts 0. */
export function readInputAmount(text: Text): number | null {
  return cleaned(text) === '' ? 0 : wholeNumberIn(text);
}

/** The 4 of the class "bigTribe4". */
export function classNumber(classText: Text, prefix: string): number | null {
  return wholeNumberIn(new RegExp(`(?:^|\\s)${prefix}(\\d+)(?:\\s|$)`).exec(classText ?? '')?.[1]);
}
