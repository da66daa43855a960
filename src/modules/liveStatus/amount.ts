import { withoutDirectionMarks } from '../villageStatistics/coordinateText.ts';

/**
 * A whole amount as the game prints it: wrapped in invisible marks, its digits grouped by whatever the language uses.
 * Null when it is nothing but an amount.
 */
export function parseTravianAmount(raw: unknown): number | null {
  if (typeof raw === 'number') return Number.isFinite(raw) ? Math.trunc(raw) : null;
  if (typeof raw !== 'string') return null;
  const text = withoutDirectionMarks(raw)
    .replace(/[\u2212\u2012-\u2014]/g, '-')
    .trim();
  const [, minus, grouped] = /^(-?)\s*(\d[\d\s.,']*)$/.exec(text) ?? [];
  if (!grouped) return null;
  const amount = Number(grouped.replace(/\D/g, ''));
  if (!Number.isSafeInteger(amount)) return null;
  return minus ? -amount : amount;
}
