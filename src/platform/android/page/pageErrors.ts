/*
 * Holds the error codes, the common failures and the time-out rule that the page modules share.
 * The functions only build errors; the caller throws them or rejects with them.
 */
import { CodedError } from '../../../utils/errors.ts';

export const PAGE_ERROR_CODE = {
  UNSUPPORTED: 'android-adapter-unsupported',
  TIMEOUT: 'android-page-timeout',
  CLOSED: 'android-page-closed',
  CRASHED: 'android-page-crashed',
  NAVIGATION_REFUSED: 'android-navigation-refused',
  NAVIGATION_FAILED: 'android-navigation-failed',
  BAD_ANSWER: 'android-page-answer-malformed',
  BACKGROUND_CONTROL: 'android-background-control-failed',
} as const;

/**
 * Applies only when no timeout is given: `limitOf` makes 30000 of undefined and infinity of 0, and
 * leaves 200 as it is.
 */
const DEFAULT_WAIT_MS = 30_000;

/** As on the desktop, a time-out of 0 is no limit. */
export const limitOf = (timeout: number = DEFAULT_WAIT_MS): number => timeout || Number.POSITIVE_INFINITY;

export const timedOut = (what: string, limitMs: number): CodedError =>
  new CodedError(PAGE_ERROR_CODE.TIMEOUT, `Timeout ${limitMs}ms exceeded waiting for ${what}`);

export const pageClosed = (): CodedError => new CodedError(PAGE_ERROR_CODE.CLOSED, 'The game page has been closed');

export const unsupported = (what: string): CodedError =>
  new CodedError(PAGE_ERROR_CODE.UNSUPPORTED, `The Android page does not support ${what}`);
