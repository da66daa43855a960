/*
 * Turns the metadata and platform of a build into its update configuration: enabled, disabled, or
 * wrong with a code. The checks run in a fixed order and the first that fails decides the code,
 * from packaging and channel through the section's shape to feed and keys. Only then is it decided
 * whether the program can install the update itself or its owner has to.
 */
import { type ReleaseChannel, resolveReleaseChannel } from '../../../config/releaseChannel.ts';
import { asRecord, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { hasExactly } from './checks.ts';
import { isWindowsPortableExecutablePath } from './executablePaths.ts';
import { validateUpdateFeedUrl } from './feedAddress.ts';
import { type TrustedUpdateKey, validateTrustedUpdateKeys } from './trustedKeys.ts';

/** Whether and how this build updates itself. Feed, keys and channel come from its own metadata and nowhere else. */
export type UpdateConfiguration = EnabledUpdates | UnavailableUpdates;

export type EnabledUpdates = UpdateTarget &
  InstallSupport & {
    availability: 'enabled';
    code: null;
    manifestUrl: string;
    trustedUpdateKeys: readonly TrustedUpdateKey[];
  };

export type UpdateTarget = {
  channel: ReleaseChannel;
  platform: string;
  arch: string;
  distribution: UpdateDistribution;
};

export type UpdateDistribution = (typeof UPDATE_DISTRIBUTION_VALUES)[number];

export type Build = {
  packaged: boolean;
  packageMetadata: JsonRecord | null;
  platform: string;
  arch: string;
  /** The file that the owner launched; the program itself runs from a folder that was unpacked from it. */
  portableExecutablePath: string | null;
};

type UnavailableUpdates = {
  availability: 'disabled' | 'configuration-error';
  code: string;
  channel: ReleaseChannel | null;
  platform: string;
  arch: string;
};

/**
 * A union, so that a check of installSupported also tells the compiler whether a refusal code is
 * there.
 */
type InstallSupport =
  | { installSupported: true; installUnsupportedCode: null; updateMode: 'automatic-install' | 'portable-self-update' }
  | { installSupported: false; installUnsupportedCode: string; updateMode: 'manual-update' | 'portable-manual-update' };

export const TALOVEN_UPDATE_APP_ID = 'app.taloven.desktop';
export const UPDATE_MANIFEST_FILE_NAME = 'update-manifest.json';
export const UPDATE_DISTRIBUTION_VALUES = ['installer', 'portable'] as const;

const MAC_CODE_SIGNING_VALUES = ['developer-id', 'ad-hoc'] as const;
const UPDATE_SECTION_FIELDS = ['feedUrl', 'trustedUpdateKeys', 'macCodeSigning', 'distribution'];
const SUPPORTED_UPDATE_TARGETS = ['darwin-arm64', 'win32-x64'];

export function resolveUpdateConfiguration(build: Build): UpdateConfiguration {
  const { packaged, packageMetadata, platform, arch } = build;
  // Resolved as if packaged, and before the packaging check, because even a disabled result
  // carries its channel.
  const { channel } = resolveReleaseChannel({ packageMetadata, packaged: true });
  // 'disabled' means that updates are rightly off, 'configuration-error' that the build was made
  // wrongly; both share the other fields.
  const disabled = (code: string) => ({ availability: 'disabled', code, channel, platform, arch }) as const;
  const wrong = (code: string) => ({ ...disabled(code), availability: 'configuration-error' }) as const;

  if (!packaged) return disabled('update-runtime-not-packaged');
  if (!channel) return wrong('update-channel-invalid');
  // Platform and architecture are tested as a pair: 'win32-x64' passes, 'win32-arm64' does not.
  if (!SUPPORTED_UPDATE_TARGETS.includes(`${platform}-${arch}`)) return wrong('update-platform-unsupported');
  const isDevelopment = channel === 'dev';
  const section = asRecord(asRecord(packageMetadata?.taloven)?.update);
  // Only a dev build may lack the section; on another channel a missing one is an error.
  if (!section) return isDevelopment ? disabled('update-not-configured') : wrong('update-configuration-missing');

  const distribution = oneOf(UPDATE_DISTRIBUTION_VALUES)(section.distribution);
  const macCodeSigning = oneOf(MAC_CODE_SIGNING_VALUES)(section.macCodeSigning);
  // Both choices are required on each platform, so a Windows build must state a macCodeSigning
  // value too.
  if (!hasExactly(section, UPDATE_SECTION_FIELDS) || !distribution || !macCodeSigning) {
    return wrong('update-configuration-invalid');
  }
  // Has to come before the feed and key checks, which would report an untouched dev template as an
  // error.
  if (isDevelopment && isBlank(section)) return disabled('update-not-configured');
  // The dev channel loosens the rules here and for the keys below; other channels get the strict
  // form.
  const feed = validateUpdateFeedUrl(section.feedUrl, isDevelopment);
  if (!feed.ok) return wrong(feed.code);
  const trust = validateTrustedUpdateKeys(section.trustedUpdateKeys, isDevelopment);
  if (!trust.ok) return wrong(trust.code);

  const target = { channel, platform, arch, distribution };
  return {
    availability: 'enabled',
    code: null,
    ...target,
    ...decideInstallSupport(build, distribution, macCodeSigning === 'developer-id'),
    manifestUrl: `${feed.baseUrl}/${feedFolderOf(target)}/${UPDATE_MANIFEST_FILE_NAME}`,
    trustedUpdateKeys: trust.keys,
  };
}

/** Where the manifest and the artifact of a target lie in the feed. */
export function feedFolderOf({ channel, platform, arch, distribution }: UpdateTarget): string {
  // For example 'stable/win32-x64/portable'. The published feed must use the same layout, or the
  // manifest is not found.
  return `${channel}/${platform}-${arch}/${distribution}`;
}

function isBlank({ feedUrl, trustedUpdateKeys: keys }: JsonRecord): boolean {
  // Both must be empty. With only one filled in, the section counts as configured and the normal
  // checks name what is wrong.
  return typeof feedUrl === 'string' && feedUrl.trim() === '' && Array.isArray(keys) && keys.length === 0;
}

/**
 * Lack of support does not switch updates off: the configuration stays enabled, so checks still
 * run, and only the mode and code change.
 */
function decideInstallSupport(build: Build, distribution: UpdateDistribution, isSigned: boolean): InstallSupport {
  const isWindows = build.platform === 'win32';
  const supported = { installSupported: true, installUnsupportedCode: null } as const;
  const unsupported = (code: string) => ({ installSupported: false, installUnsupportedCode: code }) as const;

  if (distribution === 'installer') {
    // On Windows the installer needs no signing flag here; elsewhere only 'developer-id' allows an
    // automatic install, and 'ad-hoc' leaves it to the owner.
    if (isWindows || isSigned) return { ...supported, updateMode: 'automatic-install' };
    return { ...unsupported('update-install-requires-code-signing'), updateMode: 'manual-update' };
  }
  // Without a usable launcher path there is no known file to replace, so a Windows portable build
  // falls back to manual updates.
  if (isWindows && isWindowsPortableExecutablePath(build.portableExecutablePath)) {
    return { ...supported, updateMode: 'portable-self-update' };
  }
  const code = isWindows ? 'update-install-portable-executable-unresolved' : 'update-install-portable-manual';
  return { ...unsupported(code), updateMode: 'portable-manual-update' };
}
