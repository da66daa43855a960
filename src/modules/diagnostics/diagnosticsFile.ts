import { randomBytes } from 'node:crypto';
import fs, { constants } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { errorCode } from '../../utils/errors.ts';
import { toIsoTime } from '../../utils/isoTime.ts';
import type { JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { DIAGNOSTICS_SANITIZE_OPTIONS } from './diagnosticsFormat.ts';
import type { SanitizeOptions } from './sanitizer/options.ts';
import { sanitizeDiagnostics } from './sanitizer/sanitizeDiagnostics.ts';

export type DiagnosticsWriteOptions = {
  /** Absolute, and already there. */
  directory: string;
  fileName?: string;
  sanitizeOptions?: SanitizeOptions;
  fsModule?: FileSystem;
};

export type DiagnosticsWriteResult =
  | { ok: true; code: typeof DIAGNOSTICS_WRITE_CODE.WRITTEN; filePath: string; bytes: number }
  | { ok: false; code: WriteCode; filePath: null; bytes: null };

type WriteCode = (typeof DIAGNOSTICS_WRITE_CODE)[keyof typeof DIAGNOSTICS_WRITE_CODE];
type FileSystem = Pick<typeof fs, 'writeFile' | 'link' | 'copyFile' | 'unlink'>;

const DIAGNOSTICS_FILE_PREFIX = 'taloven-diagnostics';
const DIAGNOSTICS_FILE_MODE = 0o600;
const DIAGNOSTICS_WRITE_CODE = {
  WRITTEN: 'diagnostics-written',
  DIRECTORY_INVALID: 'diagnostics-directory-invalid',
  FILE_NAME_INVALID: 'diagnostics-file-name-invalid',
  FILE_EXISTS: 'diagnostics-file-exists',
  SERIALIZE_FAILED: 'diagnostics-serialize-failed',
  WRITE_FAILED: 'diagnostics-write-failed',
} as const;

const FILE_NAME = /^[A-Za-z0-9][\w.-]*\.json$/;
const NO_HARD_LINKS = ['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS', 'EXDEV'];

/** Writes a new file that only its owner can read; it replaces none, and never fails. */
export async function writeDiagnosticsJson(
  snapshot: JsonRecord,
  { directory, fileName, sanitizeOptions, fsModule = fs }: DiagnosticsWriteOptions,
): Promise<DiagnosticsWriteResult> {
  if (!isAbsolute(directory)) return refuse(DIAGNOSTICS_WRITE_CODE.DIRECTORY_INVALID);
  const name = fileName ?? createDiagnosticsFileName(snapshot.generatedAt);
  if (!FILE_NAME.test(name)) return refuse(DIAGNOSTICS_WRITE_CODE.FILE_NAME_INVALID);
  const content = readOr(() => serializeDiagnosticsJson(snapshot, sanitizeOptions), null);
  if (content === null) return refuse(DIAGNOSTICS_WRITE_CODE.SERIALIZE_FAILED);

  const filePath = join(directory, name);
  const temporary = join(directory, `.${name}.${process.pid}.${randomBytes(4).toString('hex')}.tmp`);
  try {
    await fsModule.writeFile(temporary, content, { encoding: 'utf8', mode: DIAGNOSTICS_FILE_MODE, flag: 'wx' });
    await publish(fsModule, temporary, filePath);
    return { ok: true, code: DIAGNOSTICS_WRITE_CODE.WRITTEN, filePath, bytes: Buffer.byteLength(content) };
  } catch (error) {
    return refuse(DIAGNOSTICS_WRITE_CODE[errorCode(error) === 'EEXIST' ? 'FILE_EXISTS' : 'WRITE_FAILED']);
  } finally {
    await Promise.allSettled([fsModule.unlink(temporary)]);
  }
}

function serializeDiagnosticsJson(snapshot: JsonRecord, sanitizeOptions?: SanitizeOptions): string {
  const sanitized = sanitizeDiagnostics(snapshot, { ...DIAGNOSTICS_SANITIZE_OPTIONS, ...sanitizeOptions });
  return `${JSON.stringify(sanitized, null, 2)}\n`;
}

function createDiagnosticsFileName(generatedAt: unknown): string {
  const stamp = toIsoTime(generatedAt)?.replace(/\.\d+/, '').replaceAll(':', '-');
  return `${DIAGNOSTICS_FILE_PREFIX}-${stamp ?? 'unknown-time'}.json`;
}

/** Unlike a rename, a link fails where the name is taken. */
async function publish(files: FileSystem, temporary: string, filePath: string): Promise<void> {
  try {
    await files.link(temporary, filePath);
  } catch (error) {
    if (!NO_HARD_LINKS.includes(errorCode(error) ?? '')) throw error;
    await files.copyFile(temporary, filePath, constants.COPYFILE_EXCL).catch(async (failure) => {
      if (errorCode(failure) !== 'EEXIST') await Promise.allSettled([files.unlink(filePath)]);
      throw failure;
    });
  }
}

function refuse(code: WriteCode): DiagnosticsWriteResult {
  return { ok: false, code, filePath: null, bytes: null };
}
