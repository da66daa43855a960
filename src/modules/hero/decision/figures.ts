import { asFiniteNumber } from '../../../utils/readers.ts';
import type { ReasonDetail } from '../state/oasisDecision.ts';

/** Each once, in the order first met; `false` and null are codes that were not raised. */
export function raisedCodes(...codes: (string | false | null)[]): string[] {
  return [...new Set(codes.filter((code) => typeof code === 'string'))];
}

export function detailOf(code: string, value: number | null, limit: number, { estimate = false } = {}): ReasonDetail {
  return { code, value: asFiniteNumber(value), limit, estimate };
}
