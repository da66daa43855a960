/*
 * Fetches a release artifact into a part file beside its destination and renames it once its
 * length and SHA-512 digest match the release. The download tells its failures as fault codes
 * instead of throwing. The helpers below it hash, measure and remove files, and find out whether a
 * folder can be written to.
 */
import { createHash } from 'node:crypto';
import { createReadStream, rmSync, statSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { readBoundedBody } from '../../../utils/boundedBody.ts';
import { readOr } from '../../../utils/readOr.ts';
import { replaceFile } from '../../storage/replaceFile.ts';
import type { VerifiedRelease } from '../plan/manifestPayload.ts';
import { fetchFromFeed, isFromElsewhere } from './feedRequest.ts';
import type { EngineHost } from './updateEngine.ts';

export type DownloadFault =
  'DOWNLOAD_FAILED' | 'DOWNLOAD_REDIRECT_REFUSED' | 'DOWNLOAD_TOO_LARGE' | 'ARTIFACT_INTEGRITY_FAILED';

const DEFAULT_DOWNLOAD_TIMEOUT_MS = 900_000;
const PART_SUFFIX = '.part';
const EXECUTABLE = 0o755;

/** Answers what went wrong, or null. Only a file of the signed length and digest ever gets the path. */
export async function downloadArtifact(
  { fetchImpl, downloadTimeoutMs = DEFAULT_DOWNLOAD_TIMEOUT_MS }: EngineHost,
  { artifactUrl, artifact: { size, sha512 } }: VerifiedRelease,
  path: string,
  onProgress: (percent: number) => void,
): Promise<DownloadFault | null> {
  const part = path + PART_SUFFIX;
  try {
    const response = await fetchFromFeed(fetchImpl, artifactUrl, downloadTimeoutMs);
    // Asked before the status, so an error page from elsewhere is told as a refused redirect, not
    // as a failed download.
    if (isFromElsewhere(response, artifactUrl)) return 'DOWNLOAD_REDIRECT_REFUSED';
    if (!response.ok) return 'DOWNLOAD_FAILED';
    // Opening fails when a part file already exists, which ends in DOWNLOAD_FAILED, so an old one
    // must be gone before the call.
    const file = await open(part, 'wx', EXECUTABLE);
    const written = await readBoundedBody(response, size, async (chunk, total) => {
      await file.writeFile(chunk);
      onProgress((total / size) * 100);
    }).finally(() => file.close());
    if (written === null) return 'DOWNLOAD_TOO_LARGE';
    // The length is compared first, which spares hashing a short file. The digest is taken from
    // the part file on disk, so it covers what was really stored.
    if (written !== size || !(await hasDigest(part, sha512))) return 'ARTIFACT_INTEGRITY_FAILED';
    replaceFile(part, path);
    return null;
  } catch {
    return 'DOWNLOAD_FAILED';
  }
}

export async function computeFileSha512Base64(path: string): Promise<string> {
  const digest = createHash('sha512');
  // Hashes chunk by chunk, so a large artifact is never held in memory as a whole.
  for await (const chunk of createReadStream(path)) digest.update(chunk);
  return digest.digest('base64');
}

export async function hasDigest(path: string, sha512: string): Promise<boolean> {
  // A file that can't be read gives null, which equals no digest, so the answer is false instead
  // of an exception.
  return (await computeFileSha512Base64(path).catch(() => null)) === sha512;
}

/** Null where there is no regular file. */
export function sizeOfFile(path: string): number | null {
  const stats = readOr(() => statSync(path), null);
  return stats?.isFile() ? stats.size : null;
}

/** Tries it out: on Windows the permission bits don't tell. */
export function acceptsNewFile(folder: string, probeName: string): boolean {
  const probe = join(folder, `.taloven-${probeName}-${process.pid}-${Date.now()}`);
  try {
    // The `wx` flag makes the write fail rather than overwrite a file that has the probe's name.
    writeFileSync(probe, '', { flag: 'wx' });
  } catch {
    return false;
  }
  remove(probe);
  return true;
}

/** Answers whether it is gone; what is still in use stays. */
export function remove(path: string): boolean {
  try {
    // With `force`, a path that doesn't exist counts as gone too; `recursive` lets this take whole
    // folders.
    rmSync(path, { recursive: true, force: true, maxRetries: 3 });
    return true;
  } catch {
    return false;
  }
}
