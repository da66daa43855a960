export type Generation = ReturnType<typeof createGeneration>;

/** The device has left its workspace, or that has changed its members, while an answer was awaited. */
export class WorkspaceChangedError extends Error {}

/** Keeps what was asked of one workspace from acting on the next. */
export function createGeneration() {
  let current = 0;

  return {
    raise(): void {
      current += 1;
    },
    /** Fails when the generation was raised before the step had ended. */
    async within<T>(step: Promise<T>): Promise<T> {
      const askedIn = current;
      const answer = await step;
      if (askedIn !== current) throw new WorkspaceChangedError();
      return answer;
    },
  };
}
