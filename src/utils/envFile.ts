import { errorCode } from './errors.ts';
import { readTextFile } from './textFile.ts';

const ASSIGNMENT = /^\s*(?:export\s+)?(\w+)\s*=(.*)$/;
const QUOTED = /^(['"])(.*?)\1\s*(?:#.*)?$/;
/** In a password a # may stand anywhere, so a comment needs a blank before it. */
const COMMENT = /\s+#.*$/;

/** Notepad saves `.env` as `.env.txt`, and Windows shows it without the ending. */
const ENV_FILES = ['.env', '.env.txt'];

/** Reads the settings in the folder that the program was started in. */
export function loadEnvFiles(): void {
  for (const path of ENV_FILES) loadEnvFile(path);
}

/** Adds what a file of `NAME=value` lines says to the environment, which has the last word. */
export function loadEnvFile(path: string, env: NodeJS.ProcessEnv = process.env): void {
  for (const [name, value] of readAssignments(textOf(path))) env[name] ??= value;
}

function readAssignments(text: string): [name: string, value: string][] {
  return text.split(/\r?\n/).flatMap((line) => {
    const [, name, value = ''] = ASSIGNMENT.exec(line) ?? [];
    return name ? [[name, QUOTED.exec(value.trim())?.[2] ?? value.replace(COMMENT, '').trim()]] : [];
  });
}

function textOf(path: string): string {
  try {
    return readTextFile(path);
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return '';
    throw error;
  }
}
