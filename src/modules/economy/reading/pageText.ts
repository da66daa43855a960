/** Single blanks, none at the ends; null when nothing is left. */
export function collapsedText(text: string | null): string | null {
  return text?.replace(/\s+/g, ' ').trim() || null;
}

/** The number that a text of digits alone stands for. */
export function wholeNumberOf(digits: string | null | undefined): number | null {
  return digits && /^\d+$/.test(digits) && Number.isSafeInteger(Number(digits)) ? Number(digits) : null;
}

/** The number in a text of any language that holds exactly one. */
export function onlyNumberIn(text: string | null): number | null {
  const [digits, ...others] = text?.match(/\d+/g) ?? [];
  return others.length === 0 ? wholeNumberOf(digits) : null;
}
