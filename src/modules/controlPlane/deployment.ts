/*
 * Works out where the control plane is reached and which Ed25519 keys its leases are checked
 * against. The release channel is resolved first, because both halves depend on it: it decides
 * whether plain HTTP on loopback and development keys are allowed. A bad endpoint or key list
 * comes back as a code in the frozen result.
 */
import { type ReleaseChannel, resolveReleaseChannel } from '../../config/releaseChannel.ts';
import { readEd25519PublicKey } from '../../utils/ed25519.ts';
import { asRecord, asText, type JsonRecord, listOf } from '../../utils/readers.ts';
import {
  DEVELOPMENT_RELEASE_CHANNEL,
  type EndpointConfiguration,
  type EndpointSources,
  resolveControlPlaneConfiguration,
  TALOVEN_METADATA_FIELD,
} from './endpoint.ts';

export type TrustedLeaseKey = Readonly<{ keyId: string; publicKeyPem: string }>;

/** Where the control plane lives, and by which keys its leases are known. */
export type ControlPlaneDeployment = Readonly<{
  packaged: boolean;
  channel: ReleaseChannel | null;
  controlPlane: EndpointConfiguration;
  trust: Readonly<{
    keys: readonly TrustedLeaseKey[];
    /**
     * True for a refused list as well as for a missing one; the code tells the two apart.
     */
    empty: boolean;
    code: 'trust-store-configured' | 'trust-store-empty' | 'trust-store-deployed-keys-invalid';
  }>;
}>;

const TRUSTED_KEY_ID_PATTERN = /^[A-Za-z0-9._:-]{1,128}$/;
const RESERVED_KEY_ID = 'development-operator-key';
const DEVELOPMENT_KEY_ID_PREFIX = 'taloven-local-dev-';

export function resolveControlPlaneDeployment(sources: Omit<EndpointSources, 'channel'>): ControlPlaneDeployment {
  const { channel } = resolveReleaseChannel(sources);
  const allowDevelopmentKeys = channel === DEVELOPMENT_RELEASE_CHANNEL;
  const keys = resolveDeployedTrustedPublicKeys(sources.packageMetadata, { allowDevelopmentKeys });

  return Object.freeze({
    packaged: sources.packaged,
    channel,
    controlPlane: resolveControlPlaneConfiguration({ ...sources, channel }),
    trust: Object.freeze({ keys: Object.freeze(keys ?? []), empty: !keys?.length, code: trustCodeOf(keys) }),
  });
}

function trustCodeOf(keys: readonly TrustedLeaseKey[] | null): ControlPlaneDeployment['trust']['code'] {
  if (!keys) return 'trust-store-deployed-keys-invalid';
  return keys.length === 0 ? 'trust-store-empty' : 'trust-store-configured';
}

/** The keys come with the build, never from whom they verify. Null for a list with any fault: it trusts nothing. */
function resolveDeployedTrustedPublicKeys(
  packageMetadata: JsonRecord | null,
  { allowDevelopmentKeys = false },
): TrustedLeaseKey[] | null {
  // A missing section or list reads as an empty list, but one with the wrong shape gives null:
  // undefined ends as trust-store-empty, the string 'a' as trust-store-deployed-keys-invalid.
  const section = asRecord(packageMetadata?.[TALOVEN_METADATA_FIELD] ?? {});
  const keys = section && listOf(readKey)(section.trustedLeaseKeys ?? []);
  // One keyId must mean one key: two entries named a make a set of 1 against a length of 2, and
  // the list is refused.
  return keys && new Set(keys.map(({ keyId }) => keyId)).size === keys.length ? keys : null;

  function readKey(raw: unknown): TrustedLeaseKey | null {
    const keyId = asText(asRecord(raw)?.keyId) ?? '';
    const publicKeyPem = asText(asRecord(raw)?.publicKeyPem) ?? '';
    if (!TRUSTED_KEY_ID_PATTERN.test(keyId) || keyId === RESERVED_KEY_ID) return null;
    // Outside the dev channel such a name is a bad entry like any other, so a single one in a beta
    // build costs it the whole list.
    if (keyId.startsWith(DEVELOPMENT_KEY_ID_PREFIX) && !allowDevelopmentKeys) return null;
    // The parsed key serves only as a check; what is kept is the PEM text.
    return readEd25519PublicKey(publicKeyPem) && Object.freeze({ keyId, publicKeyPem });
  }
}
