import type { GameSession } from '../modules/session/gameSession.ts';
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
  /** The same without the owner's doing: a login that was refused is not made again. */
  startAgain(): Promise<Status>;
  /** The reason is that of a stop which nobody wanted; it stays with the stopped bot. */
  stop(reason?: string | null): Promise<Status>;
  getStatus(): Status;
  heedFailures: BotRun['heedFailures'];
  /** When the troops that leave next will need the bot, in milliseconds since the epoch; Infinity while none are to leave. */
  getNextDeparture(): number;
  /** Whether this device has let go of the game, its browser included. */
  isBotFullyStopped(): boolean;
};

export type BotApplicationDeps<Status> = {
  runtimeState: RuntimeState;
  run: Pick<BotRun, 'start' | 'end' | 'heedFailures'>;
  browser: Pick<BrowserRuntime, 'isStarted'>;
  session: Pick<GameSession, 'allowAnotherLogin'>;
  getStatus: () => Status;
  getNextDeparture: () => number;
  /** Before a start that the owner wants. */
  onOwnerStart: () => void;
};

export function createBotApplication<Status>({
  runtimeState,
  run,
  browser,
  session,
  getStatus,
  getNextDeparture,
  onOwnerStart,
}: BotApplicationDeps<Status>): BotApplication<Status> {
  const { getLifecycleState, moveTo } = runtimeState;
  let stopReason: string | null = null;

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
    if (isOver) moveTo('stopped', stopReason);
    else fail(`The bot did not stop within ${SHUTDOWN_LIMIT_MS}ms; its browser was closed.`);
  });

  return {
    getStatus,
    getNextDeparture,
    heedFailures: run.heedFailures,
    startAgain,
    async start() {
      if (getLifecycleState() !== 'running') {
        session.allowAnotherLogin();
        onOwnerStart();
      }
      return startAgain();
    },
    async stop(reason = null) {
      // Somebody who wants it to stop has the last word.
      stopReason = stopping.isRunning() ? stopReason && reason : reason;
      if (getLifecycleState() !== 'stopped') await stopping.run();
      else if (reason === null) runtimeState.forgetStateReason();
      return getStatus();
    },
    isBotFullyStopped: () => !browser.isStarted() && !['starting', 'running', 'stopping'].includes(getLifecycleState()),
  };

  async function startAgain(): Promise<Status> {
    if (getLifecycleState() === 'stopping') throw new Error('Cannot start while the application is stopping.');
    if (starting.isRunning() || getLifecycleState() !== 'running') await starting.run();
    if (stopping.isRunning()) await stopping.run();
    return getStatus();
  }

  function fail(message: string): Error {
    runtimeState.setLastErrorMessage(message);
    // Whoever wanted a stop meanwhile wants no other start.
    moveTo('error', getLifecycleState() === 'starting' ? 'previous-run-not-over' : stopReason);
    return new Error(message);
  }
}
