/*
 * Judges a diagnostics key by its name alone, testing the normalised key against one pattern that
 * is built when the module loads.
 */
import { normalizeKey, SENSITIVE_KEY_TOKENS } from '../secretClassification.ts';

const SENSITIVE_KEY_FRAGMENTS = [
  ...SENSITIVE_KEY_TOKENS,
  'passwd',
  'session',
  'databaseurl',
  'connectionstring',
  'username',
  'chatid',
] as const;

const SENSITIVE_EXACT_KEYS = [
  'auth',
  'pwd',
  'dsn',
  'jwt',
  'sid',
  'pem',
  'privkey',
  'signature',
  'envelope',
  'lease',
  'rawlease',
  'signedlease',
  'leaseenvelope',
  'leaseblob',
  'env',
  'processenv',
  'dotenv',
] as const;

/**
 * Exact names must be the whole key, so "sid" matches and "inside" does not; fragments match
 * anywhere.
 */
const SENSITIVE = new RegExp(`^(?:${SENSITIVE_EXACT_KEYS.join('|')})$|signature$|${SENSITIVE_KEY_FRAGMENTS.join('|')}`);

export function isSensitiveDiagnosticsKey(key: string): boolean {
  return SENSITIVE.test(normalizeKey(key));
}
