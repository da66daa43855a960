/*
 * Keeps one bot token sealed in a JSON file and answers with codes where something goes wrong.
 * Saving checks the token's shape, then the cipher, then seals and writes, and each of these
 * stages has its own error code. Reading goes the other way: the file's record is checked first,
 * then unsealed, and the text that comes out must have a token's shape again. The store holds no
 * copy of the token, so each call starts from the file.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { asText, oneOf, recordOf } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { readJsonFile, writeJsonFile } from '../storage/jsonFile.ts';
import { asBase64, type CredentialCipher, canSeal, sealText, unsealText } from '../storage/sealedText.ts';

/** The bot's token, sealed, in a file of its own that no export and no workspace gets. Nothing here throws or logs. */
export type TelegramCredentialStore = {
  /**
   * True also for a token that can't be unsealed here, since only the file's record is looked at.
   */
  hasSavedToken(): boolean;
  /** Null also when it can't be unsealed on this device. */
  readSavedToken(): string | null;
  saveToken(rawToken: unknown): TelegramCredentialOutcome;
  clearToken(): TelegramCredentialOutcome;
  isSecureStorageAvailable(): boolean;
};

export type TelegramCredentialOutcome = { success: true; code: Code } | { success: false; error: Code };

type Code = (typeof TELEGRAM_CREDENTIAL_CODE)[keyof typeof TELEGRAM_CREDENTIAL_CODE];

const TELEGRAM_CREDENTIAL_CODE = {
  SAVED: 'telegram-token-saved',
  CLEARED: 'telegram-token-cleared',
  INVALID: 'invalid-telegramBotToken',
  NO_SECURE_STORAGE: 'telegram-token-secure-storage-unavailable',
  SEAL_FAILED: 'telegram-token-seal-failed',
  PERSIST_FAILED: 'telegram-token-persist-failed',
} as const;

const CODE = TELEGRAM_CREDENTIAL_CODE;
const FILE_NAME = 'telegram-credentials.json';
const HEADER = { kind: 'taloven-telegram-credentials', recordVersion: 1, protection: 'os-secure-storage' } as const;

const asCredentials = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  protection: oneOf([HEADER.protection]),
  sealedBotToken: asBase64,
});

export function createTelegramCredentialStore(folder: () => string, cipher: CredentialCipher): TelegramCredentialStore {
  // Asked for at each use, so a folder that changes later is followed.
  const path = () => join(folder(), FILE_NAME);

  return {
    hasSavedToken: () => readSealedToken() !== null,
    isSecureStorageAvailable: () => canSeal(cipher),
    readSavedToken() {
      const sealed = readSealedToken();
      return sealed !== null && canSeal(cipher) ? asBotToken(unsealText(cipher, sealed)) : null;
    },
    saveToken(rawToken) {
      const token = asBotToken(rawToken);
      if (token === null) return { success: false, error: CODE.INVALID };
      if (!canSeal(cipher)) return { success: false, error: CODE.NO_SECURE_STORAGE };
      const sealedBotToken = sealText(cipher, token);
      if (sealedBotToken === null) return { success: false, error: CODE.SEAL_FAILED };
      const record = { ...HEADER, sealedBotToken };
      return persist(CODE.SAVED, () => writeJsonFile(path(), record, { mode: 0o600, endsWithLineBreak: true }));
    },
    // With `force`, a file that isn't there counts as cleared.
    clearToken: () => persist(CODE.CLEARED, () => rmSync(path(), { force: true })),
  };

  function readSealedToken(): string | null {
    // A file that can't be read and one that isn't there both end as null.
    const file = readOr(() => readJsonFile(path()), null);
    return file?.state === 'loaded' ? (asCredentials(file.value)?.sealedBotToken ?? null) : null;
  }
}

function asBotToken(raw: unknown): string | null {
  // Blanks around a pasted token are dropped before the match; anything that isn't text becomes
  // '', which can't match.
  return /^\d{3,20}:[\w-]{30,64}$/.exec(asText(raw)?.trim() ?? '')?.[0] ?? null;
}

/**
 * The change has to be synchronous: a promise that is rejected later would escape this catch and
 * be told as success.
 */
function persist(code: Code, change: () => unknown): TelegramCredentialOutcome {
  try {
    change();
    return { success: true, code };
  } catch {
    return { success: false, error: CODE.PERSIST_FAILED };
  }
}
