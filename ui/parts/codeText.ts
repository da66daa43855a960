import { findText } from '../i18n/translate.ts';

/** The text for a code of the back end, whose key ends with the code in camel case; null when nobody wrote one. */
export function findCodeText(prefix: string, code: string | null | undefined): string | null {
  return code ? findText(prefix + code.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase())) : null;
}
