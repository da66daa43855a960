/*
 * Decides which folder a store may use. The application gets the production folder; any other
 * process must name its own in an environment variable, and a named folder is refused if it
 * overlaps the places where real data lies. Both a folder from the environment and an explicit one
 * pass the same validation, which returns it normalised or throws an error that names its source.
 */
import { basename, isAbsolute, join, resolve } from 'node:path';
import { CodedError } from '../../utils/errors.ts';
import { getAppDataRootDecision } from './appDataRoot.ts';
import { REPOSITORY_ROOT_DIR } from './appManifest.ts';
import { classifyEntrypoint, ENTRYPOINT_KIND, type EntrypointKind, entryFile } from './entrypoint.ts';
import { isFilesystemRoot, isSamePathOrInside } from './paths.ts';

/** The folder of one store: the owner's for the application, one of its own for any other process. */
export type DataRootBoundary = {
  readonly envVar: string;
  readonly label: string;
  readonly productionDir: string;
  /** The normalised folder, or an error that names the source. */
  validateRoot(raw: unknown, source: string): string;
  /**
   * Looks at the entry point and the environment on each call; nothing is remembered here.
   */
  resolveActiveRoot(): string;
  /** The active root when no explicit one is given. */
  resolveRoot(explicitRoot?: string | null, source?: string): string;
};

type InvalidRoot = { label: string; source: string; reason: string };
type MissingRoot = {
  label: string;
  envVar: string;
  productionRoot: string;
  kind: EntrypointKind;
  /** The name of the file the process was started with, or "none". */
  entry: string;
};

export type DataRootBoundaryOptions = {
  envVar: string;
  /** A function where the folder is only known once the program runs. */
  productionDir: string | (() => string);
  label: string;
  /**
   * Replaces both error makers together; what they return is thrown.
   */
  errors?: { invalid: (root: InvalidRoot) => Error; required: (root: MissingRoot) => Error };
  /**
   * Decides only whether the variable counts as set; its value is still validated after that.
   */
  isConfiguredValue?: (value: string | undefined) => boolean;
};

const DATA_ROOT_ERROR_CODE = { REQUIRED: 'data-root-required', INVALID: 'data-root-invalid' } as const;

class DataRootError extends CodedError {
  override name = 'DataRootError';
}

const DATA_ROOT_ERRORS = {
  invalid: ({ label, source, reason }: InvalidRoot) =>
    new DataRootError(DATA_ROOT_ERROR_CODE.INVALID, `${label} root from ${source} is unusable: ${reason}.`),
  required: ({ label, envVar, productionRoot, kind, entry }: MissingRoot) =>
    new DataRootError(
      DATA_ROOT_ERROR_CODE.REQUIRED,
      `${label}: only the application itself uses ${productionRoot}. This process (${kind}, entry ${entry}) must ` +
        `name an absolute folder of its own in ${envVar}.`,
    ),
};

/** Where data lay before it had a root of its own. */
const LEGACY_DATA_DIR = join(REPOSITORY_ROOT_DIR, 'data');

export function createDataRootBoundary({
  envVar,
  productionDir,
  label,
  errors = DATA_ROOT_ERRORS,
  isConfiguredValue = (value) => value !== undefined && value.trim() !== '',
}: DataRootBoundaryOptions): DataRootBoundary {
  // Worked out on each use, because a function given as productionDir must not run while the
  // boundary is being created.
  const productionRoot = () => resolve(typeof productionDir === 'string' ? productionDir : productionDir());

  function validateRoot(raw: unknown, source: string): string {
    // Anything but a string becomes empty and fails the first rule.
    const named = typeof raw === 'string' ? raw : '';
    const reason = whyUnusable(named, productionRoot());
    if (reason !== null) throw errors.invalid({ label, source, reason });
    return resolve(named);
  }

  function resolveActiveRoot(): string {
    const kind = classifyEntrypoint();
    // Comes before the variable is read, so the environment can't move the application's own
    // store.
    if (kind === ENTRYPOINT_KIND.APP) return productionRoot();
    const value = process.env[envVar];
    if (!isConfiguredValue(value)) {
      const entry = basename(entryFile() ?? 'none');
      throw errors.required({ label, envVar, productionRoot: productionRoot(), kind, entry });
    }
    return validateRoot(value, envVar);
  }

  return Object.freeze({
    envVar,
    label,
    // A getter, so that creating and freezing the object doesn't settle the folder yet.
    get productionDir() {
      return productionRoot();
    },
    validateRoot,
    resolveActiveRoot,
    // Only null and undefined fall back to the active root. An empty string is validated and
    // refused, so a mistake in the caller doesn't silently pick another folder.
    resolveRoot: (explicitRoot?: string | null, source = 'rootDir') =>
      explicitRoot == null ? resolveActiveRoot() : validateRoot(explicitRoot, source),
  });
}

function whyUnusable(named: string, productionRoot: string): string | null {
  if (named.trim() === '') return 'it must be a non-empty string';
  if (!isAbsolute(named)) return 'it must be an absolute path';
  // Normalised before comparing, so "/x/.." is recognised as "/".
  const path = resolve(named);
  // This settles the data root if nothing has yet; a later injection of a different one is then
  // refused.
  const dataRoot = getAppDataRootDecision().root;
  // Overlap is checked both ways, since a parent folder would take in the protected data as well.
  // With data in /app-data, /app-data/state fails as inside it. A folder equal to a protected one
  // is reported as inside it.
  const rules: [broken: boolean, reason: string][] = [
    [isFilesystemRoot(path), 'it must not be a filesystem root'],
    [isSamePathOrInside(path, dataRoot), 'it must not be inside the application data directory'],
    [isSamePathOrInside(path, LEGACY_DATA_DIR), 'it must not be inside the legacy repository data directory'],
    [isSamePathOrInside(dataRoot, path), 'it must not contain the application data directory'],
    [isSamePathOrInside(LEGACY_DATA_DIR, path), 'it must not contain the legacy repository data directory'],
    [isSamePathOrInside(path, productionRoot), 'it must not be inside the production data root'],
    [isSamePathOrInside(productionRoot, path), 'it must not contain the production data root'],
  ];
  // The first broken rule gives the reason, so the order decides the message when several apply.
  return rules.find(([broken]) => broken)?.[1] ?? null;
}
