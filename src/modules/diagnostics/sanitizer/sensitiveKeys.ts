import { normalizeKey } from '../secretClassification.ts';

export const SENSITIVE_KEY_FRAGMENTS = [
  'password',
  'passwd',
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
  'session',
  'localstorage',
  'databaseurl',
  'connectionstring',
  'username',
  'chatid',
] as const;

export const SENSITIVE_EXACT_KEYS = [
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

const SENSITIVE = new RegExp(`^(?:${SENSITIVE_EXACT_KEYS.join('|')})$|signature$|${SENSITIVE_KEY_FRAGMENTS.join('|')}`);

export function isSensitiveDiagnosticsKey(key: string): boolean {
  return SENSITIVE.test(normalizeKey(key));
}
