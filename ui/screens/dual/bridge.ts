export type BridgeFailure = { ok: false; code: 'dual-bridge-unavailable' | 'dual-timeout' | 'dual-response-invalid' };

export const DUAL_VIEW_TIMEOUT_MS = 20_000;
/** For what may wait for the owner's yes, for the bot to stop, or for several requests. */
export const DUAL_VIEW_LIFECYCLE_TIMEOUT_MS = 240_000;

/** Never fails and never hangs. An operation that comes too late is not cancelled; only its answer is dropped. */
export function callDualBridge<Answer extends object>(
  call: () => Promise<Answer>,
  timeoutMs: number = DUAL_VIEW_TIMEOUT_MS,
): Promise<Answer | BridgeFailure> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve({ ok: false, code: 'dual-timeout' }), timeoutMs);
    void answerOf(call).then((answer) => {
      clearTimeout(timer);
      resolve(answer);
    });
  });
}

async function answerOf<Answer extends object>(call: () => Promise<Answer>): Promise<Answer | BridgeFailure> {
  try {
    const answer = await call();
    const isRecord = typeof answer === 'object' && answer !== null && !Array.isArray(answer);
    return isRecord ? answer : { ok: false, code: 'dual-response-invalid' };
  } catch {
    return { ok: false, code: 'dual-bridge-unavailable' };
  }
}
