import { CodedError } from '../errors.ts';
import { inTime } from '../inTime.ts';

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
