/*
 * Fetches the manifest as text within limits of time and size, and turns whatever goes wrong into
 * a code. The origin is judged first, then the status, and the body is read only when both are
 * right.
 */
import { readBoundedBytes } from '../../utils/boundedBody.ts';
import { fetchFromFeed, isFromElsewhere } from './engines/feedRequest.ts';
import { UPDATE_MANIFEST_CODE, UPDATE_MANIFEST_MAX_BYTES } from './plan/manifestEnvelope.ts';

/** Never fails; the text is not looked at. */
export type FetchManifest = (manifestUrl: string) => Promise<{ ok: true; text: string } | { ok: false; code: string }>;

const UPDATE_FETCH_CODE = {
  NETWORK_UNAVAILABLE: 'update-network-unavailable',
  REDIRECT_REFUSED: 'update-feed-redirect-refused',
  NOT_FOUND: 'update-manifest-not-found',
  HTTP_ERROR: 'update-feed-http-error',
  TOO_LARGE: UPDATE_MANIFEST_CODE.TOO_LARGE,
} as const;

const DEFAULT_MANIFEST_FETCH_TIMEOUT_MS = 20_000;

export function createUpdateManifestFetcher({
  fetchImpl,
  timeoutMs = DEFAULT_MANIFEST_FETCH_TIMEOUT_MS,
}: {
  fetchImpl: typeof fetch;
  timeoutMs?: number;
}): { fetchManifest: FetchManifest } {
  const fail = (why: keyof typeof UPDATE_FETCH_CODE) => ({ ok: false, code: UPDATE_FETCH_CODE[why] }) as const;

  return {
    async fetchManifest(manifestUrl) {
      try {
        const response = await fetchFromFeed(fetchImpl, manifestUrl, timeoutMs);
        // Comes before the status, so that even a 404 from another origin is reported as a refused
        // redirect.
        if (isFromElsewhere(response, manifestUrl)) return fail('REDIRECT_REFUSED');
        if (!response.ok) return fail(response.status === 404 ? 'NOT_FOUND' : 'HTTP_ERROR');
        // No bytes means that the body went over the limit; an oversized manifest is never passed
        // on in part.
        const bytes = await readBoundedBytes(response, UPDATE_MANIFEST_MAX_BYTES);
        return bytes ? { ok: true, text: bytes.toString('utf8') } : fail('TOO_LARGE');
      } catch {
        // A timeout or a connection lost in the middle of the body ends here too, so callers need
        // no catch of their own.
        return fail('NETWORK_UNAVAILABLE');
      }
    },
  };
}
