import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { isNonEmptyText, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { unsupportedFields } from './recordFields.ts';

export type ReasonDetails = Readonly<JsonRecord>;

/** Why something happened to a task, or what proves it, as a caller states it. */
export type ReasonLike = {
  readonly code: string;
  readonly details?: ReasonDetails;
  readonly source?: ReasonDetails | string;
};

/** The same as a task keeps it. */
export type NormalizedReason = {
  readonly code: string;
  readonly details: ReasonDetails;
  readonly source: ReasonDetails | string | null;
};

const REASON_LIKE_FIELDS = ['code', 'details', 'source'];

export function isReasonLike(value: unknown): value is ReasonLike {
  return (
    isValidReasonLikeShape(value) &&
    unsupportedFields(value, REASON_LIKE_FIELDS).length === 0 &&
    (value.source === undefined || typeof value.source === 'string' || isRecord(value.source)) &&
    readOr(() => JSON.stringify(value), null) !== null
  );
}

/** The looser test of outcomes and evidence in a journal, which may carry further fields. */
export function isValidReasonLikeShape(value: unknown): value is JsonRecord & ReasonLike {
  return isRecord(value) && isNonEmptyText(value.code) && (value.details === undefined || isRecord(value.details));
}

export function normalizeReasonLike(reason: ReasonLike | null | undefined): NormalizedReason | null {
  return reason ? jsonCopy({ code: reason.code, details: reason.details ?? {}, source: reason.source ?? null }) : null;
}

export function isSameReasonLike(a: NormalizedReason | null, b: NormalizedReason | null): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
