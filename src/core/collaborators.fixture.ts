/*
 * Lets tests run without real page reservations or health records.
 */
import type { ModuleHealthRecorder } from './moduleHealth.ts';
import type { PageHoldCheck } from './reservationGate.ts';

/** No dodge is ever planned. */
export const NEVER_RESERVED: PageHoldCheck = () => ({ deferred: false, expectedHoldMs: 0, reservation: null });

/**
 * Answers true to each call and keeps nothing.
 */
export const UNRECORDED_HEALTH: ModuleHealthRecorder = {
  beginCycle: () => true,
  endCycle: () => true,
  recordOk: () => true,
  recordError: () => true,
};
