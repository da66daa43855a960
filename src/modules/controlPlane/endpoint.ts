/*
 * Chooses the control plane's address and checks it. The environment, the package metadata and a
 * built-in development address are tried in that order; the first with text in it wins, and only
 * that one is checked. The result carries either an address or a refusal code, along with the
 * source it came from.
 */
import { asFilledText, asRecord, type JsonRecord } from '../../utils/readers.ts';

/**
 * Told apart by ok: an address and a code are never both set, so a null baseUrl is enough to know
 * that there was a refusal.
 */
type EndpointCheck = Readonly<
  | { ok: true; code: null; baseUrl: string; origin: string }
  | { ok: false; code: ConfigurationCode; baseUrl: null; origin: null }
>;

export type EndpointConfiguration = EndpointCheck &
  Readonly<{ source: EndpointSource | null; developmentRuntime: boolean; packaged: boolean; channel: string | null }>;

export type EndpointSources = {
  env: NodeJS.ProcessEnv;
  packaged: boolean;
  channel: string | null;
  packageMetadata: JsonRecord | null;
};

type ConfigurationCode = (typeof CONTROL_PLANE_CONFIGURATION_CODE)[keyof typeof CONTROL_PLANE_CONFIGURATION_CODE];
type EndpointSource = (typeof CONTROL_PLANE_ENDPOINT_SOURCE)[keyof typeof CONTROL_PLANE_ENDPOINT_SOURCE];

export const TALOVEN_METADATA_FIELD = 'taloven';
export const DEVELOPMENT_RELEASE_CHANNEL = 'dev';

const CONTROL_PLANE_URL_ENV_VAR = 'TALOVEN_CONTROL_PLANE_URL';
const CONTROL_PLANE_URL_METADATA_KEY = 'controlPlaneUrl';
const DEVELOPMENT_CONTROL_PLANE_URL = 'http://127.0.0.1:4781';
/**
 * URL keeps the brackets around an IPv6 hostname, so they belong in the entry.
 */
const LOOPBACK_HOSTNAMES = ['127.0.0.1', 'localhost', '[::1]'];

const CONTROL_PLANE_CONFIGURATION_CODE = {
  ENDPOINT_MISSING: 'control-plane-endpoint-missing',
  ENDPOINT_INVALID: 'control-plane-endpoint-invalid',
  ENDPOINT_INSECURE: 'control-plane-endpoint-insecure',
} as const;

const CONTROL_PLANE_ENDPOINT_SOURCE = {
  ENVIRONMENT: 'environment',
  PACKAGE_METADATA: 'package-metadata',
  DEVELOPMENT_DEFAULT: 'development-default',
} as const;

/** The device's credential goes there: the environment has no say over a packaged build, and a wrong value stays wrong. */
export function resolveControlPlaneConfiguration(sources: EndpointSources): EndpointConfiguration {
  const { env, packaged, channel, packageMetadata } = sources;
  const isDevelopmentChannel = channel === DEVELOPMENT_RELEASE_CHANNEL;
  const developmentRuntime = isDevelopmentChannel && !packaged;
  const { ENVIRONMENT, PACKAGE_METADATA, DEVELOPMENT_DEFAULT } = CONTROL_PLANE_ENDPOINT_SOURCE;
  // The order is the precedence. A packaged build puts false in the first place, and false is no
  // text, so the search moves on.
  const candidates: [EndpointSource, unknown][] = [
    [ENVIRONMENT, !packaged && env[CONTROL_PLANE_URL_ENV_VAR]],
    [PACKAGE_METADATA, asRecord(packageMetadata?.[TALOVEN_METADATA_FIELD])?.[CONTROL_PLANE_URL_METADATA_KEY]],
    [DEVELOPMENT_DEFAULT, developmentRuntime && DEVELOPMENT_CONTROL_PLANE_URL],
  ];
  // With no candidate, the empty array leaves source null and value undefined, which the check
  // reports as ENDPOINT_MISSING.
  const [source = null, value] = candidates.find(([, candidate]) => asFilledText(candidate)) ?? [];
  // The channel alone counts here, not developmentRuntime: a packaged dev build gets no built-in
  // address, yet its metadata may name a loopback one over HTTP.
  const check = validateControlPlaneEndpoint(value, { developmentRuntime: isDevelopmentChannel });
  return Object.freeze({ ...check, source, developmentRuntime, packaged, channel });
}

function validateControlPlaneEndpoint(raw: unknown, { developmentRuntime = false }): EndpointCheck {
  const text = asFilledText(raw);
  if (!text) return refuse('ENDPOINT_MISSING');
  if (!URL.canParse(text)) return refuse('ENDPOINT_INVALID');
  const { username, password, search, hash, protocol, hostname, origin, pathname } = new URL(text);
  // The base is rebuilt from origin and path below, so these parts would vanish without a word;
  // they are refused instead.
  if (username || password || search || hash) return refuse('ENDPOINT_INVALID');
  if (protocol === 'http:') {
    if (!developmentRuntime || !LOOPBACK_HOSTNAMES.includes(hostname)) return refuse('ENDPOINT_INSECURE');
  } else if (protocol !== 'https:') return refuse('ENDPOINT_INVALID');
  // Request paths are appended to this, so closing slashes are cut: /p/// becomes /p, and a bare /
  // becomes nothing.
  return { ok: true, code: null, baseUrl: origin + pathname.replace(/\/+$/, ''), origin };
}

function refuse(why: keyof typeof CONTROL_PLANE_CONFIGURATION_CODE): EndpointCheck {
  return { ok: false, code: CONTROL_PLANE_CONFIGURATION_CODE[why], baseUrl: null, origin: null };
}
