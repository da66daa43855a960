import { existsSync } from 'node:fs';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { asRecord, asText } from '../../utils/readers.ts';
import { createJsonStore } from '../storage/jsonStore.ts';
import { type CredentialCipher, canSeal, sealText, unsealText } from '../storage/sealedText.ts';
import {
  asLoginText,
  checkProxySettings,
  PROXY_DEFAULTS,
  type ProxyAccess,
  type ProxyField,
  type ProxyFieldCode,
  type ProxySettings,
} from './proxySettings.ts';

/** What may be shown: everything but the password. */
export type PublicProxySettings = ProxySettings & {
  hasPassword: boolean;
  /** Something is stored, and it can't be used. */
  unreadable: boolean;
  secureStorageAvailable: boolean;
};

export type ProxySaveRefusal = {
  ok: false;
  error:
    | ProxyFieldCode
    | 'proxy-secure-storage-unavailable'
    | 'proxy-password-seal-failed'
    | 'proxy-settings-persist-failed';
  field: ProxyField | null;
};

export type ProxyAccessRefusal =
  'proxy-settings-unreadable' | 'proxy-not-configured' | 'proxy-password-unavailable' | 'proxy-password-unreadable';

export type OpenedProxy = { ok: true; proxy: ProxyAccess } | { ok: false; code: ProxyAccessRefusal };

export type ProxySettingsStore = {
  getPublicSettings(): PublicProxySettings;
  save(input: unknown): { ok: true } | ProxySaveRefusal;
  /** The stored proxy with its password opened, whether or not it is switched on. */
  open(): OpenedProxy;
};

type StoredProxy = { settings: ProxySettings; sealedPassword: string };

const LABEL = 'PROXY SETTINGS';
const SEALED = /^[A-Za-z0-9+/]*={0,2}$/;

export function createProxySettingsStore(folder: () => string, cipher: CredentialCipher): ProxySettingsStore {
  const file = createJsonStore({
    folder,
    fileName: 'browser-proxy.json',
    label: LABEL,
    content: 'browser proxy settings',
  });
  const log = createLogger(LABEL, '🌐');

  return {
    getPublicSettings() {
      const stored = read();
      return {
        ...(stored?.settings ?? PROXY_DEFAULTS),
        hasPassword: Boolean(stored?.sealedPassword),
        unreadable: stored === null,
        secureStorageAvailable: canSeal(cipher),
      };
    },

    save(input) {
      const form = asRecord(input) ?? {};
      const typed = form.clearPassword === true ? '' : asLoginText(form.password);
      if (typed === null) return refuse('proxy-password-invalid', 'password');
      const kept = form.clearPassword === true ? '' : (read()?.sealedPassword ?? '');

      const checked = checkProxySettings(form, Boolean(typed || kept));
      if (!checked.valid) return refuse(checked.error, checked.field);
      if (typed && !canSeal(cipher)) return refuse('proxy-secure-storage-unavailable', 'password');
      const sealedPassword = typed ? sealText(cipher, typed) : kept;
      if (sealedPassword === null) return refuse('proxy-password-seal-failed', 'password');
      try {
        file.save({ ...checked.value, sealedPassword });
      } catch (error) {
        log.warn(`The proxy settings could not be written: ${safeErrorMessage(error)}`);
        return refuse('proxy-settings-persist-failed', null);
      }
      return { ok: true };
    },

    open() {
      const stored = read();
      if (!stored) return { ok: false, code: 'proxy-settings-unreadable' };
      const { type, host, port, username } = stored.settings;
      if (!host || port === null) return { ok: false, code: 'proxy-not-configured' };
      if (!stored.sealedPassword) return { ok: true, proxy: { type, host, port, username, password: '' } };

      if (!canSeal(cipher)) return { ok: false, code: 'proxy-password-unavailable' };
      const password = unsealText(cipher, stored.sealedPassword);
      if (password === null) return { ok: false, code: 'proxy-password-unreadable' };
      return { ok: true, proxy: { type, host, port, username, password } };
    },
  };

  /** The defaults when nothing is stored; null when what is stored can't be trusted. */
  function read(): StoredProxy | null {
    const stored = file.inspect();
    // A blank file held settings once; without them the browser would go out from the owner's own address.
    if (stored.state === 'missing' && !existsSync(file.path())) return { settings: PROXY_DEFAULTS, sealedPassword: '' };
    const record = stored.state === 'loaded' ? asRecord(stored.value) : null;
    const sealedPassword = asText(record?.sealedPassword);
    if (!record || sealedPassword === null || !SEALED.test(sealedPassword)) return null;
    const checked = checkProxySettings(record, sealedPassword !== '');
    return checked.valid ? { settings: checked.value, sealedPassword } : null;
  }
}

function refuse(error: ProxySaveRefusal['error'], field: ProxyField | null): ProxySaveRefusal {
  return { ok: false, error, field };
}
