/*
 * Gathers what is known of the running release from the package metadata, the environment and, in
 * a checkout, git. A version that can't be read becomes null, with a code beside it that tells
 * why, and the product name has a fallback. The full identity keeps these sources and codes; the
 * public one is cut from it and says only whether version and channel are valid.
 */
import { type ChannelResolution, type ReleaseChannel, resolveReleaseChannel } from '../../config/releaseChannel.ts';
import { asFilledText, type JsonRecord } from '../../utils/readers.ts';
import { parseSemanticVersion } from '../../utils/semanticVersion.ts';
import { type AppRuntime, type BuildMetadata, type RunGit, resolveBuildMetadata } from './buildMetadata.ts';

/** Which release is running. */
export type AppIdentity = ReleaseLine & {
  versionStatus: { valid: boolean; source: 'package-metadata' | 'none'; code: string | null };
  channelStatus: Omit<ChannelResolution, 'channel'>;
  buildStatus: Pick<BuildMetadata, 'source'>;
};

/** As it leaves the process: without sources and codes. */
export type PublicIdentity = ReleaseLine & { channelValid: boolean; versionValid: boolean };

export type IdentitySources = {
  packageMetadata: JsonRecord | null;
  isPackaged: boolean;
  env: NodeJS.ProcessEnv;
  runGit?: RunGit;
};

type ReleaseLine = {
  productName: string;
  version: string | null;
  build: string | null;
  channel: ReleaseChannel | null;
  runtime: AppRuntime;
};

const FALLBACK_PRODUCT_NAME = 'Quelmar';
const APP_IDENTITY_ERROR_CODE = { VERSION_MISSING: 'app-version-missing', VERSION_INVALID: 'app-version-invalid' };

export function resolveAppIdentity({ packageMetadata, isPackaged, env, runGit }: IdentitySources): AppIdentity {
  // Also decides where the build id may come from: git is asked only in development.
  const runtime = isPackaged ? 'packaged' : 'development';
  const version = readAppVersion(packageMetadata);
  // Tells a version that is missing from one that can't be parsed: a text such as "abc" gives
  // app-version-invalid, no version at all gives app-version-missing.
  const isDeclared = asFilledText(packageMetadata?.version) !== null;
  // The channel goes into the identity itself, and whatever else the resolver tells becomes its
  // status.
  const { channel, ...channelStatus } = resolveReleaseChannel({ env, packageMetadata, packaged: isPackaged });
  const { id: build, source } = resolveBuildMetadata(packageMetadata, runtime, runGit);
  return {
    productName:
      asFilledText(packageMetadata?.productName) ?? asFilledText(packageMetadata?.name) ?? FALLBACK_PRODUCT_NAME,
    version,
    build,
    channel,
    runtime,
    versionStatus: {
      valid: version !== null,
      source: isDeclared ? 'package-metadata' : 'none',
      code: version ? null : APP_IDENTITY_ERROR_CODE[isDeclared ? 'VERSION_INVALID' : 'VERSION_MISSING'],
    },
    channelStatus,
    buildStatus: { source },
  };
}

/** The version alone, for which no tool is run. */
export function readAppVersion(packageMetadata: JsonRecord | null): string | null {
  const parsed = parseSemanticVersion(packageMetadata?.version);
  // The text comes from the parser, not straight from the metadata.
  return parsed.valid ? parsed.version : null;
}

/**
 * Names each field instead of spreading the identity, so a field added there stays inside the
 * process until it is added here too.
 */
export function toPublicIdentityProjection(identity: AppIdentity): PublicIdentity {
  const { productName, version, build, channel, runtime, channelStatus, versionStatus } = identity;
  return {
    productName,
    version,
    build,
    channel,
    runtime,
    channelValid: channelStatus.valid,
    versionValid: versionStatus.valid,
  };
}
