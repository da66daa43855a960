/*
 * Turns proxy settings, check results and refusals into words, and converts between saved settings
 * and the form. It touches no page elements: the card passes in plain values and draws what comes
 * back. Failures from saving, checking and the status line all end in the same table of reason
 * codes, so a code reads alike wherever it shows up.
 */
import type { ProxyCheck } from '../../../../src/modules/proxy/browserProxyService.ts';
import type { PublicProxySettings } from '../../../../src/modules/proxy/proxySettingsStore.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { getLanguage, translate } from '../../../i18n/translate.ts';
import type { Tone } from '../../../parts/draw.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { deviceRefusalKey } from '../refusalText.ts';

export type KnownProxy = { settings: PublicProxySettings; lastCheck: ProxyCheck | null };

/**
 * The port is text here, as in its input field; an empty field stands for no port.
 */
export type ProxyForm = Record<'type' | 'host' | 'port' | 'username' | 'password', string> & {
  enabled: boolean;
  clearPassword: boolean;
};

/**
 * Looked up with any string, so a code without an entry is allowed and gets the text for unknown
 * reasons, which names the code.
 */
const BROWSER_PROXY_VIEW_REASON_KEYS: Readonly<Partial<Record<string, TextKey>>> = {
  'proxy-unreachable': 'proxy.reason.unreachable',
  'proxy-auth-failed': 'proxy.reason.authFailed',
  'proxy-timeout': 'proxy.reason.timeout',
  'proxy-tunnel-refused': 'proxy.reason.tunnelRefused',
  'proxy-tls-failed': 'proxy.reason.tlsFailed',
  'proxy-bad-response': 'proxy.reason.badResponse',
  'proxy-settings-invalid': 'proxy.reason.settingsInvalid',
  'proxy-enabled-invalid': 'proxy.reason.settingsInvalid',
  'proxy-type-invalid': 'proxy.reason.typeInvalid',
  'proxy-host-invalid': 'proxy.reason.hostInvalid',
  'proxy-port-invalid': 'proxy.reason.portInvalid',
  'proxy-username-invalid': 'proxy.reason.usernameInvalid',
  'proxy-username-colon': 'proxy.reason.usernameColon',
  'proxy-password-invalid': 'proxy.reason.passwordInvalid',
  'proxy-password-requires-username': 'proxy.reason.passwordRequiresUsername',
  'proxy-socks5-auth-unsupported': 'proxy.reason.socks5AuthUnsupported',
  'proxy-secure-storage-unavailable': 'proxy.reason.secureStorageUnavailable',
  'proxy-password-seal-failed': 'proxy.reason.sealFailed',
  'proxy-settings-persist-failed': 'proxy.reason.persistFailed',
  'proxy-settings-unreadable': 'proxy.reason.settingsUnreadable',
  'proxy-not-configured': 'proxy.reason.notConfigured',
  'proxy-password-unavailable': 'proxy.reason.passwordUnavailable',
  'proxy-password-unreadable': 'proxy.reason.passwordUnreadable',
  'proxy-launch-unresolved': 'proxy.reason.launchUnresolved',
  'proxy-bridge-failed': 'proxy.reason.bridgeFailed',
};

/** Whether the next browser goes through the proxy, goes direct, or is refused. */
export function describeBrowserProxyStatus({ settings, lastCheck }: KnownProxy): { text: string; tone: Tone } {
  const withReason = (key: TextKey, code: string) => `${translate(key)} ${describeBrowserProxyReason(code)}`;
  const blocked = (code: string) => ({ text: withReason('proxy.status.blocked', code), tone: 'danger' as const });
  const muted = (text: string) => ({ text, tone: 'muted' as const });
  const { enabled, unreadable } = settings;

  // Comes first because unreadable settings outrank everything else: even with the proxy off and a
  // good last check, the status is blocked.
  if (unreadable) return blocked('proxy-settings-unreadable');
  if (!lastCheck) return muted(translate(enabled ? 'proxy.status.onUnchecked' : 'proxy.status.off'));
  if (lastCheck.ok) {
    const exit = formatBrowserProxyExit(lastCheck);
    if (enabled) return { text: translate('proxy.status.on', { exit }), tone: 'success' };
    return muted(translate('proxy.status.offChecked', { exit }));
  }
  const { code, tunnelEstablished } = lastCheck;
  // While the proxy is off, its failed check holds nothing up, so the tone stays muted.
  if (!enabled) return muted(withReason('proxy.status.offCheckFailed', code));
  // With the tunnel established, the proxy itself answered and only the exit stayed unknown, so
  // the browser isn't reported as blocked. A timeout without a tunnel is.
  return tunnelEstablished ? muted(withReason('proxy.status.onExitUnknown', code)) : blocked(code);
}

export function formatBrowserProxyExit({ ip, country, city, org }: ProxyCheck & { ok: true }): string {
  return [ip, formatBrowserProxyCountry(country), city, org].flatMap((part) => filledText(part) ?? []).join(', ');
}

/** Null stands for a request that got no answer. */
export function browserProxyFailureText(answer: object | null): string {
  const refusalKey = deviceRefusalKey(answer);
  if (refusalKey) return translate(refusalKey);
  const { error, check } = fieldsOf(answer);
  // The error of the answer goes before the code of its check. With neither, as for null, the
  // bridge failure stands in: the request did not reach the app.
  return describeBrowserProxyReason(filledText(error) ?? filledText(fieldsOf(check).code) ?? 'proxy-bridge-failed');
}

/** The password never comes back to the page. */
export function browserProxyFormFromSettings({ enabled, type, host, port, username }: PublicProxySettings): ProxyForm {
  return { enabled, type, host, port: String(port ?? ''), username, password: '', clearPassword: false };
}

/** Without a password, the saved one stays. */
export function buildBrowserProxySaveInput({ host, port, username, password, ...choices }: ProxyForm): object {
  // The password is left out of the trimming, since spaces can be part of it.
  const typed = { host: host.trim(), port: port.trim(), username: username.trim() };
  // Spreading false adds nothing, so the password key is missing altogether when the field is
  // empty or the clear box is ticked. The box itself travels along in choices.
  return { ...choices, ...typed, ...(password !== '' && !choices.clearPassword && { password }) };
}

function describeBrowserProxyReason(code: string): string {
  return translate(BROWSER_PROXY_VIEW_REASON_KEYS[code] ?? 'proxy.reason.unknown', { code });
}

function formatBrowserProxyCountry(country: string | null): string | null {
  const code = filledText(country);
  // Intl.DisplayNames throws a RangeError for a malformed region code, so anything but two letters
  // is shown as it came.
  if (code === null || !/^[a-z]{2}$/i.test(code)) return code;
  // In English "nl" becomes "NL" and then "Netherlands".
  return new Intl.DisplayNames([getLanguage()], { type: 'region' }).of(code.toUpperCase()) ?? code;
}
