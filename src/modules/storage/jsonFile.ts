import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, parse } from 'node:path';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';

export type StoredJson =
  { state: 'missing' } | { state: 'unreadable'; message: string } | { state: 'loaded'; value: unknown };

/** Reads a JSON file; a missing or blank one is missing, a broken one says why. */
export function readJsonFile(path: string): StoredJson {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return { state: 'missing' };
    return { state: 'unreadable', message: safeErrorMessage(error) ?? 'unreadable' };
  }
  return parseJson(text);
}

export type WriteJsonOptions = {
  /** Blanks per level; 0 for one line. */
  indent?: number;
  /** File mode, for what only its owner may read. */
  mode?: number;
};

/**
 * Replaces a JSON file whole: readers see the old content or the new, never half of it. Answers false, without
 * writing, when the file already holds exactly this. A file that held something unreadable is kept beside the new one.
 */
export function writeJsonFile(path: string, value: unknown, { indent = 2, mode }: WriteJsonOptions = {}): boolean {
  const text = JSON.stringify(value, null, indent);
  const stored = readText(path);
  if (stored === text) return false;

  const folder = dirname(path);
  const temporary = join(folder, `.${parse(path).name}.${process.pid}.${Date.now()}.tmp`);
  mkdirSync(folder, { recursive: true });
  try {
    writeFileSync(temporary, text, mode === undefined ? 'utf8' : { encoding: 'utf8', mode });
    if (stored !== null && parseJson(stored).state === 'unreadable') keepDamaged(path);
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
  return true;
}

export function removeJsonFile(path: string): boolean {
  if (!existsSync(path)) return false;
  rmSync(path);
  return true;
}

function parseJson(text: string): StoredJson {
  if (text.trim() === '') return { state: 'missing' };
  try {
    return { state: 'loaded', value: JSON.parse(text) };
  } catch (error) {
    return { state: 'unreadable', message: safeErrorMessage(error) ?? 'unreadable' };
  }
}

function readText(path: string): string | null {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return null;
  }
}

function keepDamaged(path: string): void {
  const kept = `${path}.damaged`;
  renameSync(path, kept);
  console.warn(`⚠️ STORAGE | ${parse(path).base} could not be read; it was kept as ${parse(kept).base}.`);
}
