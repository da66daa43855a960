import { type LogLevel, logStore } from './logStore.ts';

const LEVELS = { log: 'info', info: 'info', warn: 'warn', error: 'error', debug: 'debug' } as const satisfies {
  [method: string]: LogLevel;
};

type Method = keyof typeof LEVELS;

/** Begins the few lines that are meant for whoever started the program. */
const TO_THE_OWNER = 'taloven:';

let uninstall: (() => void) | null = null;

/** Keeps every line of the console in the log store; it prints as before, where that can't stop the program. */
export function installConsoleCapture(): () => void {
  uninstall ??= capture();
  return uninstall;
}

function capture(): () => void {
  const { log, info, warn, error, debug } = console;
  const printing = { log, info, warn, error, debug };
  // A click into a Windows console selects text, and whoever prints then stands still until a key is pressed.
  const printsAll = process.platform !== 'win32' || !process.stdout.isTTY;

  for (const method of Object.keys(LEVELS) as Method[]) {
    console[method] = (...parts: unknown[]) => {
      if (printsAll || method === 'error' || String(parts[0]).startsWith(TO_THE_OWNER)) printing[method](...parts);
      logStore.append(LEVELS[method], parts.map(asLogText).join(' '));
    };
  }

  return () => {
    Object.assign(console, printing);
    uninstall = null;
  };
}

function asLogText(part: unknown): string {
  if (typeof part === 'string') return part;
  if (part instanceof Error) return part.message;
  try {
    return JSON.stringify(part) ?? String(part);
  } catch {
    return String(part);
  }
}
