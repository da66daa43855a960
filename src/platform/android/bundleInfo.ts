/*
 * Reads the app's manifest into a frozen record of version, build and permitted modules, and puts
 * that record into one line of text. Each value passes a strict reader that gives null for a wrong
 * form. Version and build may be null on their own, but profile and modules stand or fall
 * together.
 */
import { readAppManifest } from '../../modules/storage/appManifest.ts';
import { asInteger, asRecord, type JsonRecord, listOf, type Reader, within } from '../../utils/readers.ts';

/** What a build of the app says of itself, and which modules it may run. */
export type AndroidBundleInfo = Readonly<{
  moduleProfile: string;
  modules: readonly string[];
  versionName: string | null;
  versionCode: number | null;
  buildId: string | null;
}>;

/** A manifest that can't be read never widens what runs. */
const FALLBACK_PROFILE = 'beta-default';
/**
 * Used when the profile or the list is unusable, not when the list is validly empty.
 */
const BETA_SAFE_MODULES = ['attackDetection'];

const asProfile = shaped(/^[a-z][a-z0-9-]{0,31}$/);
const asModules = listOf(shaped(/^[A-Za-z][A-Za-z0-9]{0,63}$/));
/**
 * Three numbers are required: `1.2.3-beta.4` passes, `1.2` does not.
 */
const asVersionName = shaped(/^\d{1,4}\.\d{1,2}\.\d{1,2}(?:-beta\.\d{1,2})?$/);
const asVersionCode = within(1, Number.MAX_SAFE_INTEGER, asInteger);
const asBuildId = shaped(/^[0-9a-f]{7,40}(?:-dirty)?$/);

export function readAndroidBundleInfo({ readManifest = readAppManifest } = {}): AndroidBundleInfo {
  return resolveAndroidBundleInfo(readManifest());
}

function resolveAndroidBundleInfo(packageMetadata: JsonRecord | null): AndroidBundleInfo {
  const section = asRecord(asRecord(packageMetadata?.taloven)?.android) ?? {};
  const profile = asProfile(section.moduleProfile);
  // Null for an invalid profile, even if the list itself is good, so both fall back together. An
  // empty list is not null and stays: such a build runs no modules.
  const modules = profile ? asModules(section.modules) : null;
  // Freezing is shallow, so the list is frozen separately. The set drops repeated names and keeps
  // the order of the first ones.
  return Object.freeze({
    moduleProfile: profile && modules ? profile : FALLBACK_PROFILE,
    modules: Object.freeze([...new Set(modules ?? BETA_SAFE_MODULES)]),
    versionName: asVersionName(section.versionName),
    versionCode: asVersionCode(section.versionCode),
    buildId: asBuildId(packageMetadata?.buildId),
  });
}

export function describeAndroidBundleInfo(info: AndroidBundleInfo): string {
  const version = `${info.versionName ?? 'unknown version'} (${info.versionCode ?? '?'})`;
  const modules = `${info.moduleProfile}: ${info.modules.join(', ') || 'none'}`;
  return `TALOVEN ${version}, build ${info.buildId ?? 'unknown'}, module profile ${modules}`;
}

function shaped(form: RegExp): Reader<string> {
  // The value is refused rather than trimmed or converted, so a number or a stray space gives
  // null.
  return (raw) => (typeof raw === 'string' && form.test(raw) ? raw : null);
}
