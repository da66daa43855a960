import { createListeners } from '../utils/listeners.ts';

export type LogLevel = 'info' | 'warn' | 'error' | 'debug';

export type LogEntry = {
  /** Milliseconds since the epoch. */
  readonly timestamp: number;
  readonly level: LogLevel;
  readonly message: string;
};

/** The last lines of the console, for whoever cannot see it. */
export type LogStore = {
  append(level: LogLevel, message: string): void;
  /** Oldest first. */
  getLogHistory(): LogEntry[];
  onLogEntry(listener: (entry: LogEntry) => void): () => void;
};

const KEPT_ENTRIES = 500;

function createLogStore(): LogStore {
  const entries: LogEntry[] = [];
  const listeners = createListeners<[LogEntry]>();

  return {
    getLogHistory: () => [...entries],
    append(level, message) {
      const entry = { timestamp: Date.now(), level, message };
      entries.push(entry);
      if (entries.length > KEPT_ENTRIES) entries.shift();
      listeners.notify(entry);
    },
    onLogEntry(listener) {
      let isListening = false;
      return listeners.add((entry) => {
        // What it logs itself would come back to it without end.
        if (isListening) return;
        isListening = true;
        try {
          listener(entry);
        } finally {
          isListening = false;
        }
      });
    },
  };
}

/** The one log of this process. */
export const logStore = createLogStore();
