import { isIP } from 'node:net';
import {
  asBoolean,
  asDecimal,
  asInteger,
  asText,
  type JsonRecord,
  oneOf,
  type Reader,
  within,
} from '../../utils/readers.ts';

export type ProxyType = 'http' | 'socks5';

/** One proxy for the whole application; host and port may be missing while it is switched off. */
export type ProxySettings = {
  enabled: boolean;
  type: ProxyType;
  host: string;
  port: number | null;
  username: string;
};

/** A proxy that can be used. */
export type ProxyAccess = { type: ProxyType; host: string; port: number; username: string; password: string };

export type ProxyField = 'enabled' | 'type' | 'host' | 'port' | 'username' | 'password';

export type ProxyFieldCode =
  | 'proxy-enabled-invalid'
  | 'proxy-type-invalid'
  | 'proxy-host-invalid'
  | 'proxy-port-invalid'
  | 'proxy-username-invalid'
  | 'proxy-username-colon'
  | 'proxy-password-invalid'
  | 'proxy-password-requires-username'
  | 'proxy-socks5-auth-unsupported';

export type ProxyFieldRefusal = { valid: false; error: ProxyFieldCode; field: ProxyField };

export const PROXY_DEFAULTS: Readonly<ProxySettings> = {
  enabled: false,
  type: 'http',
  host: '',
  port: null,
  username: '',
};

const HOST_NAME = /^(?=.{1,253}$)[a-z0-9_]([a-z0-9_-]{0,62})(\.[a-z0-9_][a-z0-9_-]{0,62})*\.?$/i;
const LONGEST_LOGIN = 256;

const asType = oneOf<ProxyType>(['http', 'socks5']);
const asPort = within(1, 65_535, (raw) => asInteger(asDecimal(raw)));

const asHost: Reader<string> = (raw) => {
  if (typeof raw !== 'string') return null;
  const host = raw.trim().replace(/^\[(.*)\]$/, '$1');
  return isIP(host) || HOST_NAME.test(host) ? host : null;
};

/** One line of a login; empty when there is none. */
export const asLoginText: Reader<string> = (raw) => {
  const text = asText(raw ?? '');
  return text !== null && text.length <= LONGEST_LOGIN && !/[\r\n]/.test(text) ? text : null;
};

/** Checks what the owner entered, or what a file holds. */
export function checkProxySettings(
  raw: JsonRecord,
  hasPassword: boolean,
): { valid: true; value: ProxySettings } | ProxyFieldRefusal {
  const enabled = asBoolean(raw.enabled);
  if (enabled === null) return refuse('proxy-enabled-invalid', 'enabled');
  const type = asType(raw.type);
  if (type === null) return refuse('proxy-type-invalid', 'type');

  const mayLack = (value: unknown) => !enabled && isBlank(value);
  const host = mayLack(raw.host) ? '' : asHost(raw.host);
  if (host === null) return refuse('proxy-host-invalid', 'host');
  const port = asPort(raw.port);
  if (port === null && !mayLack(raw.port)) return refuse('proxy-port-invalid', 'port');

  const username = asLoginText(raw.username)?.trim();
  if (username === undefined) return refuse('proxy-username-invalid', 'username');
  if (username.includes(':')) return refuse('proxy-username-colon', 'username');
  if (type === 'socks5' && (username || hasPassword)) return refuse('proxy-socks5-auth-unsupported', 'type');
  if (hasPassword && !username) return refuse('proxy-password-requires-username', 'username');
  return { valid: true, value: { enabled, type, host, port, username } };
}

function isBlank(value: unknown): boolean {
  return value === undefined || value === null || (typeof value === 'string' && value.trim() === '');
}

function refuse(error: ProxyFieldCode, field: ProxyField): ProxyFieldRefusal {
  return { valid: false, error, field };
}
