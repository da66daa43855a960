import type { Failure } from '../../utils/results.ts';

/** How one step has ended; a failure says why in words for the log. */
export type Outcome<Found = unknown> = ({ success: true } & Found) | Failure;

export const DONE = { success: true } as const;
