/** The whole number in a text that the game page shows: its digits, whatever stands between them; 0 without any. */
export function cleanInt(value: string | number | null | undefined): number {
  return Number(String(value ?? '').replace(/\D/g, ''));
}
