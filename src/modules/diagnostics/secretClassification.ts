/*
 * Recognises secrets by the name of a key or by marker words inside a string, and walks nested
 * data to list the places where either occurs. The walk extends a path at each step down, and a
 * finding holds that path and a reason, not the value. The assertion turns a non-empty list into
 * an error, so a caller can put it in front of data on their way out.
 */
import { isRecord } from '../../utils/readers.ts';

export type SecretFinding = { path: string; reason: 'sensitive-key' | 'sensitive-value' };

const SECRET_CLASS = {
  ACCOUNT_CREDENTIALS: 'account-credentials',
  BROWSER_SESSION: 'browser-session',
  CONTROL_TOKEN: 'control-token',
  NOTIFICATION_TOKEN: 'notification-token',
  AUTH_HEADER: 'auth-header',
  SIGNING_MATERIAL: 'signing-material',
  SECRET_FILESYSTEM_PATH: 'secret-filesystem-path',
} as const;

/** The kinds of secret that the system holds. */
export const SECRET_CLASSIFICATION = [
  {
    secretClass: SECRET_CLASS.ACCOUNT_CREDENTIALS,
    description: "The game account's user name and password, and any login payload made from them.",
    examples: ['TRAVIAN_USERNAME', 'TRAVIAN_PASSWORD'],
  },
  {
    secretClass: SECRET_CLASS.BROWSER_SESSION,
    description: "The browser profile's contents: cookies, local storage, session storage, IndexedDB.",
    examples: ['travian_session/'],
  },
  {
    secretClass: SECRET_CLASS.CONTROL_TOKEN,
    description: 'The lifecycle control bearer token and the contents of its file.',
    examples: ['lifecycle-control-token'],
  },
  {
    secretClass: SECRET_CLASS.NOTIFICATION_TOKEN,
    description: 'The Telegram bot token and chat identifiers.',
    examples: ['TELEGRAM_BOT_TOKEN'],
  },
  {
    secretClass: SECRET_CLASS.AUTH_HEADER,
    description: 'Authorisation and bearer headers of any request, outgoing or incoming.',
    examples: ['Authorization'],
  },
  {
    secretClass: SECRET_CLASS.SIGNING_MATERIAL,
    description: 'Private keys and certificates for code signing and notarisation.',
    examples: ['signingKey', 'privateKey'],
  },
  {
    secretClass: SECRET_CLASS.SECRET_FILESYSTEM_PATH,
    description: 'File system paths that locate credentials or the browser profile.',
    examples: ['.env', 'travian_session'],
  },
] as const;

/**
 * Entries must be lower case without separators, since they are sought in normalised keys:
 * "private_key" written here would match nothing.
 */
export const SENSITIVE_KEY_TOKENS = [
  'password',
  'passphrase',
  'secret',
  'token',
  'cookie',
  'credential',
  'bearer',
  'authorization',
  'privatekey',
  'signingkey',
  'certificate',
  'apikey',
  'sessionstorage',
  'localstorage',
] as const;

/**
 * These keep their underscores and hyphens, because a value is only put in lower case before the
 * search.
 */
const SENSITIVE_VALUE_TOKENS = [
  'travian_session',
  'lifecycle-control-token',
  'travian_username',
  'travian_password',
  'telegram_bot_token',
] as const;

/** "X-Api-Key" and "api_key" say the same. */
export function normalizeKey(key: string): string {
  return key.toLowerCase().replace(/[^a-z0-9]/g, '');
}

/** Rather one too many: "tokenCount" counts as secret too. */
function isSecretClassifiedKey(key: string): boolean {
  const normalized = normalizeKey(key);
  return SENSITIVE_KEY_TOKENS.some((token) => normalized.includes(token));
}

/**
 * A marker anywhere in the string is enough, so a whole path or sentence is classified by one word
 * in it. Numbers, booleans and null are not classified by value.
 */
export function isSecretClassifiedValue(value: unknown): boolean {
  const text = typeof value === 'string' ? value.toLowerCase() : '';
  return SENSITIVE_VALUE_TOKENS.some((token) => text.includes(token));
}

/** What looks secret in plain data that are about to leave the process. */
export function findSecretClassifiedFields(projection: unknown, basePath = ''): SecretFinding[] {
  if (Array.isArray(projection)) {
    // Indexes join the path without a dot, which gives paths such as "accounts[0].password".
    return projection.flatMap((element, index) => findSecretClassifiedFields(element, `${basePath}[${index}]`));
  }
  if (!isRecord(projection)) {
    return isSecretClassifiedValue(projection) ? [{ path: basePath, reason: 'sensitive-value' }] : [];
  }
  return Object.entries(projection).flatMap(([key, value]): SecretFinding[] => {
    const path = basePath ? `${basePath}.${key}` : key;
    const inside = findSecretClassifiedFields(value, path);
    // A sensitive key does not end the walk. For { token: 'travian_session' } the path "token" is
    // listed twice, once for the key and once for the value.
    return isSecretClassifiedKey(key) ? [{ path, reason: 'sensitive-key' }, ...inside] : inside;
  });
}

export function assertNoSecretClassifiedFields(projection: unknown, label = 'projection'): true {
  // The message names paths and reasons only, so the error does not repeat the values it reports.
  const findings = findSecretClassifiedFields(projection).map(({ path, reason }) => `${path} (${reason})`);
  if (findings.length === 0) return true;
  throw new Error(`The ${label} must never carry secret-classified data: ${findings.join(', ')}.`);
}
