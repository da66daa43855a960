/*
 * Finds an id and a name that a list of templates doesn't use yet. Ids are random with a limited
 * number of tries, names are numbered upward until one is free. Nothing is reserved, so the answer
 * holds only until the list changes.
 */
import { randomBytes } from 'node:crypto';
import { asFilledText } from '../../../utils/readers.ts';
import { LONGEST_TEXT } from './buildTemplate.ts';
import { hasTemplate, type TemplateList } from './libraryOperations.ts';

const ID_ATTEMPTS = 8;
const RANDOM_ID_BYTES = 6;
const LONGEST_LABEL = 40;

function generateTemplateId(): string {
  return `tpl-${Date.now().toString(36)}-${randomBytes(RANDOM_ID_BYTES).toString('hex')}`;
}

export function findFreeTemplateId(templates: TemplateList): string | null {
  // All eight candidates are made before the first is compared; null means that each was taken.
  return Array.from({ length: ID_ATTEMPTS }, generateTemplateId).find((id) => !hasTemplate(templates, id)) ?? null;
}

/** "Name", else "Name (label)", "Name (label 2)" and so on. */
export function findFreeTemplateName(
  templates: TemplateList,
  name: string,
  nameLabel: unknown,
  defaultLabel: string,
): string {
  const label = readLabel(nameLabel) ?? defaultLabel;
  const taken = new Set(templates.map((template) => template.name));
  let candidate = name;
  for (let number = 1; taken.has(candidate); number += 1) {
    const suffix = number === 1 ? ` (${label})` : ` (${label} ${number})`;
    // Shortens the original name, not the suffix: with the label "copy", a name of 200 characters
    // keeps 193 before " (copy)". Starting from `name` each time keeps suffixes from piling up.
    candidate = cutToLength(name, LONGEST_TEXT - suffix.length).trimEnd() + suffix;
  }
  return candidate;
}

/** Never cuts a character in half. */
export function cutToLength(text: string, length: number): string {
  return text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
}

export function isControlCharacter(char: string): boolean {
  return char < ' ' || (char >= '\x7f' && char <= '\x9f');
}

function readLabel(nameLabel: unknown): string | null {
  const label = asFilledText(nameLabel);
  return label && label.length <= LONGEST_LABEL && ![...label].some(isControlCharacter) ? label : null;
}
