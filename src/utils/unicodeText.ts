/**
 * Letters and numbers that have no upper and lower case. Some hosts run without the Unicode tables that a pattern like
 * \p{L} needs; these are the ones that names there are written with.
 */
const UNCASED_LETTERS_AND_NUMBERS = new RegExp(
  `^[${[
    '0-9\u00aa\u00ba\u0138-\u0239', // Latin
    '\u00b2\u00b3\u00b9\u00bc-\u00be\u2070-\u2079\u207f-\u2089\u2090-\u209c\u2150-\u2189', // superscripts, fractions
    '\u0255-\u02c1\u02c6-\u02d1\u02e0-\u02e4\u02ec\u02ee\u1d00-\u1dbf\u1e9c-\u1e9f', // phonetic
    '\u0374\u037a\u03d2-\u03d4\u03fc', // Greek
    '\u05d0-\u05f2\ufb1d\ufb1f-\ufb28\ufb2a-\ufb4f', // Hebrew
    '\u0620-\u064a\u0660-\u0669\u066e\u066f\u0671-\u06d3\u06d5\u06e5\u06e6\u06ee-\u06fc\u06ff\u0750-\u077f', // Arabic
    '\u0904-\u0939\u093d\u0950\u0958-\u0961\u0966-\u096f\u0971-\u097f', // Devanagari
    '\u0e01-\u0e30\u0e32\u0e33\u0e40-\u0e46\u0e50-\u0e59', // Thai
    '\u1100-\u11ff\ua960-\ua97c\uac00-\ud7fb', // Hangul
    '\u3041-\u3096\u309d-\u309f\u30a1-\u30fa\u30fc-\u318e\u31f0-\u31ff', // kana and letters beside them
    '\u3005-\u3007\u3021-\u3029\u3031-\u3035\u3038-\u303c\u3192-\u3195\u31a0-\u31bf', // signs between ideographs
    '\u3400-\u4dbf\u4e00-\u9fff\uf900-\ufad9\u{20000}-\u{323af}', // ideographs
    '\uff10-\uff19\uff66-\uffdc', // full and half width
  ].join('')}]$`,
  'u',
);

/** Has two cases, yet is a mark and no letter. */
const COMBINING_IOTA = '\u0345';

/** The pattern, or null where the runtime lacks what it needs. */
export function compileUnicodeRegExp(source: string, flags: string): RegExp | null {
  try {
    return new RegExp(source, flags);
  } catch {
    return null;
  }
}

/** Whether one character is a letter or a number of any script, told without the runtime's Unicode tables. */
export function isLetterOrNumber(char: string): boolean {
  if (UNCASED_LETTERS_AND_NUMBERS.test(char)) return true;
  return char !== COMBINING_IOTA && char.toLowerCase() !== char.toUpperCase();
}

/** Whether a text of so many characters has only allowed ones; a character outside the basic plane counts once. */
export function matchesEveryChar(
  text: string,
  isAllowedChar: (char: string) => boolean,
  minLength: number,
  maxLength: number,
): boolean {
  const chars = [...text];
  return chars.length >= minLength && chars.length <= maxLength && chars.every(isAllowedChar);
}
