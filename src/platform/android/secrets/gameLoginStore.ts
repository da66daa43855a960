/*
 * Keeps one username and password as a sealed JSON record in the folder it is handed. Saving
 * checks both texts, seals them separately and writes one file; reading goes the other way and
 * puts the unsealed texts through the same checks. Nothing is cached, so a change of key or file
 * shows at the next call. Failures come back as a code, null or a flag.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFile, writeFileWhole } from '../../../modules/storage/jsonFile.ts';
import { asBase64, type CredentialCipher, canSeal, sealText, unsealText } from '../../../modules/storage/sealedText.ts';
import { asText, oneOf, recordOf } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';

/** The game login, sealed, in a file that no export and no workspace gets. Nothing here throws or logs. */
export type GameLoginCredentialStore = Readonly<{
  /** Null also when it can't be unsealed on this device. */
  read(): GameLogin | null;
  save(login: { username?: unknown; password?: unknown }): GameLoginOutcome;
  clear(): GameLoginOutcome;
  describe(): GameLoginStatus;
}>;

type GameLogin = Readonly<{ username: string; password: string }>;
export type GameLoginOutcome = Readonly<{ ok: boolean; code: Code }>;
export type GameLoginStatus = Readonly<{ saved: boolean; savedUnreadable: boolean; secureStorageAvailable: boolean }>;

type Code = (typeof GAME_LOGIN_CODE)[keyof typeof GAME_LOGIN_CODE];

const GAME_LOGIN_CODE = {
  SAVED: 'game-login-saved',
  CLEARED: 'game-login-cleared',
  INVALID_USERNAME: 'invalid-game-login-username',
  INVALID_PASSWORD: 'invalid-game-login-password',
  STORAGE_UNAVAILABLE: 'game-login-secure-storage-unavailable',
  SEAL_FAILED: 'game-login-seal-failed',
  PERSIST_FAILED: 'game-login-persist-failed',
} as const;

const GAME_LOGIN_FILE_NAME = 'game-login-credentials.json';
const MAX_USERNAME_LENGTH = 100;
const MAX_PASSWORD_LENGTH = 128;
const HEADER = { kind: 'taloven-game-login-credentials', recordVersion: 1, protection: 'android-keystore' } as const;

/**
 * The header must match exactly: a `recordVersion` of `"1"` as text makes the whole record null,
 * which `describe` then reports as not saved.
 */
const asSealedLogin = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  protection: oneOf([HEADER.protection]),
  sealedUsername: asBase64,
  sealedPassword: asBase64,
});
/**
 * Trimmed before the length is measured, so ' Ada ' is stored as 'Ada'.
 */
const asUsername = (raw: unknown) => asTypable(asText(raw)?.trim(), MAX_USERNAME_LENGTH);
/**
 * Not trimmed, since outer spaces can belong to a password.
 */
const asPassword = (raw: unknown) => asTypable(asText(raw), MAX_PASSWORD_LENGTH);

export function createGameLoginCredentialStore(
  folder: () => string,
  cipher: CredentialCipher,
): GameLoginCredentialStore {
  // Worked out inside the guarded callbacks, so a `folder()` that throws while saving or clearing
  // ends as PERSIST_FAILED.
  const path = () => join(folder(), GAME_LOGIN_FILE_NAME);

  return Object.freeze<GameLoginCredentialStore>({
    read,
    save(login) {
      const username = asUsername(login.username);
      const password = asPassword(login.password);
      if (username === null) return refusal(GAME_LOGIN_CODE.INVALID_USERNAME);
      if (password === null) return refusal(GAME_LOGIN_CODE.INVALID_PASSWORD);
      if (!canSeal(cipher)) return refusal(GAME_LOGIN_CODE.STORAGE_UNAVAILABLE);
      const sealedUsername = sealText(cipher, username);
      const sealedPassword = sealText(cipher, password);
      // Both seals must exist before anything is written, so a failure here leaves an earlier
      // saved login untouched.
      if (sealedUsername === null || sealedPassword === null) return refusal(GAME_LOGIN_CODE.SEAL_FAILED);
      const text = `${JSON.stringify({ ...HEADER, sealedUsername, sealedPassword }, null, 2)}\n`;
      return persist(GAME_LOGIN_CODE.SAVED, () => writeFileWhole(path(), text, { mode: 0o600 }));
    },
    // `force` lets a missing file count as cleared, so clearing twice succeeds.
    clear: () => persist(GAME_LOGIN_CODE.CLEARED, () => rmSync(path(), { force: true })),
    describe() {
      const saved = readSealed() !== null;
      // `saved` needs only a well-formed record. With the cipher unavailable `read` is null too,
      // so such a record then counts as unreadable.
      return Object.freeze({ saved, savedUnreadable: saved && !read(), secureStorageAvailable: canSeal(cipher) });
    },
  });

  function read(): GameLogin | null {
    const sealed = canSeal(cipher) && readSealed();
    if (!sealed) return null;
    const username = asUsername(unsealText(cipher, sealed.sealedUsername));
    const password = asPassword(unsealText(cipher, sealed.sealedPassword));
    return username && password ? Object.freeze({ username, password }) : null;
  }

  function readSealed() {
    const file = readOr(() => readJsonFile(path()), null);
    return file?.state === 'loaded' ? asSealedLogin(file.value) : null;
  }
}

function asTypable(text: string | null | undefined, maxLength: number): string | null {
  // Empty text gives null, and the limit itself still passes: 100 units for a username, 101 not.
  // Control characters and DEL are refused, so 'a\tb' fails.
  return text && text.length <= maxLength && ![...text].some((sign) => sign < ' ' || sign === '\x7f') ? text : null;
}

/**
 * `change` has to be synchronous: a promise that rejects later would escape this catch and be
 * answered as ok.
 */
function persist(code: Code, change: () => void): GameLoginOutcome {
  try {
    change();
    return Object.freeze({ ok: true, code });
  } catch {
    return refusal(GAME_LOGIN_CODE.PERSIST_FAILED);
  }
}

const refusal = (code: Code): GameLoginOutcome => Object.freeze({ ok: false, code });
