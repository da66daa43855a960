import { type LogLevel, logStore } from './logStore.ts';

const LEVELS = { log: 'info', info: 'info', warn: 'warn', error: 'error', debug: 'debug' } as const satisfies {
  [method: string]: LogLevel;
};

type Method = keyof typeof LEVELS;

let uninstall: (() => void) | null = null;

/** Keeps every line of the console in the log store; it prints as before. Answers the function that ends this. */
export function installConsoleCapture(): () => void {
  uninstall ??= capture();
  return uninstall;
}

function capture(): () => void {
  const { log, info, warn, error, debug } = console;
  const printing = { log, info, warn, error, debug };

  for (const method of Object.keys(LEVELS) as Method[]) {
    console[method] = (...parts: unknown[]) => {
      printing[method](...parts);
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
