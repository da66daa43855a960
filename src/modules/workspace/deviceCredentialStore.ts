/*
 * Keeps the device credential in one file, sealed by the cipher that is passed in. Reading checks
 * the record's shape, then the cipher, then the unsealed value; saving checks the value and the
 * cipher before the file is touched. Expected failures are told as codes. A snapshot works on the
 * sealed file as it stands, so that a caller can put back what was there before.
 */
import { asText, oneOf, recordOf } from '../../utils/readers.ts';
import { refusal } from '../../utils/results.ts';
import { isWellFormedDeviceCredential } from '../controlPlane/deviceCredential.ts';
import { type CredentialCipher, canSeal, sealText, unsealText } from '../storage/sealedText.ts';
import { createRecordFile, type FileSnapshot, type WorkspaceFolder } from './recordFile.ts';

type Code = (typeof CODE)[keyof typeof CODE];
type Outcome = Readonly<{ ok: boolean; code: Code }>;
type Loaded = Readonly<{ ok: true; code: Code; deviceCredential: string } | { ok: false; code: Code }>;

const DEVICE_CREDENTIAL_STORE_CODE = {
  LOADED: 'device-credential-loaded',
  ABSENT: 'device-credential-absent',
  UNREADABLE: 'device-credential-unreadable',
  SAVED: 'device-credential-saved',
  CLEARED: 'device-credential-cleared',
  RESTORED: 'device-credential-restored',
  STORAGE_UNAVAILABLE: 'device-credential-secure-storage-unavailable',
  VALUE_INVALID: 'device-credential-value-invalid',
  SEAL_FAILED: 'device-credential-seal-failed',
  PERSIST_FAILED: 'device-credential-persist-failed',
  PERSISTENCE_BLOCKED: 'device-credential-persistence-blocked',
} as const;

const CODE = DEVICE_CREDENTIAL_STORE_CODE;
const DEVICE_CREDENTIAL_FILE_NAME = 'device-credential.json';
/**
 * Written into each record and demanded again on reading. Changing a value here makes files that
 * were saved earlier unreadable.
 */
const HEADER = { kind: 'taloven-device-credential', recordVersion: 1, protection: 'os-secure-storage' } as const;
/**
 * Base64 characters with at most two padding signs, and at least one character before them: 'YQ=='
 * passes, while 'Y Q' and empty text do not.
 */
const SEALED_VALUE_PATTERN = /^[A-Za-z0-9+/]+={0,2}$/;

const asCredentialRecord = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  protection: oneOf([HEADER.protection]),
  // A value that is not text falls back to empty text, which the pattern refuses, so the field
  // reads as null.
  sealed: (raw) => SEALED_VALUE_PATTERN.exec(asText(raw) ?? '')?.[0] ?? null,
});

/** The secret by which the control plane knows this device, sealed. A damaged file is neither repaired nor deleted. */
export function createDeviceCredentialStore(
  { folder, isPersistenceBlocked }: WorkspaceFolder,
  cipher: CredentialCipher,
) {
  // Mode 0o600 lets the owner read and write, and nobody else.
  const file = createRecordFile(folder, DEVICE_CREDENTIAL_FILE_NAME, 0o600);

  return {
    /** Told from the file alone: a keychain is not asked for it. */
    hasStoredDeviceCredential: () => typeof file.read(asCredentialRecord) === 'object',
    loadDeviceCredential(): Loaded {
      const record = file.read(asCredentialRecord);
      // A string tells why there is no record. Whatever is not 'absent' counts as unreadable, so a
      // damaged file is not mistaken for a missing one.
      if (typeof record === 'string') return refusal(record === 'absent' ? CODE.ABSENT : CODE.UNREADABLE);
      if (!canSeal(cipher)) return refusal(CODE.STORAGE_UNAVAILABLE);
      const deviceCredential = unsealText(cipher, record.sealed);
      // The unsealed value is checked again, because a cipher can return text that is not a
      // credential.
      if (!isWellFormedDeviceCredential(deviceCredential)) return refusal(CODE.UNREADABLE);
      return { ok: true, code: CODE.LOADED, deviceCredential };
    },
    saveDeviceCredential(deviceCredential: string): Outcome {
      // The block is tested before anything else, so the cipher is not used when nothing may be
      // written.
      if (isPersistenceBlocked()) return refusal(CODE.PERSISTENCE_BLOCKED);
      if (!isWellFormedDeviceCredential(deviceCredential)) return refusal(CODE.VALUE_INVALID);
      if (!canSeal(cipher)) return refusal(CODE.STORAGE_UNAVAILABLE);
      const sealed = sealText(cipher, deviceCredential);
      // Nothing is written unless sealing succeeded, so an earlier record survives a failed seal.
      return sealed ? settle(file.write({ ...HEADER, sealed }), CODE.SAVED) : refusal(CODE.SEAL_FAILED);
    },
    clearDeviceCredential: (): Outcome =>
      isPersistenceBlocked() ? refusal(CODE.PERSISTENCE_BLOCKED) : settle(file.put(null), CODE.CLEARED),
    readSealedDeviceCredentialSnapshot: file.snapshot,
    // A snapshot that was not taken properly is not put back: with `ok` false the write is skipped
    // and the result is PERSIST_FAILED. A null `raw` means that there was no file, and restores
    // that state.
    restoreSealedDeviceCredentialSnapshot: ({ ok, raw }: FileSnapshot) => settle(ok && file.put(raw), CODE.RESTORED),
  };
}

const settle = (isDone: boolean, code: Code): Outcome => (isDone ? { ok: true, code } : refusal(CODE.PERSIST_FAILED));
