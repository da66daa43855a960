import { CodedError } from '../errors.ts';

type ClickStage = 'visible' | 'scroll' | 'target' | 'move' | 'pre-click' | 'press';

/** The hard limit of one click up to its press. Without a limit it lets everything pass. */
export type Deadline = {
  /** Fails when the time is over. */
  check(): void;
  /** Opens the next stage; fails when the stage before has used up the time. */
  enter(stage: ClickStage): void;
  /** Runs one page operation and gives up on it when the time is over. */
  run<T>(operation: () => Promise<T>): Promise<T>;
  leftMs(): number;
};

export const HUMAN_MOUSE_DEADLINE_EXCEEDED = 'HUMAN_MOUSE_DEADLINE_EXCEEDED';
export const HUMAN_MOUSE_DEADLINE_INVALID = 'HUMAN_MOUSE_DEADLINE_INVALID';

const LONGEST_TIMER_MS = 2 ** 31 - 1;

class DeadlineExceededError extends CodedError {
  readonly stage: ClickStage;

  constructor(stage: ClickStage) {
    super(HUMAN_MOUSE_DEADLINE_EXCEEDED, `The time for the click ran out (${stage}); nothing was pressed.`);
    this.stage = stage;
  }
}

export function startDeadline(deadlineMs?: number): Deadline {
  if (deadlineMs !== undefined && !(Number.isSafeInteger(deadlineMs) && deadlineMs >= 1)) {
    throw new CodedError(
      HUMAN_MOUSE_DEADLINE_INVALID,
      `A click deadline is a whole number of 1 or more, not ${deadlineMs}; nothing was pressed.`,
    );
  }
  const endsAt = performance.now() + (deadlineMs ?? Number.POSITIVE_INFINITY);
  let current: ClickStage = 'visible';

  const leftMs = () => endsAt - performance.now();
  const check = () => {
    if (leftMs() <= 0) throw new DeadlineExceededError(current);
  };

  return {
    leftMs,
    check,
    enter(stage) {
      check();
      current = stage;
    },
    async run(operation) {
      check();
      if (deadlineMs === undefined) return operation();
      try {
        return await inTime(operation(), leftMs(), () => new DeadlineExceededError(current));
      } catch (error) {
        check();
        throw error;
      }
    },
  };
}

/** Waits for a promise no longer than the limit; whatever it still does afterwards is ignored. */
export async function inTime<T>(promise: Promise<T>, limitMs: number, failure: () => Error): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const over = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(failure()), Math.min(limitMs, LONGEST_TIMER_MS));
  });
  try {
    return await Promise.race([promise, over]);
  } finally {
    clearTimeout(timer);
  }
}
