/*
 * Fetches a world's inactive-player data from the control plane and keeps the latest valid answer
 * for each host, in memory and, where allowed, on disk. An exchange first registers interest in
 * the world if that is due, then fetches with the entity tag of the kept entry, so that unchanged
 * data need not be sent again. Failures come back as outcomes with a state and a reason, and leave
 * the kept entry as it was. Registration times live only in memory, so a new instance registers
 * again.
 */
import { createLogger } from '../../../logging/logger.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { ControlPlaneInput } from '../../controlPlane/methods.ts';
import type { DeviceAuthCode, GatewayAnswer, GatewayFailure } from '../../workspace/deviceAuthContract.ts';
import { CACHE_VERSION, type InactiveFinderCache, type InactiveFinderCacheEntry } from './finderCache.ts';
import { isValidInactiveResponse } from './inactiveResponse.ts';

/** Who is asked for the world's data. */
export type WorldDataGateway = {
  callAuthenticated<Method extends 'registerWorldInterest' | 'getWorldInactivePlayers'>(
    method: Method,
    input: ControlPlaneInput<Method>,
  ): Promise<GatewayAnswer>;
};

export type WorldDataOutcome = {
  state: 'idle' | 'ok' | 'unavailable' | 'unreachable' | 'response-invalid' | typeof LIMIT | typeof NOT_FOUND;
  reason: string | null;
};

export type WorldDataExchangeDeps = {
  gateway: WorldDataGateway;
  cache: InactiveFinderCache;
  isPersistenceBlocked: () => boolean;
  /** Only a world that is being played is registered. */
  isPlaying: (host: string) => boolean;
};

export const finderLog = createLogger('FARM FINDER', '🔎');

const WORLD_INTEREST_REFRESH_INTERVAL_MS = 12 * 3_600_000;
const LIMIT = 'world-interest-limit';
const NOT_FOUND = 'world-interest-not-found';
const OK: WorldDataOutcome = { state: 'ok', reason: null };
/** This device can't use the control plane at all. */
const UNAVAILABLE_CODES: readonly DeviceAuthCode[] = [
  'CONFIGURATION_ERROR',
  'CREDENTIAL_ABSENT',
  'SECURE_STORAGE_UNAVAILABLE',
  'CREDENTIAL_UNREADABLE',
];

/** What is said to the control plane about a world, and what is kept of its answers. No failure clears the data. */
export function createWorldDataExchange({ gateway, cache, isPersistenceBlocked, isPlaying }: WorldDataExchangeDeps) {
  const registeredAt = new Map<string, number>();
  const entries = new Map<string, InactiveFinderCacheEntry | null>();

  return { exchange, entryOf, wantsRegistration, registeredAt: (host: string) => registeredAt.get(host) };

  async function exchange(host: string): Promise<WorldDataOutcome> {
    if (wantsRegistration(host)) {
      const registered = await register(host);
      // These two would also defeat the fetch. Any other failure, such as a lost answer, doesn't
      // stop it, since the world may be registered already.
      if (registered.state === LIMIT || registered.state === 'unavailable') return registered;
    }
    const fetched = await fetchData(host);
    // The plane can forget a world before the 12 hours are over, so its answer overrides the local
    // clock, but just for a world being played.
    if (fetched.state !== NOT_FOUND || !isPlaying(host)) return fetched;
    const registered = await register(host);
    // One more fetch and no loop: if this one fails too, its outcome is returned.
    if (registered.state === 'ok') return fetchData(host);
    return registered.state === LIMIT ? registered : fetched;
  }

  function wantsRegistration(host: string): boolean {
    const last = registeredAt.get(host);
    return isPlaying(host) && (last === undefined || Date.now() - last >= WORLD_INTEREST_REFRESH_INTERVAL_MS);
  }

  async function register(host: string): Promise<WorldDataOutcome> {
    const answer = await gateway.callAuthenticated('registerWorldInterest', { host });
    if (!answer.ok) return outcomeOf(answer);
    // Set only after a confirmed answer, so that a failed registration is due again at the next
    // exchange.
    registeredAt.set(host, Date.now());
    return OK;
  }

  async function fetchData(host: string): Promise<WorldDataOutcome> {
    const known = entryOf(host);
    const input = { host, entityTag: known?.entityTag ?? null };
    const answer = await gateway.callAuthenticated('getWorldInactivePlayers', input);
    if (!answer.ok) return outcomeOf(answer);
    // "Not modified" makes sense only against a kept entry. That entry stays untouched, including
    // its receivedAt, which tells when the data came and not when they were last confirmed.
    if (answer.notModified) return known ? OK : { state: 'response-invalid', reason: 'not-modified-without-cache' };
    const { body: response, entityTag = null } = answer;
    // Checked before keeping, so a malformed answer can't replace good data.
    if (!isValidInactiveResponse(response, host)) return { state: 'response-invalid', reason: 'response-malformed' };
    keep({ version: CACHE_VERSION, host, entityTag, receivedAt: nowIso(), response });
    return OK;
  }

  function entryOf(host: string): InactiveFinderCacheEntry | null {
    // has and not get, because null is a remembered result too: a host without a usable cache file
    // is looked up on disk once.
    if (!entries.has(host)) {
      const stored = readOr(() => cache.loadInactiveFinderCache(host).entry, null);
      entries.set(host, stored);
    }
    return entries.get(host) ?? null;
  }

  function keep(entry: InactiveFinderCacheEntry): void {
    // Memory comes first, so the data are usable even when the write is blocked or fails. A
    // blocked write is intended and gives no warning.
    entries.set(entry.host, entry);
    if (isPersistenceBlocked() || readOr(() => cache.saveInactiveFinderCache(entry).ok, false)) return;
    finderLog.warn(`${entry.host}: the inactive-player data could not be cached on this device.`);
  }
}

function outcomeOf({ code, serverReason }: GatewayFailure): WorldDataOutcome {
  // The server's own reason goes before the code, as it says more: a missing registration can be
  // repaired, while a plain code just separates a device that can't ask from a plane that didn't
  // answer.
  if (serverReason === NOT_FOUND) return { state: NOT_FOUND, reason: NOT_FOUND };
  if (serverReason === LIMIT) return { state: LIMIT, reason: null };
  return { state: UNAVAILABLE_CODES.includes(code) ? 'unavailable' : 'unreachable', reason: code };
}
