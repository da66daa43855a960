import { letGo } from './letGo.ts';

/** Something that repeats only while somebody looks. */
export type Poll = {
  /** Starts or stops it; one that runs is never started twice. */
  keepRunning(isWanted: boolean): void;
};

export function createPoll(everyMs: number, run: () => unknown): Poll {
  let timer: number | null = null;

  return {
    keepRunning(isWanted) {
      if (isWanted === (timer !== null)) return;
      if (timer !== null) window.clearInterval(timer);
      timer = isWanted ? window.setInterval(() => letGo(Promise.resolve().then(run)), everyMs) : null;
    },
  };
}
