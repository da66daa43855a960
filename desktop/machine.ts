import { readPorts } from '../src/control-server/ports.ts';
import { CodedError } from '../src/utils/errors.ts';
import { findBrowser } from './findBrowser.mjs';

/** Brings a browser where none is found, and answers it; null when it can't. */
export type InstallBrowser = () => string | null;

/** Answers the browser to play with. What the environment names wrongly is refused, never replaced. */
export function checkMachine(env: NodeJS.ProcessEnv, installBrowser?: InstallBrowser): { browserPath: string } {
  readPorts(env);
  const { TALOVEN_BROWSER: named } = env;
  const browserPath = findBrowser(env) ?? (named ? null : installBrowser?.());
  if (browserPath) return { browserPath };
  throw new CodedError(
    'browser-missing',
    named
      ? `TALOVEN_BROWSER names "${named}", which is no program on this machine`
      : 'no Chromium, Chrome or Edge found: install one, or name it in TALOVEN_BROWSER',
  );
}
