/*
 * Carries out one HTTP exchange and sums it up as a frozen result that names its outcome.
 * `exchange` sends the request under a timer, then `readAnswer` checks the size, parses the JSON
 * and picks up the entity tag. A failure of the fetch or of the reading becomes an outcome without
 * a body instead of an exception. An error status with a readable JSON object still counts as a
 * response, so callers must look at `httpStatus` too.
 */
import { readBoundedBytes } from '../../utils/boundedBody.ts';
import { asRecord, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { systemTimers } from '../../utils/timeSource.ts';

export type ControlPlaneRequest = {
  verb: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** Null when a parameter was refused. */
  path: string | null;
  body?: JsonRecord;
  /** Its own time-out, which no caller changes. */
  timeoutMs?: number;
  /**
   * Replaces the default of 262,144 bytes for the answer's body.
   */
  maxBytes?: number;
  conditional?: { entityTag: string | null; maxDeclaredBytes: number };
};

/** Never an error: those of the HTTP layer can quote the request, and with it the credential. */
export type TransportResult = Readonly<
  | { outcome: 'response'; httpStatus: number; body: JsonRecord; entityTag?: string }
  | { outcome: OutcomeWithoutBody; httpStatus: number | null; body: null }
>;

/**
 * `exchange` takes the URL and the time-out from here and reads neither `path` nor `timeoutMs` of
 * the request, so the caller must have settled both beforehand.
 */
export type Exchange = { url: string; deviceCredential: string; timeoutMs: number; fetchImpl: typeof fetch };

type OutcomeWithoutBody = Exclude<(typeof OUTCOME)[keyof typeof OUTCOME], 'response'>;

export const CONTROL_PLANE_TRANSPORT_OUTCOME = {
  RESPONSE: 'response',
  NETWORK_ERROR: 'network-error',
  TIMEOUT: 'timeout',
  UNREADABLE_RESPONSE: 'unreadable-response',
  NOT_CONFIGURED: 'not-configured',
  REQUEST_INVALID: 'request-invalid',
  NOT_MODIFIED: 'not-modified',
} as const;

const MAX_RESPONSE_BYTES = 262_144;

const OUTCOME = CONTROL_PLANE_TRANSPORT_OUTCOME;
const ENTITY_TAG_MAX_LENGTH = 256;
/**
 * An optional `W/`, then quoted printable ASCII with no space and no quote inside. Line breaks
 * can't match, so a stored tag can't break the header it is put into.
 */
const ENTITY_TAG_PATTERN = /^(W\/)?"[!#-~]*"$/;

/** One request and its answer, whatever the status. */
export async function exchange(request: ControlPlaneRequest, how: Exchange): Promise<TransportResult> {
  const { url, deviceCredential, timeoutMs, fetchImpl } = how;
  const abort = new AbortController();
  const timer = systemTimers.setTimer(() => abort.abort(), timeoutMs);
  // Stays null until the headers arrive, which is how the catch below tells a failed connection
  // from a failed body.
  let httpStatus: number | null = null;
  try {
    const response = await fetchImpl(url, {
      method: request.verb,
      headers: headersOf(request, deviceCredential),
      body: request.body && JSON.stringify(request.body),
      // Following it would hand the credential to whomever it names.
      redirect: 'error',
      signal: abort.signal,
    });
    httpStatus = response.status;
    // The `await` matters: without it a failure while reading would slip past the catch, and the
    // timer would be cleared before the body had arrived.
    return await readAnswer(response, request);
  } catch {
    const failure = httpStatus === null ? OUTCOME.NETWORK_ERROR : OUTCOME.UNREADABLE_RESPONSE;
    // The abort is looked at first, since it surfaces as an ordinary failure. A time-out during
    // the body keeps the status already received, for example 200.
    return withoutBody(abort.signal.aborted ? OUTCOME.TIMEOUT : failure, httpStatus);
  } finally {
    systemTimers.clearTimer(timer);
  }
}

export function withoutBody(outcome: OutcomeWithoutBody, httpStatus: number | null = null): TransportResult {
  return Object.freeze({ outcome, httpStatus, body: null });
}

function headersOf({ body, conditional }: ControlPlaneRequest, deviceCredential: string): Record<string, string> {
  // A malformed tag is left out, so the request then asks for the full answer.
  const entityTag = asEntityTag(conditional?.entityTag);
  return {
    accept: 'application/json',
    ...(body && { 'content-type': 'application/json' }),
    ...(conditional && { 'accept-encoding': 'gzip' }),
    ...(entityTag && { 'if-none-match': entityTag }),
    authorization: `Bearer ${deviceCredential}`,
  };
}

async function readAnswer(response: Response, request: ControlPlaneRequest): Promise<TransportResult> {
  const { conditional, maxBytes = MAX_RESPONSE_BYTES } = request;
  const { status: httpStatus, headers } = response;
  if (conditional) {
    // Must come before the parsing: a 304 has no body and would otherwise end as unreadable.
    if (httpStatus === 304) return withoutBody(OUTCOME.NOT_MODIFIED, httpStatus);
    const declared = headers.get('content-length')?.trim() ?? '0';
    // An absent length counts as 0 and passes, which leaves `maxBytes` as the only bound. Text
    // such as `1e3` or `-5` is refused. The body is cancelled because nobody will read it.
    if (!/^\d{1,16}$/.test(declared) || Number(declared) > conditional.maxDeclaredBytes) {
      await response.body?.cancel().catch(() => {});
      return withoutBody(OUTCOME.UNREADABLE_RESPONSE, httpStatus);
    }
  }
  const bytes = await readBoundedBytes(response, maxBytes);
  const body = bytes && readOr(() => asRecord(JSON.parse(new TextDecoder().decode(bytes))), null);
  // Also reached by an empty body: a 204 comes out as unreadable, with its status kept.
  if (!body) return withoutBody(OUTCOME.UNREADABLE_RESPONSE, httpStatus);
  const entityTag = conditional && asEntityTag(headers.get('etag'));
  return Object.freeze({ outcome: OUTCOME.RESPONSE, httpStatus, body, ...(entityTag && { entityTag }) });
}

function asEntityTag(text: string | null | undefined): string | null {
  return text && text.length <= ENTITY_TAG_MAX_LENGTH && ENTITY_TAG_PATTERN.test(text) ? text : null;
}
