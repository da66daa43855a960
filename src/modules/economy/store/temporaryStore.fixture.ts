import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { createBotBuildTaskStore } from './botBuildTaskStore.ts';

/** A store in a folder that goes with the test; `restart` is the same folder as a new process finds it. */
export function temporaryStore() {
  const tasksRootDir = mkdtempSync(join(tmpdir(), 'build-tasks-'));
  onTestFinished(() => rmSync(tasksRootDir, { recursive: true }));
  const restart = () => createBotBuildTaskStore({ tasksRootDir });
  return { store: restart(), restart, tasksRootDir };
}
