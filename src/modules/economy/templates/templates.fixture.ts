/*
 * Supplies tests with a small one-step template and with a library that works in its own temporary
 * folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { BuildTemplate } from './buildTemplate.ts';
import { createBuildTemplateLibrary } from './templateLibrary.ts';

export function templateOf(id: string, schemaVersion: BuildTemplate['schemaVersion'] = 1, name = id): BuildTemplate {
  // The group step fits versions 1 and 2; for version 3 it also gets a `count`, the key that keeps
  // an export at that version.
  const step = { id: 'wood', type: 'resource-group', group: 'wood', targetLevel: 2 } as const;
  return {
    id,
    name,
    schemaVersion,
    tribeApplicability: 'any',
    steps: [schemaVersion === 3 ? { ...step, count: 2 } : step],
  };
}

/** A library in a folder that goes with the test. */
export function temporaryLibrary() {
  const folder = mkdtempSync(join(tmpdir(), 'build-templates-'));
  // Registering the clean-up needs a running test, so call this inside a test body.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return { folder, library: createBuildTemplateLibrary({ folder: () => folder }) };
}
