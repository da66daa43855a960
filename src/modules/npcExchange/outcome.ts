/** How one step has ended; a failure says why in words for the log. */
export type Outcome<Found = unknown> = ({ success: true } & Found) | Failure;

export type Failure = { success: false; reason: string };

export const DONE = { success: true } as const;

export function failure(reason: string): Failure {
  return { success: false, reason };
}
