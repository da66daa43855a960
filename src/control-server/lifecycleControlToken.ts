/*
 * Keeps one random token in a file of a given folder and compares presented tokens with an
 * expected one. Ensuring a token first resolves its path, which refuses unsuitable folders, then
 * reads the file and either returns what it holds or puts a new token in its place. Verifying
 * works on two strings alone and reads no file. Both rely on the same pattern for what counts as a
 * token.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';
import { resolveDefaultAppDataRoot } from '../modules/storage/appDataRoot.ts';
import { REPOSITORY_ROOT_DIR } from '../modules/storage/appManifest.ts';
import { isAppEntrypoint } from '../modules/storage/entrypoint.ts';
import { isFilesystemRoot, isSamePathOrInside } from '../modules/storage/paths.ts';
import { CodedError, errorCode } from '../utils/errors.ts';
import { readTextFile } from '../utils/textFile.ts';

export type EnsuredToken = {
  token: string;
  tokenPath: string;
  /** Whether there was no file. */
  created: boolean;
  /** Whether there was one that held no valid token. */
  rotated: boolean;
};

const LIFECYCLE_TOKEN_ERROR_CODE = {
  DIR_INVALID: 'lifecycle-token-dir-invalid',
  DIR_INSIDE_REPOSITORY: 'lifecycle-token-dir-inside-repository',
  DIR_REAL_APP_DATA_ROOT_IN_TEST: 'lifecycle-token-dir-real-app-data-root-in-test',
} as const;

class LifecycleControlTokenError extends CodedError {
  override name = 'LifecycleControlTokenError';
}

const TOKEN_FILE_NAME = 'lifecycle-control-token';
/**
 * Each byte becomes two hex digits, so 32 bytes give the 64 that STRONG_TOKEN demands. Change both
 * together, or each call would find the stored token invalid and replace it.
 */
const TOKEN_BYTES = 32;
const STRONG_TOKEN = /^[0-9a-f]{64}$/;

/** The token that the folder keeps, made when there is none; only its owner can read it. */
export function ensureLifecycleControlToken(tokenDir: string): EnsuredToken {
  // Comes before any write: it throws for a refused folder, so nothing is created there.
  const tokenPath = resolveLifecycleControlTokenPath(tokenDir);
  // The mode is for folders that this call creates; an existing one keeps its own.
  mkdirSync(tokenDir, { recursive: true, mode: 0o700 });
  const stored = readToken(tokenPath);
  if (isStrongLifecycleControlToken(stored)) {
    // The file may have been opened to others since it was written; its token stays the same.
    chmodSync(tokenPath, 0o600);
    return { token: stored, tokenPath, created: false, rotated: false };
  }
  const token = generateLifecycleControlToken();
  // A new file: in an old one, others might read along.
  rmSync(tokenPath, { force: true });
  // With wx the write fails if a file has appeared at the path since the removal, instead of
  // reusing that file with its permissions.
  writeFileSync(tokenPath, `${token}\n`, { mode: 0o600, flag: 'wx' });
  // A missing file was read as null and counts as created; an unreadable one gave an empty text
  // and, like malformed content, counts as rotated.
  return { token, tokenPath, created: stored === null, rotated: stored !== null };
}

export function resolveLifecycleControlTokenPath(tokenDir: string): string {
  const { DIR_INVALID, DIR_INSIDE_REPOSITORY, DIR_REAL_APP_DATA_ROOT_IN_TEST } = LIFECYCLE_TOKEN_ERROR_CODE;
  // Resolved before the comparison, so '/a/../b' is judged as '/b'.
  const isInside = (folder: string) => isSamePathOrInside(resolve(tokenDir), folder);

  if (tokenDir.trim() === '') refuse(DIR_INVALID, 'A token directory must be a non-empty string.');
  if (!isAbsolute(tokenDir)) refuse(DIR_INVALID, 'A token directory must be an absolute path.');
  if (isFilesystemRoot(resolve(tokenDir))) refuse(DIR_INVALID, 'A token directory must not be a filesystem root.');
  if (isInside(REPOSITORY_ROOT_DIR)) {
    refuse(DIR_INSIDE_REPOSITORY, 'A token directory must live outside the repository.');
  }
  // The application's own entry point may use this folder; any other process is stopped before it
  // could replace the token there.
  if (!isAppEntrypoint() && isInside(resolveDefaultAppDataRoot())) {
    refuse(
      DIR_REAL_APP_DATA_ROOT_IN_TEST,
      'A test process or any other non-application process must never write a lifecycle control token into the real application data directory.',
    );
  }
  return join(tokenDir, TOKEN_FILE_NAME);
}

function generateLifecycleControlToken(): string {
  return randomBytes(TOKEN_BYTES).toString('hex');
}

/**
 * The pattern leaves no room for whitespace, so the newline that ends the file must be trimmed
 * before this check, as readToken does.
 */
export function isStrongLifecycleControlToken(value: string | null): value is string {
  return value !== null && STRONG_TOKEN.test(value);
}

/** How long the comparison takes tells nothing of the token. */
export function verifyLifecycleControlToken(expected: string, presented: string): boolean {
  const known = Buffer.from(expected);
  const shown = Buffer.from(presented);
  // timingSafeEqual throws for buffers of different length, so the lengths must be compared before
  // it is called.
  return isStrongLifecycleControlToken(expected) && known.length === shown.length && timingSafeEqual(known, shown);
}

/** Null when there is no file; one that can't be read holds no token. */
function readToken(path: string): string | null {
  try {
    return readTextFile(path).trim();
  } catch (error) {
    return errorCode(error) === 'ENOENT' ? null : '';
  }
}

/**
 * Throws, so the first check that fails decides the code and the later ones don't run.
 */
function refuse(code: string, message: string): never {
  throw new LifecycleControlTokenError(code, message);
}
