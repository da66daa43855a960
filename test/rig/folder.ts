import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

/** A bot's data folder, laid out as the owner's. In a name, `WORLD` stands for the world's host. */
export type DataFolder = ReturnType<typeof createDataFolder>;

export function createDataFolder(worldHost: string) {
  const scratch = mkdtempSync(join(tmpdir(), 'rig-'));
  const root = join(scratch, 'data');
  const path = (name = '') => join(root, name.replace('WORLD', worldHost));

  return {
    /** Beside the data: for files that are not the bot's. */
    scratch,
    path,
    /** What a JSON file holds; null without one. */
    read: <T = unknown>(name: string): T | null =>
      existsSync(path(name)) ? JSON.parse(readFileSync(path(name), 'utf8')) : null,
    /** A text as it is, anything else as JSON. */
    write(name: string, content: unknown): void {
      mkdirSync(dirname(path(name)), { recursive: true });
      writeFileSync(path(name), typeof content === 'string' ? content : JSON.stringify(content));
    },
    /** All that lies there, but for the browser's profile. */
    list: (): string[] =>
      readdirSync(root, { recursive: true, encoding: 'utf8' })
        .filter((name) => !name.startsWith('profiles'))
        .sort(),
    remove: () => rmSync(scratch, { recursive: true, force: true, maxRetries: 5 }),
  };
}
