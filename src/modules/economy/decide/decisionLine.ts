export type LogValue = string | number | null | undefined;

export const NOT_AVAILABLE = 'N.A.';

export function formatLogValue(value: unknown): string {
  return Number.isFinite(value) || (typeof value === 'string' && value !== '') ? String(value) : NOT_AVAILABLE;
}

/** The one form of the build visit's lines: a name, a bar, and fields of key and value. */
export function decisionLine(name: string, fields: Readonly<Record<string, LogValue>>, sign = ''): string {
  const pieces = Object.entries(fields).map(([key, value]) => `${key}=${formatLogValue(value)}`);
  return `🏗 BUILD ${name} | ${sign}${pieces.join(' ')}`;
}

export function joinLogValues(values: readonly unknown[], separator: string): string {
  return values.map(formatLogValue).join(separator);
}
