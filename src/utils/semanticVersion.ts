/**
 * Parses version texts and ranks them. Both outcomes are plain values told apart by `valid`, so a
 * bad text does not throw. A comparison parses the left text before the right, stops at the first
 * unusable one and names its side. Two usable versions are ranked by their three numbers, then by
 * their prerelease identifiers one by one; the build part is handed back but has no say.
 */
export type SemanticVersion = {
  valid: true;
  /** The text itself, trimmed. */
  version: string;
  major: number;
  minor: number;
  patch: number;
  prerelease: readonly string[];
  build: string | null;
};

export type UnusableVersion = { valid: false; code: typeof VERSION_ERROR_CODE.VERSION_INVALID; reason: string };

export type VersionComparison = { valid: true; result: number } | (UnusableVersion & { side: 'left' | 'right' });

const VERSION_ERROR_CODE = { VERSION_INVALID: 'version-invalid' } as const;
/**
 * Dots may stand anywhere in the prerelease here, so `a..b` matches and is refused only after the
 * split.
 */
const SEMANTIC_VERSION_PATTERN = /^(\d+)\.(\d+)\.(\d+)(?:-([A-Za-z\d.-]+))?(?:\+([A-Za-z\d.-]+))?$/;

export function parseSemanticVersion(text: unknown): SemanticVersion | UnusableVersion {
  const version = typeof text === 'string' ? text.trim() : '';
  if (version === '') return unusable('a version must be a non-empty string');
  const [matched, major, minor, patch, identifiers, build = null] = SEMANTIC_VERSION_PATTERN.exec(version) ?? [];
  if (!matched) return unusable('a version must look like MAJOR.MINOR.PATCH[-prerelease][+build]');
  const prerelease = identifiers?.split('.') ?? [];
  if (prerelease.includes('')) return unusable('a prerelease identifier must not be empty');
  return { valid: true, version, major: Number(major), minor: Number(minor), patch: Number(patch), prerelease, build };
}

/** The result is -1, 0 or 1 as the left version lies below, at or above the right one. */
export function tryCompareSemanticVersions(leftText: unknown, rightText: unknown): VersionComparison {
  const left = parseSemanticVersion(leftText);
  if (!left.valid) return { ...left, side: 'left' };
  const right = parseSemanticVersion(rightText);
  if (!right.valid) return { ...right, side: 'right' };
  return { valid: true, result: compareParsedVersions(left, right) };
}

function compareParsedVersions(left: SemanticVersion, right: SemanticVersion): number {
  // `||` moves on only while the result is 0: 1.9.9 against 1.10.0 ties on 1, then 9 against 10
  // gives -1.
  const core = order(left.major, right.major) || order(left.minor, right.minor) || order(left.patch, right.patch);
  if (core !== 0) return core;
  // A release ranks above its prereleases.
  if (left.prerelease.length === 0 || right.prerelease.length === 0) {
    // The sides are swapped: 1.2.3 against 1.2.3-RC compares 1 with 0 and gives 1, and two
    // releases give 0.
    return order(right.prerelease.length, left.prerelease.length);
  }
  for (const [index, identifier] of left.prerelease.entries()) {
    const other = right.prerelease[index];
    // A right side that has run out ranks lower, so alpha.2 is above alpha.
    const result = other === undefined ? 1 : comparePrereleaseIdentifiers(identifier, other);
    if (result !== 0) return result;
  }
  return order(left.prerelease.length, right.prerelease.length);
}

function comparePrereleaseIdentifiers(left: string, right: string): number {
  const [isLeftNumeric, isRightNumeric] = [left, right].map((identifier) => /^\d+$/.test(identifier));
  // As text, 10 would come before 2; BigInt also keeps long runs of digits exact.
  if (isLeftNumeric && isRightNumeric) return order(BigInt(left), BigInt(right));
  // Numbers rank below names.
  if (isLeftNumeric !== isRightNumeric) return isLeftNumeric ? -1 : 1;
  // Goes by code units, so upper case comes first: RC is below alpha.
  return order(left, right);
}

function order<T>(left: T, right: T): number {
  return left < right ? -1 : left > right ? 1 : 0;
}

function unusable(reason: string): UnusableVersion {
  return { valid: false, code: VERSION_ERROR_CODE.VERSION_INVALID, reason };
}
