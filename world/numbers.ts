import type { States } from './switches.ts';

/** What parts thousands, and what a fraction. */
const SIGNS = {
  english: [',', '.'],
  german: ['.', ','],
  swiss: ['\u2019', '.'],
  polish: ['\u00A0', ','],
} as const satisfies Record<States['frame']['numbers'], readonly [string, string]>;

/** Every number stands between direction marks, so a whole answer can be rewritten in another language's way. */
export function withNumbersOf(body: string, language: keyof typeof SIGNS): string {
  if (language === 'english') return body;
  const [thousands, fraction] = SIGNS[language];
  return body
    .replace(/\u202D[^\u202C]*/g, (number) => number.replace(/[,.]/g, (sign) => (sign === ',' ? thousands : fraction)))
    .replace('<html ', `<html data-thousands="${thousands}" `);
}
