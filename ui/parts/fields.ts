/** The fields of an answer whose shape nobody has promised; none for anything that is no record. */
export function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

export function filledText(value: unknown): string | null {
  return typeof value === 'string' ? value.trim() || null : null;
}

/** What somebody typed into a number field; null for nothing and for what is no number. */
export function typedNumber(text: string): number | null {
  const value = text.trim() === '' ? Number.NaN : Number(text);
  return Number.isFinite(value) ? value : null;
}

/** On a phone any operation may answer a refusal in place of what it reads: before the bot is there, or without its module. */
export function unlessRefused<Answer>(answer: Answer): Answer | null {
  return fieldsOf(answer).ok === false ? null : answer;
}
