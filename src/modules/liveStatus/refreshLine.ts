/** What a refresh is asked to do besides reading the page. */
export type RefreshRequest = {
  trigger: string;
  targetVillageId: string | null;
  /** Whether the page may be switched to that village first. */
  allowSwitch: boolean;
  /** The owner's own pick of a village. */
  userInitiated: boolean;
};

/** One read at a time, and at most one more that waits: quick picks of three villages read only the last of them. */
export type RefreshLine<Result> = {
  refresh(request: RefreshRequest): Promise<Result>;
  isRunning(): boolean;
  /** Resolves when the read under way has ended. */
  whenRead(): Promise<void>;
};

type Turn = { request: RefreshRequest };

/** The read itself must not reject. */
export function createRefreshLine<Result>(read: (request: RefreshRequest) => Promise<Result>): RefreshLine<Result> {
  let running: (Turn & { result: Promise<Result> }) | null = null;
  let waiting: { turn: Turn; result: Promise<Result> } | null = null;

  return {
    refresh(request) {
      if (!running) return start(request);
      if (!waiting) {
        if (covers(running.request, request)) return running.result;
        const turn = { request };
        waiting = { turn, result: startAfterRunning(turn) };
      } else if (replaces(waiting.turn.request, request)) {
        waiting.turn.request = request;
      }
      return waiting.result;
    },
    isRunning: () => running !== null,
    async whenRead() {
      await running?.result;
    },
  };

  function start(request: RefreshRequest): Promise<Result> {
    const result = read(request).finally(() => {
      running = null;
    });
    running = { request, result };
    return result;
  }

  async function startAfterRunning(turn: Turn): Promise<Result> {
    while (running) await running.result;
    waiting = null;
    return start(turn.request);
  }
}

/** Whether the read under way answers the request as well. */
function covers(running: RefreshRequest, asked: RefreshRequest): boolean {
  if (asked.userInitiated && !running.userInitiated) return false;
  return !asked.allowSwitch || (running.allowSwitch && running.targetVillageId === asked.targetVillageId);
}

/** The latest request counts; what the owner picked gives way only to his next pick. */
function replaces(waiting: RefreshRequest, asked: RefreshRequest): boolean {
  if (waiting.userInitiated && !asked.userInitiated) return false;
  return asked.allowSwitch || !waiting.allowSwitch;
}
