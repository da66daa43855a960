import { spawn } from 'node:child_process';
import type { SpawnDetached } from './updateEngine.ts';

/** A file that is no program, or one that is broken, has given up by then. */
const FIRST_BREATH_MS = 2_000;

/** A start that fails tells so only later, by an error or by ending at once. */
export const spawnDetached: SpawnDetached = ({ command, args, cwd, env }) =>
  new Promise<boolean>((resolve) => {
    const child = spawn(command, args, { cwd, env, detached: true, stdio: 'ignore' });
    const settle = (hasStarted: boolean) => {
      clearTimeout(timer);
      child.unref();
      resolve(hasStarted);
    };
    const timer = setTimeout(settle, FIRST_BREATH_MS, true);
    child.once('error', () => settle(false)).once('exit', (code) => settle(code === 0));
  }).catch(() => false);
