import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import { CodedError } from '../../../utils/errors.ts';
import { asText, isRecord, type JsonRecord, listOf } from '../../../utils/readers.ts';
import { readJsonFile, writeJsonFile } from '../../storage/jsonFile.ts';
import { isLegacyReadableTemplate, isValidBuildTemplate } from './buildTemplate.ts';
import { findLibraryFault, hasTemplate, type TemplateList } from './libraryOperations.ts';

/**
 * The library lies in two files, since older versions of the app refuse a file with a template that they can't read.
 * No two files can be replaced at once, so a template that changes files is first held by the newer one, which has the
 * last word on every id in it.
 */
export type LibraryFiles = {
  /** `isSettled` is false while a move between the files is half done. */
  read(): { templates: TemplateList; isSettled: boolean };
  /** Answers whether a file changed. */
  write(next: TemplateList): boolean;
};

class BuildTemplateLibraryError extends CodedError {
  override name = 'BuildTemplateLibraryError';
}

export const LIBRARY_SCHEMA_VERSION = 1;

const LEGACY_FILE = 'templates.json';
const NEWER_FILE = 'templates-v3.json';

export function libraryFilesIn(folder: string): LibraryFiles {
  const legacyPath = join(folder, LEGACY_FILE);
  const newerPath = join(folder, NEWER_FILE);
  const save = (path: string, content: object) =>
    writeJsonFile(path, { schemaVersion: LIBRARY_SCHEMA_VERSION, ...content }, { endsWithLineBreak: true });

  return {
    read() {
      const legacy = requireTemplates(readEnvelope(legacyPath).templates, LEGACY_FILE);
      const { held: newer, order } = readNewerFile(newerPath);
      const all = [...legacy.filter(({ id }) => !hasTemplate(newer, id)), ...newer];
      const placeOf = (id: string) => (order.includes(id) ? order.indexOf(id) : order.length);
      return {
        templates: all.sort((a, b) => placeOf(a.id) - placeOf(b.id)),
        isSettled: !newer.some(isLegacyReadableTemplate) && all.length === legacy.length + newer.length,
      };
    },
    write(next) {
      const legacy = next.filter(isLegacyReadableTemplate);
      const newer = {
        templates: next.filter((template) => !legacy.includes(template)),
        order: next.map(({ id }) => id),
      };
      const { held } = readNewerFile(newerPath);
      const moving = legacy.filter(({ id }) => hasTemplate(held, id));
      const written = [
        save(newerPath, moving.length > 0 ? { ...newer, moving } : newer),
        save(legacyPath, { templates: legacy }),
        save(newerPath, newer),
      ];
      return written.includes(true);
    },
  };
}

export function requireTemplates(templates: readonly unknown[], where: string): TemplateList {
  const fault = findLibraryFault(templates);
  if (fault) throw libraryError(fault, where);
  return templates.filter(isValidBuildTemplate);
}

function libraryError(fault: string, where: string): BuildTemplateLibraryError {
  return new BuildTemplateLibraryError(
    `build-template-library-${fault}`,
    `The template library can't be used: ${where}, ${fault}.`,
  );
}

/** `moving` holds the templates that are on their way to the older file. */
function readNewerFile(path: string): { held: TemplateList; order: string[] } {
  const { templates, moving = [], order: ids = [] } = readEnvelope(path);
  const order = listOf(asText)(ids);
  if (!order || !Array.isArray(moving)) throw libraryError('envelope-invalid', NEWER_FILE);
  return { held: requireTemplates([...templates, ...moving], NEWER_FILE), order };
}

/** Only a file that isn't there is empty; a blank one has lost what it held. */
function readEnvelope(path: string): JsonRecord & { templates: readonly unknown[] } {
  if (!existsSync(path)) return { templates: [] };
  const stored = readJsonFile(path);
  if (stored.state !== 'loaded') throw libraryError('malformed', basename(path));
  const { value } = stored;
  if (!isRecord(value) || value.schemaVersion !== LIBRARY_SCHEMA_VERSION || !Array.isArray(value.templates)) {
    throw libraryError('envelope-invalid', basename(path));
  }
  return { ...value, templates: value.templates };
}
