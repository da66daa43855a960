/** It did not work, and `reason` says why. */
export type Failure = { success: false; reason: string };

export function failure(reason: string): Failure {
  return { success: false, reason };
}

/** It was not done, and `code` says why. */
export function refusal<Code extends string>(code: Code): { ok: false; code: Code } {
  return { ok: false, code };
}
