/*
 * Decides whether the feed holds a release newer than the running program. Fetching, parsing, the
 * signature check and the payload check follow one another, each working on the result of the one
 * before, and the first refusal is returned as it came.
 */
import { tryCompareSemanticVersions } from '../../utils/semanticVersion.ts';
import type { FetchManifest } from './manifestFetcher.ts';
import { resolveUpdateArtifactUrl } from './plan/feedAddress.ts';
import { parseUpdateManifestText, refuseManifest, verifyUpdateManifestEnvelope } from './plan/manifestEnvelope.ts';
import { type VerifiedRelease, validateUpdateManifestPayload } from './plan/manifestPayload.ts';
import type { EnabledUpdates } from './plan/updateConfiguration.ts';

/**
 * `ok` only says that the feed could be judged. An equal or older release is also `ok`, with
 * `available` false and the release included.
 */
export type FeedOffer =
  { ok: true; available: boolean; code: string; release: VerifiedRelease } | { ok: false; code: string };

/** Fetches the manifest and believes it step by step: its signature, its target, its version. */
export async function evaluateFeed(
  configuration: EnabledUpdates,
  currentVersion: string | null,
  fetchManifest: FetchManifest,
): Promise<FeedOffer> {
  const fetched = await fetchManifest(configuration.manifestUrl);
  if (!fetched.ok) return fetched;
  const parsed = parseUpdateManifestText(fetched.text);
  if (!parsed.ok) return parsed;
  const verified = verifyUpdateManifestEnvelope(parsed.envelope, configuration.trustedUpdateKeys);
  if (!verified.ok) return verified;
  // A signature that holds tells who issued the manifest, not that it suits this build, hence the
  // second check against the configuration.
  const valid = validateUpdateManifestPayload(verified.payload, configuration);
  if (!valid.ok) return valid;

  const { release } = valid;
  const decision = decideUpdateAvailability(currentVersion, release.version);
  if (!decision.ok) return decision;
  const artifactUrl = resolveUpdateArtifactUrl(configuration.manifestUrl, release.artifact.fileName);
  // The computed address is spread in last, so it wins over any that the release carries.
  return artifactUrl ? { ...decision, release: { ...release, artifactUrl } } : refuseManifest('PAYLOAD_INVALID');
}

/** An older release is never offered. */
function decideUpdateAvailability(currentVersion: string | null, candidateVersion: string) {
  // The candidate comes first, so a positive result means newer: 1.3.0 offered to 1.2.0 is an
  // update, and the reverse a refused downgrade.
  const comparison = tryCompareSemanticVersions(candidateVersion, currentVersion);
  if (!comparison.valid) return { ok: false, code: 'update-version-invalid' } as const;
  const { result } = comparison;
  const code = result > 0 ? 'update-available' : result === 0 ? 'update-up-to-date' : 'update-downgrade-refused';
  return { ok: true, available: result > 0, code } as const;
}
