import { findText, type TextValues } from '../i18n/translate.ts';

/** The text for a code of the back end, whose key ends with the code in camel case; null when nobody wrote one. */
export function findCodeText(prefix: string, code: string | null | undefined, values?: TextValues): string | null {
  return code ? findText(prefix + code.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase()), values) : null;
}

/** Why something was refused or failed, in words where there are some; else its code. */
export function describeReason(code: string): string {
  return findCodeText('reason.', code) ?? code;
}
