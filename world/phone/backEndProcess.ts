import { spawn } from 'node:child_process';
import { Duplex } from 'node:stream';
import { eachLine, isGone } from './messages.ts';

/** The way between the app and a back end. */
export type Pipes = { write(text: string): void; close(): void };

export type BackEndProcess = {
  /** All that it has printed, which the app would copy into the system's log. */
  output(): string;
  /** Its exit code; null when it was killed. */
  exited: Promise<number | null>;
  kill(): Promise<unknown>;
};

export type BackEndLaunch = {
  entry: string;
  appData: string;
  /** All of the environment that it sees. */
  env?: NodeJS.ProcessEnv;
  /** Addresses of modules to load before the entry. */
  imports?: string[];
};

const AS_ANDROID = new URL('asAndroid.mjs', import.meta.url).href;

/** Starts the entry as the app does: a process of its own, with one pipe in each direction. */
export function spawnBackEnd(
  { entry, appData, env = {}, imports = [] }: BackEndLaunch,
  receive: (line: string) => void,
): BackEndProcess & { pipes: Pipes } {
  const preloads = [AS_ANDROID, ...imports].flatMap((address) => ['--import', address]);
  const args = [...preloads, entry, `--app-data=${appData}`, '--in=3', '--out=4'];
  const child = spawn(process.execPath, args, { env, stdio: ['ignore', 'pipe', 'pipe', 'pipe', 'pipe'] });
  const [, , , toIt, fromIt] = child.stdio;
  if (!(toIt instanceof Duplex && fromIt instanceof Duplex)) throw new Error('The back end got no pipes');
  const printed: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (chunk) => printed.push(chunk));
  toIt.on('error', isGone);
  eachLine(fromIt, receive).on('error', isGone);
  const exited = new Promise<number | null>((resolve) => child.on('close', resolve));

  return {
    exited,
    output: () => String(Buffer.concat(printed)),
    kill() {
      child.kill('SIGKILL');
      return exited;
    },
    pipes: {
      write: (text) => void toIt.write(text),
      close() {
        toIt.destroy();
        fromIt.destroy();
      },
    },
  };
}
