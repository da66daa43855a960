/** One run at a time: whoever asks while it is under way gets the same answer. */
export type SingleFlight<T> = {
  run(): Promise<T>;
  isRunning(): boolean;
};

export function singleFlight<T>(operation: () => Promise<T>): SingleFlight<T> {
  let running: Promise<T> | null = null;

  return {
    isRunning: () => running !== null,
    run() {
      running ??= start().finally(() => {
        running = null;
      });
      return running;
    },
  };

  async function start(): Promise<T> {
    return operation();
  }
}
