/** The fields of an answer whose shape nobody has promised; none for anything that is no record. */
export function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

export function filledText(value: unknown): string | null {
  return typeof value === 'string' ? value.trim() || null : null;
}

/**
 * "20.000" is twenty thousand in German, Spanish and Turkish; as a decimal number it would be twenty. Of "1.000.000" a
 * number field keeps only the first point.
 */
const POINTS_BETWEEN_THOUSANDS = /^[+-]?[1-9]\d{0,2}\.(\d{3}\.?)*\d{3}$/;

/** What somebody typed into a number field; null for nothing and for what is no number. */
export function typedNumber(text: string): number | null {
  const typed = text.trim();
  const value = typed === '' || POINTS_BETWEEN_THOUSANDS.test(typed) ? Number.NaN : Number(typed);
  return Number.isFinite(value) ? value : null;
}

/** The game writes its minus as "−" and its numbers between marks that nobody sees, and so does what is copied from it. */
export function typedCoordinate(text: string): number | null {
  const plain = text
    .replace(/[\u202A-\u202E]/g, '')
    .trim()
    .replace('−', '-');
  return /^-?\d+$/.test(plain) ? Number(plain) : null;
}

/** On a phone any operation may answer a refusal in place of what it reads: before the bot is there, or without its module. */
export function unlessRefused<Answer>(answer: Answer): Answer | null {
  return fieldsOf(answer).ok === false ? null : answer;
}
