/** The whole number in a text that the game page shows: its digits, whatever stands between them; 0 without any. */
export function cleanInt(value: string | number | null | undefined): number {
  return Number(String(value ?? '').replace(/\D/g, ''));
}

const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g;

/** The game wraps numbers in marks that set the direction of writing and show nothing. */
export function withoutBidiControls(text: string): string {
  return text.replace(BIDI_CONTROLS, '');
}

/** Whether a class attribute, as it was read from the page, holds this very word. */
export function hasClass(classText: string | null | undefined, word: string): boolean {
  return (classText ?? '').split(/\s+/).includes(word);
}
