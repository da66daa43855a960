import { stripVTControlCharacters } from 'node:util';
import { getAppDataRootDecision } from '../../modules/storage/appDataRoot.ts';
import { isSamePathOrInside } from '../../modules/storage/paths.ts';
import { CodedError, safeErrorMessage } from '../../utils/errors.ts';
import type { PageEnd } from './pageEnd.ts';

export type BrowserFailureCode =
  | 'browser-already-started'
  | 'browser-start-stopped'
  | 'browser-missing'
  | 'browser-profile-in-use'
  | 'browser-profile-locked'
  | 'browser-profile-unwritable'
  | 'browser-without-display'
  | 'browser-without-sandbox'
  | 'browser-launch-failed'
  | 'browser-closed'
  | 'browser-gone';

type KnownFailure = { sign: RegExp; code: BrowserFailureCode; message: string };

export const PROFILE_IN_USE =
  'The browser profile is in use by another process. Close that browser, or the bot it belongs to, first.';

const KNOWN: readonly KnownFailure[] = [
  {
    sign: /executable doesn't exist|spawn \S+ (ENOENT|EACCES)/i,
    code: 'browser-missing',
    message: 'No browser was found to play with. Install Chromium, Chrome or Edge, or name one in TALOVEN_BROWSER.',
  },
  { sign: /existing browser session/, code: 'browser-profile-in-use', message: PROFILE_IN_USE },
  {
    // A browser that was ended by force leaves its lock behind, and this computer may have had another name then.
    sign: /in use by another \S+ process .* on another computer/,
    code: 'browser-profile-locked',
    message:
      'The browser profile is locked by another computer, or by this one under an earlier name. If no browser uses it ' +
      'there, delete the file SingletonLock in its folder, under "profiles" in the data folder.',
  },
  {
    sign: /No usable sandbox|Chromium sandboxing failed/,
    code: 'browser-without-sandbox',
    message: "The browser has no usable sandbox. Install Chromium, Chrome or Edge from your system's own packages.",
  },
  {
    sign: /Missing X server|without having a XServer/,
    code: 'browser-without-display',
    message: 'There is no display to open the browser on.',
  },
];

/** As the browser says it: "Failed to create …/SingletonLock: Permission denied (13)". */
const WRITE_FAILURE = /Failed to create .+: (.+) \(\d+\)/;
/** The browser's own last word, and that of Ubuntu's command in place of a browser that isn't installed. */
const ENDING = /:FATAL:|requires the \S+ snap to be installed/;
/** It looks at the machine after a crash, and complains of what it doesn't find. */
const CRASH_REPORTER = '/crashpad/';
/** As in "[7:7:1229/081541.696773:FATAL:setuid_sandbox_host.cc:172] ". */
const LOG_PREFIX = /^\[[\d:/.]+:[A-Z]+:\S+\] /;

export function browserFailure(code: BrowserFailureCode, message: string, cause?: unknown): CodedError {
  return new CodedError(code, message, { cause });
}

export function explainEnd(end: PageEnd): CodedError {
  return end === 'closed'
    ? browserFailure('browser-closed', "The game's window was closed")
    : browserFailure('browser-gone', 'The browser has crashed');
}

/** As after one start with sudo. */
export function profileUnwritable(folder: string, cause: unknown): CodedError {
  const why = WRITE_FAILURE.exec(String(cause))?.[1] ?? safeErrorMessage(cause)?.split(/[,\n]/)[0];
  const { root } = getAppDataRootDecision();
  const foreign = isSamePathOrInside(folder, root) ? root : folder;
  const message =
    `The browser profile in ${folder} can't be written (${why}). If it belongs to another user, as after a start with ` +
    `sudo, take it back with: sudo chown -R $USER "${foreign}"`;
  return browserFailure('browser-profile-unwritable', message, cause);
}

/** Names what kept a browser from starting, in words for the owner. */
export function explainLaunchFailure(error: unknown, profileFolder: string): CodedError {
  const report = String(error);
  // Whether another browser uses it was asked before.
  if (report.includes('ProcessSingleton')) return profileUnwritable(profileFolder, error);
  const known = KNOWN.find(({ sign }) => sign.test(report));
  if (known) return browserFailure(known.code, known.message, error);
  return browserFailure('browser-launch-failed', `The browser could not be started: ${lastWords(error)}`, error);
}

/**
 * What the browser itself said of its end, or last, else the first line of the error: the rest is its long command line.
 */
function lastWords(error: unknown): string {
  const lines = [...stripVTControlCharacters(String(error)).matchAll(/\[err\] (.+)/g)].map(([, line = '']) => line);
  const said = lines.find((line) => ENDING.test(line)) ?? lines.findLast((line) => !line.includes(CRASH_REPORTER));
  return said?.replace(LOG_PREFIX, '') ?? safeErrorMessage(error)?.split('\n')[0] ?? 'unknown error';
}
