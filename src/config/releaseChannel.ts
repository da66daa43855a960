/**
 * Decides which release channel a build belongs to and says where the value came from. An
 * unpackaged build asks the environment first and then the package metadata; a packaged one asks
 * the metadata only. Either value goes through the same validation, which returns an error code
 * instead of throwing.
 */
export type ReleaseChannel = (typeof RELEASE_CHANNEL_VALUES)[number];

/**
 * When valid is true, channel is set and code is null; when it is false, the reverse holds.
 */
export type ChannelResolution = {
  valid: boolean;
  channel: ReleaseChannel | null;
  code: (typeof RELEASE_CHANNEL_ERROR_CODE)[keyof typeof RELEASE_CHANNEL_ERROR_CODE] | null;
  /**
   * Names the place that supplied a value even if that value was invalid; "none" goes only with a
   * missing one.
   */
  source: 'environment' | 'package-metadata' | 'none';
};

export type ChannelSources = {
  env?: NodeJS.ProcessEnv;
  packageMetadata: Readonly<Record<string, unknown>> | null;
  packaged: boolean;
};

const RELEASE_CHANNEL_VALUES = ['dev', 'beta', 'stable'] as const;

const RELEASE_CHANNEL_ENV_VAR = 'QUELMAR_RELEASE_CHANNEL';
const RELEASE_CHANNEL_PACKAGE_FIELD = 'releaseChannel';
const RELEASE_CHANNEL_ERROR_CODE = {
  CHANNEL_MISSING: 'release-channel-missing',
  CHANNEL_INVALID: 'release-channel-invalid',
} as const;

/** A wrong channel stays wrong: none is put in its place. The environment has no say over a packaged build. */
export function resolveReleaseChannel({ env = {}, packageMetadata, packaged }: ChannelSources): ChannelResolution {
  const named = packaged ? null : env[RELEASE_CHANNEL_ENV_VAR];
  // A given value settles the matter even when it is wrong: "nightly" here with "stable" in the
  // metadata ends as invalid, from the environment. A value of blanks alone counts as not given
  // and lets the metadata decide.
  if (isGiven(named)) return { ...validateReleaseChannel(named), source: 'environment' };
  const declared = packageMetadata?.[RELEASE_CHANNEL_PACKAGE_FIELD];
  return { ...validateReleaseChannel(declared), source: isGiven(declared) ? 'package-metadata' : 'none' };
}

function validateReleaseChannel(raw: unknown): Omit<ChannelResolution, 'source'> {
  // Blanks around the value are forgiven but case is not: " beta " passes and "Beta" is invalid.
  const channel = RELEASE_CHANNEL_VALUES.find((value) => typeof raw === 'string' && value === raw.trim());
  if (channel) return { valid: true, channel, code: null };
  return {
    valid: false,
    channel: null,
    code: RELEASE_CHANNEL_ERROR_CODE[isGiven(raw) ? 'CHANNEL_INVALID' : 'CHANNEL_MISSING'],
  };
}

/**
 * Null, undefined and blank text count as missing. Anything else is given, so the number 0 is
 * reported as invalid and not as missing.
 */
const isGiven = (raw: unknown) => String(raw ?? '').trim() !== '';
