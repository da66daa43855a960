/** Strict: only the head of the queue is worked on. Flexible: the first task that can be done. */
const BUILD_QUEUE_ORDER_MODE = { STRICT: 'strict', FLEXIBLE: 'flexible' } as const;

export type BuildQueueOrderMode = (typeof BUILD_QUEUE_ORDER_MODE)[keyof typeof BUILD_QUEUE_ORDER_MODE];

export const DEFAULT_BUILD_QUEUE_ORDER_MODE = BUILD_QUEUE_ORDER_MODE.STRICT;

export function isBuildQueueOrderMode(value: unknown): value is BuildQueueOrderMode {
  return value === BUILD_QUEUE_ORDER_MODE.STRICT || value === BUILD_QUEUE_ORDER_MODE.FLEXIBLE;
}
