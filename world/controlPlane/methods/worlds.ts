import { createHash } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import { censusOf, type Resident } from '../../census.ts';
import type { Core } from '../core.ts';
import { forMembers, Reply, refuse, refuseField } from '../routes.ts';

/** The daily data of the worlds that the workspace has asked for. */
export function serveWorlds({ clock }: Core) {
  const worlds = {
    /** So many worlds may be followed. */
    limit: 3,
    followed: new Set<string>(),
    /** Who lives in a world, by its host; a followed one without an entry is pending. */
    residents: new Map<string, () => readonly Resident[]>(),
    /** The entity tag that came with each request for data. */
    askedWith: [] as (string | null)[],

    methods: {
      registerWorldInterest: forMembers('PUT /worlds/interest', ({ body: { host } }) => {
        if (typeof host !== 'string') refuseField('host');
        if (!worlds.followed.has(host) && worlds.followed.size >= worlds.limit) refuse(409, 'world-interest-limit');
        worlds.followed.add(host);
        return {};
      }),

      getWorldInactivePlayers: forMembers('GET /worlds/:host/inactive', ({ params: { host = '' }, headers }): Reply => {
        const known = headers['if-none-match'] ?? null;
        worlds.askedWith.push(known);
        if (!worlds.followed.has(host)) refuse(404, 'world-interest-not-found');
        const text = JSON.stringify(dataOf(host));
        const etag = `"${createHash('sha256').update(text).digest('base64url')}"`;
        if (known === etag) return new Reply(304, '', { etag });
        if (!headers['accept-encoding']?.includes('gzip')) return new Reply(200, text, { etag });
        return new Reply(200, gzipSync(text), { etag, 'content-encoding': 'gzip' });
      }),
    },
  };
  return worlds;

  function dataOf(host: string): object {
    const residents = worlds.residents.get(host)?.();
    if (residents) return censusOf(residents, { host, now: clock.now() });
    return { ...censusOf([], { host, now: clock.now(), days: 0 }), status: 'pending', mapRadius: null };
  }
}
