import { readOr } from '../../../utils/readOr.ts';
import { isLegacyReadableTemplate } from './buildTemplate.ts';
import { LIBRARY_SCHEMA_VERSION, type LibraryFiles, libraryFilesIn, requireTemplates } from './libraryFiles.ts';
import type { TemplateList } from './libraryOperations.ts';

/** The owner's templates. Every operation throws when the files can't be used; those are never replaced. */
export type BuildTemplateLibrary = {
  loadBuildTemplates(): StoredLibrary;
  /** Answers whether anything changed. */
  saveBuildTemplates(templates: TemplateList): boolean;
  /** Those that every version of the app reads: only they leave this device with the settings. */
  loadLegacyBuildTemplates(): StoredLibrary;
};

type StoredLibrary = { schemaVersion: typeof LIBRARY_SCHEMA_VERSION; templates: TemplateList };

export function createBuildTemplateLibrary({ folder }: { folder: () => string }): BuildTemplateLibrary {
  const files = () => libraryFilesIn(folder());
  const stored = (templates: TemplateList): StoredLibrary => ({ schemaVersion: LIBRARY_SCHEMA_VERSION, templates });

  return {
    loadBuildTemplates: () => stored(files().read().templates),
    saveBuildTemplates: (templates) => change(files(), () => templates),
    loadLegacyBuildTemplates: () => stored(files().read().templates.filter(isLegacyReadableTemplate)),
  };
}

function change(files: LibraryFiles, nextOf: (current: TemplateList) => TemplateList): boolean {
  const current = settle(files);
  const next = requireTemplates(nextOf(current), 'the list to save');
  try {
    return files.write(next);
  } catch (error) {
    // One file may have taken the change already.
    readOr(() => files.write(current), false);
    throw error;
  }
}

/** Ends a move that was cut off, so that the copy it left behind can never come back. */
function settle(files: LibraryFiles): TemplateList {
  const { templates, isSettled } = files.read();
  if (!isSettled) files.write(templates);
  return templates;
}
