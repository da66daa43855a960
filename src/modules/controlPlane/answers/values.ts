import { asFilledText, asInteger, isRecord, type JsonRecord, type Reader, within } from '../../../utils/readers.ts';

const IDENTIFIER_PATTERN = /^[A-Za-z0-9_-]{1,128}$/;
const MAX_NAME_LENGTH = 120;
const MAX_TIMESTAMP_LENGTH = 64;

/** An id that the control plane has minted. */
export const asIdentifier: Reader<string> = (raw) =>
  typeof raw === 'string' && IDENTIFIER_PATTERN.test(raw) ? raw : null;

export const asName: Reader<string> = (raw) => asFilledText(raw)?.slice(0, MAX_NAME_LENGTH) ?? null;

/** The text itself, when it names a time. */
export const asTimestamp: Reader<string> = (raw) =>
  typeof raw === 'string' && raw.length <= MAX_TIMESTAMP_LENGTH && !Number.isNaN(Date.parse(raw)) ? raw : null;

export const asCount: Reader<number> = within(0, Number.MAX_SAFE_INTEGER, asInteger);

/** The body of an answer that calls itself a success. */
export const asSuccess: Reader<JsonRecord> = (raw) => (isRecord(raw) && raw.ok === true ? raw : null);

/** Those of a list's first records that read; a bad one costs only itself. */
export function readRecords<T>(raw: unknown, most: number, read: (source: JsonRecord) => T | null): readonly T[] {
  const sources = Array.isArray(raw) ? raw.filter(isRecord).slice(0, most) : [];
  return Object.freeze(sources.map(read).filter((record) => record !== null));
}

/** Who wrote a shared record last. */
export function readLastUpdate({ updatedAt, updatedByMemberId, updatedByDeviceId }: JsonRecord) {
  return {
    updatedAt: asTimestamp(updatedAt),
    updatedByMemberId: asIdentifier(updatedByMemberId),
    updatedByDeviceId: asIdentifier(updatedByDeviceId),
  };
}
