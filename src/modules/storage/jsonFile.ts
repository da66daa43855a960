import { constants, copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, parse } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import { readOr } from '../../utils/readOr.ts';
import { readTextFile } from '../../utils/textFile.ts';
import { replaceFile } from './replaceFile.ts';

export type StoredJson =
  { state: 'missing' } | { state: 'unreadable'; message: string } | { state: 'loaded'; value: unknown };

export type WriteJsonOptions = {
  /** Blanks per level; 0 for one line. */
  indent?: number;
  /** File mode, for what only its owner may read. */
  mode?: number;
  endsWithLineBreak?: boolean;
};

const log = createLogger('STORAGE', '💾');

/** Reads a JSON file; a missing or blank one is missing, a broken one says why. */
export function readJsonFile(path: string): StoredJson {
  try {
    return parseJson(readText(path));
  } catch (error) {
    return unreadable(error);
  }
}

/** Whether every JSON file of the folder is in order. */
export function isFolderReadable(folder: string): boolean {
  const names = readOr(() => readdirSync(folder), []);
  return names.every((name) => !name.endsWith('.json') || readJsonFile(join(folder, name)).state !== 'unreadable');
}

/**
 * Replaces a JSON file whole: readers see the old content or the new, never half of it. Answers false, without
 * writing, when the file already holds exactly this. A file that held something broken or foreign is kept beside the
 * new one; one that may not even be read is left alone, and the write fails.
 */
export function writeJsonFile(path: string, value: unknown, options: WriteJsonOptions = {}): boolean {
  const { indent = 2, mode, endsWithLineBreak = false } = options;
  const text = JSON.stringify(value, null, indent) + (endsWithLineBreak ? '\n' : '');
  const stored = readText(path);
  if (stored === text) return false;

  writeFileWhole(path, text, { mode, keepsOld: isForeign(parseJson(stored), value) });
  return true;
}

/** Puts the text in the file's place in one step, without a look at what was there. */
export function writeFileWhole(
  path: string,
  text: string | Buffer,
  { mode, keepsOld = false }: { mode?: number; keepsOld?: boolean } = {},
): void {
  const folder = dirname(path);
  const temporary = join(folder, `.${parse(path).name}.${process.pid}.${Date.now()}.tmp`);
  mkdirSync(folder, { recursive: true });
  try {
    writeFileSync(temporary, text, { encoding: 'utf8', mode, flush: true });
    if (keepsOld) keepCopy(path);
    replaceFile(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

/** Copies a file that is about to be replaced, and can't be used, to a free name beside it. */
export function keepCopy(path: string): void {
  const kept = freeName(`${path}.damaged`);
  copyFileSync(path, kept, constants.COPYFILE_EXCL);
  log.warn(`${parse(path).base} could not be used; it was kept as ${parse(kept).base}.`);
}

function parseJson(text: string | null): StoredJson {
  if (text === null || text.trim() === '') return { state: 'missing' };
  try {
    return { state: 'loaded', value: JSON.parse(text) };
  } catch {
    // The parser's own message quotes the file, which may hold a secret.
    return { state: 'unreadable', message: 'not valid JSON' };
  }
}

function unreadable(error: unknown): StoredJson {
  return { state: 'unreadable', message: safeErrorMessage(error) ?? 'unreadable' };
}

/** Null when there is no such file. */
function readText(path: string): string | null {
  try {
    return readTextFile(path);
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  }
}

/** Whether a file holds another kind of content than what is to replace it. */
function isForeign(stored: StoredJson, value: unknown): boolean {
  if (stored.state === 'missing') return false;
  return stored.state === 'unreadable' || kindOf(stored.value) !== kindOf(value);
}

function kindOf(value: unknown): string {
  if (value === null) return 'null';
  return Array.isArray(value) ? 'list' : typeof value;
}

function freeName(wanted: string): string {
  let name = wanted;
  for (let number = 2; existsSync(name); number += 1) name = `${wanted}-${number}`;
  return name;
}
