import { withoutBidiControls } from '../../../utils/text.ts';

function normalizeNumericText(text: string): string {
  return withoutBidiControls(text).replaceAll('\u2212', '-').trim();
}

/**
 * A whole quantity of loot or troops. Worlds group thousands by comma, point or blank, so a separator is never a decimal
 * point; anything that is not plainly such a number reads as null.
 */
export function parseIntegerQuantity(text: string | null): number | null {
  const normal = normalizeNumericText(text ?? '');
  return /^(\d+|\d{1,3}([.,\s]\d{3})+)$/.test(normal) ? Number(normal.replace(/\D/g, '')) : null;
}

export function parseDistanceMetric(text: string | null): number | null {
  const found = normalizeNumericText(text ?? '')
    .replace(/\s/g, '')
    .match(/-?\d+(?:[.,]\d+)?/)?.[0];
  return found === undefined || found.startsWith('-') ? null : Number(found.replace(',', '.'));
}
