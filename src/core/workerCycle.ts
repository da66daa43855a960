/** What a module's cycle tells the worker loop. */
export type WorkerCycleResult = {
  action: string;
  reason: string | null;
  /** When to come back; without it the loop draws from the module's interval. */
  nextDelayMs: number | null;
  nextLabel: string | null;
  deferred?: boolean;
  yielded?: boolean;
};

export function createWorkerCycleResult(result: Pick<WorkerCycleResult, 'action'> & Partial<WorkerCycleResult>) {
  return { reason: null, nextDelayMs: null, nextLabel: null, ...result } satisfies WorkerCycleResult;
}
