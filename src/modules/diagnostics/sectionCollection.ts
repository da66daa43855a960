/*
 * Turns collectors and local readers into section records that say whether they are available, and
 * gathers failures in one list shared by the whole collection. An asynchronous section first runs
 * its collector against a timer and then goes through the reader; a local one goes to the reader
 * at once. The error list is live, so it is complete only after the pending sections have been
 * awaited.
 */
import { asRecord, asText, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { systemTimers } from '../../utils/timeSource.ts';
import {
  DIAGNOSTICS_ERROR_CODE,
  DIAGNOSTICS_LIMITS,
  type DiagnosticsSection,
  UNAVAILABLE_CODE,
} from './diagnosticsFormat.ts';
import type { SanitizeOptions } from './sanitizer/options.ts';
import { sanitizeDiagnosticsString } from './sanitizer/sanitizeText.ts';
import type { SectionReader } from './stateSections.ts';

/** Answers what a section is made from, at once or later. */
export type Collector = () => unknown;

/** Gathers the sections of one snapshot. One that fails is marked, and costs the others nothing. */
export type SectionCollection = {
  collect(
    section: DiagnosticsSection,
    collector: Collector | null | undefined,
    read: SectionReader,
  ): Promise<JsonRecord>;
  readLocal(section: DiagnosticsSection, read: () => JsonRecord): JsonRecord;
  readonly errors: readonly Problem[];
};

type Problem = { section: DiagnosticsSection; code: string; message: string | null };
type Outcome = { state: 'ok'; answer: unknown } | { state: 'failed'; failure: unknown } | { state: 'timeout' };

const { SECTION_NOT_PROVIDED, COLLECTOR_TIMEOUT, SECTION_MALFORMED } = DIAGNOSTICS_ERROR_CODE;

export function createSectionCollection(timeoutMs: number, hidden: SanitizeOptions): SectionCollection {
  const errors: Problem[] = [];

  return {
    errors,
    readLocal: (section, read) => shape(section, read, UNAVAILABLE_CODE[section]),
    async collect(section, collector, read) {
      // A section without a collector is marked in its record but adds nothing to the error list.
      if (!collector) return { available: false, code: SECTION_NOT_PROVIDED };
      const outcome = await runCollector(collector, timeoutMs);
      if (outcome.state === 'timeout') return fail(section, COLLECTOR_TIMEOUT);
      if (outcome.state === 'failed') return fail(section, UNAVAILABLE_CODE[section], outcome.failure);
      // The reader runs inside shape, so a throw and a null answer both count as malformed.
      return shape(section, () => read(outcome.answer), SECTION_MALFORMED);
    },
  };

  function shape(section: DiagnosticsSection, read: () => JsonRecord | null, failureCode: string): JsonRecord {
    try {
      const members = read();
      return members ? { available: true, ...members } : fail(section, failureCode);
    } catch (failure) {
      return fail(section, failureCode, failure);
    }
  }

  function fail(section: DiagnosticsSection, code: string, failure: unknown = null): JsonRecord {
    errors.push({ section, code, message: failure === null ? null : messageOf(failure) });
    // The record gets the section's general code, while the list keeps the precise one: after a
    // timeout only the list says so.
    return { available: false, code: UNAVAILABLE_CODE[section] };
  }

  /** Cut only after it was sanitised: half a secret is not found. */
  function messageOf(failure: unknown): string {
    // String() itself can throw, for example on an object without a prototype, hence the fallback
    // text.
    const message = readOr(() => asText(asRecord(failure)?.message) ?? String(failure), 'unreadable error');
    return sanitizeDiagnosticsString(message, { ...hidden, maxStringLength: DIAGNOSTICS_LIMITS.maxErrorMessageLength });
  }
}

/** One that is late is left to itself, and keeps no process alive. */
function runCollector(collector: Collector, timeoutMs: number): Promise<Outcome> {
  return new Promise((resolve) => {
    // A promise settles once, so an answer that comes after the timeout changes nothing.
    const timer = systemTimers.setTimer(() => resolve({ state: 'timeout' }), timeoutMs).unref();
    const settle = (outcome: Outcome) => {
      systemTimers.clearTimer(timer);
      resolve(outcome);
    };
    // Calling the collector inside then() turns a synchronous throw into a rejection, which ends
    // as the "failed" outcome. The timer is set first, so it also covers the start.
    Promise.resolve()
      .then(() => collector())
      .then(
        (answer) => settle({ state: 'ok', answer }),
        (failure) => settle({ state: 'failed', failure }),
      );
  });
}
