import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { lazy } from '../../utils/lazy.ts';
import { asRecord, type JsonRecord } from '../../utils/readers.ts';
import { readJsonFile } from './jsonFile.ts';

/** The folder of the program's own files; compiled code lies one folder deeper in it, in dist/. */
export const REPOSITORY_ROOT_DIR = join(
  fileURLToPath(import.meta.url),
  import.meta.url.endsWith('.ts') ? '../../../..' : '../../../../..',
);

/** What package.json says of the program, or null when it can't be read. */
export const readAppManifest: () => JsonRecord | null = lazy(() => {
  const stored = readJsonFile(join(REPOSITORY_ROOT_DIR, 'package.json'));
  return stored.state === 'loaded' ? asRecord(stored.value) : null;
});
