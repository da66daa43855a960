import { existsSync } from 'node:fs';
import { createLogger } from '../../logging/logger.ts';
import { createProblemLog } from '../../logging/problemLog.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { readJsonFile, type WriteJsonOptions, writeJsonFile } from './jsonFile.ts';

/** A file whose loss would lift a limit: one that can't be used is never taken for empty, and never replaced. */
export type StrictJsonStore<Content> = {
  read(path: string): StrictAnswer<Content>;
  /** Stores what the change makes of the content, and answers that. */
  update(path: string, change: (content: Content) => Content): StrictAnswer<Content>;
};

export type StrictAnswer<Content> =
  { ok: true; content: Content } | { ok: false; failure: 'unreadable' | 'unwritable'; message: string };

export type StrictJsonStoreOptions<Content> = WriteJsonOptions & {
  /** The label of its log lines, such as "GOLD". */
  label: string;
  /** What holds before there is a file. */
  initial: () => Content;
  /** Null when this is not what the file should hold. */
  parse: (value: unknown) => Content | null;
};

export function createStrictJsonStore<Content>(options: StrictJsonStoreOptions<Content>): StrictJsonStore<Content> {
  const tellProblem = createProblemLog(createLogger(options.label, '💾'));

  return {
    read,
    update(path, change) {
      const stored = read(path);
      if (!stored.ok) return stored;
      const content = change(stored.content);
      try {
        writeJsonFile(path, content, options);
        return { ok: true, content };
      } catch (error) {
        return { ok: false, failure: 'unwritable', message: safeErrorMessage(error) ?? 'not written' };
      }
    },
  };

  function read(path: string): StrictAnswer<Content> {
    const answer = look(path);
    tellProblem(answer.ok ? null : `Persisted file could not be read (${answer.message}); it is left as it is.`);
    return answer;
  }

  function look(path: string): StrictAnswer<Content> {
    const unreadable = (message: string) => ({ ok: false, failure: 'unreadable', message }) as const;
    const stored = readJsonFile(path);
    if (stored.state === 'unreadable') return unreadable(stored.message);
    if (stored.state === 'missing')
      return existsSync(path) ? unreadable('blank') : { ok: true, content: options.initial() };
    const content = options.parse(stored.value);
    return content === null ? unreadable('unexpected content') : { ok: true, content };
  }
}
