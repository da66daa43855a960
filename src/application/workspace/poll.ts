import { createAlarm } from '../../utils/alarm.ts';

export type Poll = {
  /** The first look is at once. Answers false when it was started already. */
  start(): boolean;
  stop(): void;
  /** After a look that somebody else has asked for. */
  schedule(): void;
};

/** One look after the other, each a pause after the last has ended. */
export function createPoll(look: () => Promise<unknown>, nextDelayMs: () => number): Poll {
  const alarm = createAlarm();
  let isStarted = false;

  const ring = () => look().finally(schedule);

  return {
    schedule,
    start() {
      if (isStarted) return false;
      isStarted = true;
      alarm.set(0, ring);
      return true;
    },
    stop() {
      isStarted = false;
      alarm.cancel();
    },
  };

  function schedule(): void {
    if (isStarted) alarm.set(nextDelayMs(), ring);
  }
}
