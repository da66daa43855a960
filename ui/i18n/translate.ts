import type { Language } from '../../src/modules/appSettings/appSettings.ts';
import { DICTIONARIES, type TextKey } from './dictionaries.ts';

export type TextValues = Readonly<Record<string, string | number>>;

/** A text that is still to be put into the owner's language. */
export type Line = { key: TextKey; values?: TextValues | undefined };

export const LANGUAGES = Object.keys(DICTIONARIES) as Language[];
export const DEFAULT_LANGUAGE: Language = 'en';

/** The one language of this page. */
let currentLanguage: Language = DEFAULT_LANGUAGE;

export function getLanguage(): Language {
  return currentLanguage;
}

/** Answers the language now in force: English for anything that is none. */
export function setLanguage(code: unknown): Language {
  currentLanguage = isSupportedLanguage(code) ? code : DEFAULT_LANGUAGE;
  return currentLanguage;
}

export function isSupportedLanguage(code: unknown): code is Language {
  return LANGUAGES.some((language) => language === code);
}

export function translate(key: TextKey, values?: TextValues): string {
  return findText(key, values) ?? key;
}

export function translateLine({ key, values }: Line): string {
  return translate(key, values);
}

/** For keys put together from a code of the back end; null when nobody has written a text for it. */
export function findText(key: string, values: TextValues = {}): string | null {
  const text = textIn(currentLanguage, key) || textIn(DEFAULT_LANGUAGE, key);
  if (!text) return null;
  return Object.entries(values).reduce(
    (filled, [name, value]) => filled.replaceAll(`{{${name}}}`, () => String(value)),
    text,
  );
}

function textIn(language: Language, key: string): string | undefined {
  const dictionary: Readonly<Record<string, string>> = DICTIONARIES[language];
  return Object.hasOwn(dictionary, key) ? dictionary[key] : undefined;
}
