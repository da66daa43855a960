import { singleFlight } from '../utils/singleFlight.ts';
import { type BotRun, SHUTDOWN_LIMIT_MS } from './botRun.ts';
import type { BrowserRuntime } from './browser/browserRuntime.ts';
import type { RuntimeState } from './runtimeState.ts';

/** Starts and stops the bot as a whole, whoever asks and however often. */
export type BotApplication<Status> = {
  /**
   * Answers when the bot plays, or when its start has ended otherwise, as the status tells. Fails only while the bot is
   * stopping or when an earlier run can't be ended.
   */
  start(): Promise<Status>;
  stop(): Promise<Status>;
  getStatus(): Status;
  /** Whether this device has let go of the game, its browser included. */
  isBotFullyStopped(): boolean;
};

export type BotApplicationDeps<Status> = {
  runtimeState: RuntimeState;
  run: Pick<BotRun, 'start' | 'end'>;
  browser: Pick<BrowserRuntime, 'isStarted'>;
  getStatus: () => Status;
};

export function createBotApplication<Status>({
  runtimeState,
  run,
  browser,
  getStatus,
}: BotApplicationDeps<Status>): BotApplication<Status> {
  const { getLifecycleState, moveTo } = runtimeState;

  const starting = singleFlight(async () => {
    moveTo('starting');
    if (!(await run.end())) {
      throw fail(`Previous run did not stop within ${SHUTDOWN_LIMIT_MS}ms; start refused.`);
    }
    // It may have been stopped while the earlier run came to its end.
    if (getLifecycleState() === 'starting') await run.start();
  });

  const stopping = singleFlight(async () => {
    moveTo('stopping');
    const isOver = await run.end();
    if (starting.isRunning()) await Promise.allSettled([starting.run()]);
    if (isOver) moveTo('stopped');
    else fail(`The bot did not stop within ${SHUTDOWN_LIMIT_MS}ms; its browser was closed.`);
  });

  return {
    getStatus,
    async start() {
      if (getLifecycleState() === 'stopping') throw new Error('Cannot start while the application is stopping.');
      if (starting.isRunning() || getLifecycleState() !== 'running') await starting.run();
      if (stopping.isRunning()) await stopping.run();
      return getStatus();
    },
    async stop() {
      if (getLifecycleState() !== 'stopped') await stopping.run();
      return getStatus();
    },
    isBotFullyStopped: () => !browser.isStarted() && !['starting', 'running', 'stopping'].includes(getLifecycleState()),
  };

  function fail(message: string): Error {
    runtimeState.setLastErrorMessage(message);
    moveTo('error');
    return new Error(message);
  }
}
