import { asRecord, type JsonRecord } from '../../../utils/readers.ts';

export type LineListener = { onMessage(message: JsonRecord): void; onOversized(): void };

/** Far above any page's answer; it only keeps a line that never ends from taking all memory. */
export const MAX_LINE_LENGTH = 16 * 1024 * 1024;

/** Cuts received text into lines and passes on those that hold a JSON object. */
export function createLineReader({ onMessage, onOversized }: LineListener): (chunk: string) => void {
  /** Null while the rest of an oversized line passes. */
  let line: string | null = '';

  return (chunk) => {
    for (const [index, piece] of chunk.split('\n').entries()) {
      if (index > 0) endLine();
      if (line !== null) append(line + piece);
    }
  };

  function append(longer: string): void {
    line = longer.length > MAX_LINE_LENGTH ? null : longer;
    if (line === null) onOversized();
  }

  function endLine(): void {
    const message = line ? parse(line) : null;
    line = '';
    if (message) onMessage(message);
  }
}

function parse(line: string): JsonRecord | null {
  try {
    return asRecord(JSON.parse(line));
  } catch {
    return null;
  }
}
