/*
 * Walks over the marked elements below a root and writes the text, placeholder or aria-label for
 * each key. The markers remain, so it can run again after a change of language.
 */
import { setText } from '../parts/draw.ts';
import { findText } from './translate.ts';

/** Puts the page's fixed texts into the language in force. */
export function applyTranslations(root: ParentNode = document): void {
  for (const element of root.querySelectorAll<HTMLElement>('[data-i18n]')) {
    setText(element, textOf(element.dataset.i18n));
  }
  for (const element of root.querySelectorAll<HTMLInputElement>('[data-i18n-placeholder]')) {
    element.placeholder = textOf(element.dataset.i18nPlaceholder);
  }
  for (const element of root.querySelectorAll<HTMLElement>('[data-i18n-label]')) {
    element.setAttribute('aria-label', textOf(element.dataset.i18nLabel));
  }
}

/**
 * A key without a text is shown as it is, and a missing one counts as an empty key.
 */
function textOf(key = ''): string {
  return findText(key) ?? key;
}
