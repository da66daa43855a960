/*
 * Turns raw strings from a training page into numbers, unit classes and objects. Text that doesn't
 * fit gives null or an empty object, so callers can tell an unread value from a real one.
 */
import { parseDurationSeconds } from '../../../game/texts.ts';
import { asRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { RawQueueRow } from './trainingPage.page.ts';

export function parseTimerSeconds({ value, dataValue, text }: RawQueueRow): number | null {
  // A timer at "0" is kept, because the string is not empty; the visible text is used only when
  // neither attribute is all digits.
  const attribute = [value, dataValue].find((seconds) => /^\d+$/.test(seconds?.trim() ?? ''));
  return attribute ? Number(attribute) : parseDurationSeconds(text);
}

export function parseUnitClass(className: string | null): string | null {
  // Two unit classes on one element are ambiguous and give null, even when they are equal.
  const [only = null, ...others] = (className ?? '').split(/\s+/).filter((name) => /^u\d+$/.test(name));
  return others.length === 0 ? only : null;
}

/** The flat object that the page's script writes behind a bare key; empty when there is none. */
export function parseScriptObject(script: string | null, key: string): JsonRecord {
  // The key goes into the pattern unescaped, so it must be a plain word. The match ends at the
  // first closing brace, hence flat objects only.
  const [, json = ''] = new RegExp(`\\b${key}\\s*:\\s*(\\{[^{}]*\\})`).exec(script ?? '') ?? [];
  return asRecord(readOr(() => JSON.parse(json), null)) ?? {};
}
