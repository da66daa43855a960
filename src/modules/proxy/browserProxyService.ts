import { isIPv6 } from 'node:net';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { nowIso } from '../../utils/isoTime.ts';
import type { CheckExit, ExitAddress, ExitCheckCode, ExitCheckResult } from './exitCheck.ts';
import type { ProxyAccess } from './proxySettings.ts';
import type {
  OpenedProxy,
  ProxyAccessRefusal,
  ProxySaveRefusal,
  ProxySettingsStore,
  PublicProxySettings,
} from './proxySettingsStore.ts';

type ProxyCheckCode = ExitCheckCode | ProxyAccessRefusal;

/** The record of an exit check, as the control page sees it. */
export type ProxyCheck = {
  /** Asked for by the owner, or made before a browser start. */
  source: 'manual' | 'launch';
  checkedAt: string;
} & (
  | ({ ok: true; code: null; tunnelEstablished: true } & ExitAddress)
  | { ok: false; code: ProxyCheckCode; tunnelEstablished: boolean }
);

type Known = { settings: PublicProxySettings; lastCheck: ProxyCheck | null };

export type ProxySaveResult =
  | ({ success: true; code: 'proxy-settings-saved' } & Known)
  | ({ success: false; error: ProxySaveRefusal['error']; field: ProxySaveRefusal['field'] } & Known);

export type BrowserProxy = { server: string; username?: string; password?: string };

/** How the next browser reaches the game: through a proxy, directly (null), or not at all. */
export type ProxyLaunch =
  { ok: true; proxy: BrowserProxy | null } | { ok: false; code: ProxyCheckCode | 'proxy-launch-unresolved' };

export type BrowserProxyService = {
  getSettings(): { success: true } & Known;
  /** Applies at the next browser start. */
  save(input: unknown): ProxySaveResult;
  /** Checks the stored proxy, also while it is switched off. */
  check(): Promise<{ success: boolean; check: ProxyCheck } & Known>;
  /** Decides before a browser start, with a check of its own; throws only when aborted. */
  decideLaunch(signal?: AbortSignal): Promise<ProxyLaunch>;
  /** The stored login, for whoever must keep it out of a file. */
  listSecrets(): string[];
};

export type BrowserProxyDeps = { settings: ProxySettingsStore; checkExit: CheckExit };

const log = createLogger('PROXY', '🌐');

export function createBrowserProxyService({ settings, checkExit }: BrowserProxyDeps): BrowserProxyService {
  let lastCheck: ProxyCheck | null = null;
  let saves = 0;

  const known = (): Known => ({ settings: settings.getPublicSettings(), lastCheck });

  return {
    getSettings: () => ({ success: true, ...known() }),

    listSecrets() {
      const opened = settings.open();
      return [settings.getPublicSettings().username, ...(opened.ok ? [opened.proxy.password] : [])];
    },

    save(input) {
      const saved = settings.save(input);
      if (!saved.ok) return { success: false, error: saved.error, field: saved.field, ...known() };
      saves += 1;
      lastCheck = null;
      return { success: true, code: 'proxy-settings-saved', ...known() };
    },

    async check() {
      const check = await examine(settings.open(), 'manual');
      return { success: check.ok, check, ...known() };
    },

    async decideLaunch(signal) {
      try {
        const { enabled, unreadable } = settings.getPublicSettings();
        if (!enabled && !unreadable) return { ok: true, proxy: null };
        const opened = settings.open();
        const check = await examine(opened, 'launch', signal);
        if (!opened.ok) return opened;
        if (!check.tunnelEstablished) return { ok: false, code: check.code };
        log.info(`The browser starts through the proxy; exit IP ${check.ok ? check.ip : `unknown (${check.code})`}.`);
        return { ok: true, proxy: asBrowserProxy(opened.proxy) };
      } catch (error) {
        signal?.throwIfAborted();
        log.error(`The proxy state could not be determined: ${safeErrorMessage(error)}`);
        return { ok: false, code: 'proxy-launch-unresolved' };
      }
    },
  };

  async function examine(opened: OpenedProxy, source: ProxyCheck['source'], signal?: AbortSignal): Promise<ProxyCheck> {
    const savesBefore = saves;
    const result = opened.ok ? await checkExit(opened.proxy, signal) : { ...opened, tunnelEstablished: false };
    const check = publicCheck(result, source);
    // A save meanwhile made this a check of something else.
    if (saves === savesBefore) lastCheck = check;
    return check;
  }
}

function publicCheck(
  result: ExitCheckResult | { ok: false; code: ProxyAccessRefusal; tunnelEstablished: boolean },
  source: ProxyCheck['source'],
): ProxyCheck {
  const about = { source, checkedAt: nowIso() };
  return result.ok
    ? { ok: true, code: null, tunnelEstablished: true, ...about, ...result.exit }
    : { ...result, ...about };
}

function asBrowserProxy({ type, host, port, username, password }: ProxyAccess): BrowserProxy {
  const server = `${type}://${isIPv6(host) ? `[${host}]` : host}:${port}`;
  return username ? { server, username, password } : { server };
}
