/*
 * Builds the body of an update manifest from a release, and checks a received body against the
 * target of the running build. The check goes from the set of fields to schema, target, version
 * and last the artifact, and stops at the first refusal. It looks at no signature, so a caller has
 * to settle that separately before it relies on the release.
 */
import { readCanonicalBase64 } from '../../../utils/ed25519.ts';
import { type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { parseSemanticVersion } from '../../../utils/semanticVersion.ts';
import { hasExactly, isArtifactSize, isUpdateArtifactFileName, isUtcTime, SHA512_BYTES } from './checks.ts';
import { type ManifestRefusal, refuseManifest } from './manifestEnvelope.ts';
import { TALOVEN_UPDATE_APP_ID, UPDATE_DISTRIBUTION_VALUES, type UpdateTarget } from './updateConfiguration.ts';

/** What a manifest offers. */
export type Release = UpdateTarget & { version: string; releasedAt: string; artifact: Artifact };

type Artifact = { fileName: string; sha512: string; size: number };

/** One whose manifest was signed by a trusted key and is meant for this build. */
export type VerifiedRelease = Release & { artifactUrl: string };

const UPDATE_MANIFEST_SCHEMA_VERSION = 2;
const TARGET_FIELDS = ['channel', 'platform', 'arch', 'distribution'] as const;
const UPDATE_MANIFEST_PAYLOAD_FIELDS = [
  'schemaVersion',
  'appId',
  ...TARGET_FIELDS,
  'version',
  'releasedAt',
  'artifact',
];
const UPDATE_ARTIFACT_FIELDS = ['fileName', 'sha512', 'size'];
const UPDATE_ARTIFACT_EXTENSION_BY_PLATFORM: Readonly<Record<string, string>> = { darwin: '.zip', win32: '.exe' };

/**
 * The validator demands exactly its listed fields, so a release object with one extra property
 * would give a manifest that is refused.
 */
export function toUpdateManifestPayload(release: Release): JsonRecord {
  return { schemaVersion: UPDATE_MANIFEST_SCHEMA_VERSION, appId: TALOVEN_UPDATE_APP_ID, ...release };
}

export function validateUpdateManifestPayload(
  payload: JsonRecord,
  target: UpdateTarget,
): { ok: true; release: Release } | ManifestRefusal {
  if (!hasExactly(payload, UPDATE_MANIFEST_PAYLOAD_FIELDS)) return refuseManifest('PAYLOAD_INVALID');
  if (payload.schemaVersion !== UPDATE_MANIFEST_SCHEMA_VERSION) return refuseManifest('VERSION_UNSUPPORTED');
  // An unknown distribution makes the payload malformed, while a known one of another build falls
  // through to the next check: 'installer' offered to a portable build is a TARGET_MISMATCH.
  if (!oneOf(UPDATE_DISTRIBUTION_VALUES)(payload.distribution)) return refuseManifest('PAYLOAD_INVALID');
  if (payload.appId !== TALOVEN_UPDATE_APP_ID || TARGET_FIELDS.some((field) => payload[field] !== target[field])) {
    return refuseManifest('TARGET_MISMATCH');
  }
  const parsed = parseSemanticVersion(payload.version);
  // The parsed text must equal the raw one, so '0.2.0 ' with its trailing space is refused instead
  // of tidied.
  if (!parsed.valid || parsed.version !== payload.version) return refuseManifest('RELEASE_VERSION_INVALID');
  const { channel, platform, arch, distribution } = target;
  const { releasedAt } = payload;
  const artifact = readArtifact(payload.artifact, platform);
  if (!isUtcTime(releasedAt) || !artifact) return refuseManifest('PAYLOAD_INVALID');
  return {
    ok: true,
    release: { version: parsed.version, channel, platform, arch, distribution, releasedAt, artifact },
  };
}

function readArtifact(raw: unknown, platform: string): Artifact | null {
  if (!hasExactly(raw, UPDATE_ARTIFACT_FIELDS)) return null;
  const { fileName, size } = raw;
  // A platform outside the table, such as 'linux', gives undefined here and thereby no artifact.
  const extension = UPDATE_ARTIFACT_EXTENSION_BY_PLATFORM[platform];
  const sha512 = readCanonicalBase64(raw.sha512, SHA512_BYTES)?.toString('base64');
  // The ending is compared case by case: for win32 'a.exe' can pass, while 'a.EXE' and 'a.zip'
  // cannot.
  const isNamedRight = extension && isUpdateArtifactFileName(fileName) && fileName.endsWith(extension);
  return isNamedRight && sha512 && isArtifactSize(size) ? { fileName, sha512, size } : null;
}
