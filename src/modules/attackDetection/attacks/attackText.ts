/** The game puts these around names, numbers and times. */
const BIDI_CONTROL_CHARS_PATTERN = /[\u202A-\u202E\u2066-\u2069]/g;
const NO_BREAK_SPACES = /[\u00A0\u202F]/g;
const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

export function sanitizeText(raw: string | null): string {
  return (raw ?? '').replace(BIDI_CONTROL_CHARS_PATTERN, '').replace(NO_BREAK_SPACES, ' ').trim();
}

/** From the two attributes of a game timer; a blank one says as little as a missing one. */
export function resolveSecondsUntilArrival(timer: { dataValue: string | null; value: string | null }): number | null {
  const seconds = [timer.dataValue, timer.value].map((text) =>
    DECIMAL.test(text?.trim() ?? '') ? Number(text) : null,
  );
  return seconds.find(Number.isFinite) ?? null;
}
