import { asRecord, type JsonRecord } from './readers.ts';
import { readOr } from './readOr.ts';

/** What follows "key:" in the text of a page's script; null when the key is not there. */
export function textAfterKey(script: string, key: string): string | null {
  const found = new RegExp(`\\b${key}\\s*:\\s*`).exec(script);
  return found && script.slice(found.index + found[0].length);
}

/** The JSON object that a text begins with. A script is never run: its data ends at the brace that closes it. */
export function parseLeadingObject(text: string): JsonRecord | null {
  if (!text.startsWith('{')) return null;
  let depth = 0;
  // A quoted text counts as one piece, whatever braces stand in it.
  for (const { 0: piece, index } of text.matchAll(/"(?:[^"\\]|\\.)*"|[{}]/gs)) {
    if (piece === '{') depth += 1;
    if (piece === '}') depth -= 1;
    if (depth === 0) return asRecord(readOr(() => JSON.parse(text.slice(0, index + 1)), null));
  }
  return null;
}

/** The first object that a script hands on under a key. */
export function parseObjectAfterKey(script: string, key: string): JsonRecord | null {
  const found = new RegExp(`\\b${key}\\s*:\\s*(?=\\{)`).exec(script);
  return found && parseLeadingObject(script.slice(found.index + found[0].length));
}
