import { ChildProcess } from 'node:child_process';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { isRecord } from '../../utils/readers.ts';

/** The process of a browser that this program starts. */
export type BrowserProcess = {
  /** Resolves once it has run and ended, in whatever way. */
  exited: Promise<void>;
  /** Ends it by force, with everything it started; also one that is only about to start. */
  end(): Promise<void>;
  /** To be called when the start is over: the process is known by then, or there is none. */
  stopWatching(): void;
};

const CHANNEL = 'child_process';

/** Catches the process of the browser about to start on a profile; the automation library keeps it to itself. */
export function watchForBrowserProcess(profileFolder: string): BrowserProcess {
  let browser: ChildProcess | null = null;
  let isUnwanted = false;
  let noteExit = () => {};
  const exited = new Promise<void>((resolve) => {
    noteExit = resolve;
  });

  const noteStart = (message: unknown) => {
    const started = isRecord(message) ? message.process : null;
    if (!(started instanceof ChildProcess)) return;
    // It is announced before it has its command line.
    started.once('spawn', () => {
      if (!started.spawnargs.includes(`--user-data-dir=${profileFolder}`)) return;
      browser = started.once('exit', noteExit);
      if (isUnwanted) killTree(started);
    });
  };
  subscribe(CHANNEL, noteStart);

  return {
    exited,
    stopWatching: () => unsubscribe(CHANNEL, noteStart),
    async end() {
      isUnwanted = true;
      if (!browser) return;
      killTree(browser);
      await exited;
    },
  };
}

function killTree(browser: ChildProcess): void {
  try {
    // Outside Windows the browser leads a process group, which may outlive it; on Windows its helpers end with it.
    if (process.platform === 'win32' || browser.pid === undefined) browser.kill('SIGKILL');
    else process.kill(-browser.pid, 'SIGKILL');
  } catch {
    // Nothing of it is left.
  }
}
