/*
 * Pins down how slots, building numbers, loggable paths and origins are read from addresses,
 * including malformed ones, which give null.
 */
import { expect, test } from 'vitest';
import { buildPageGid, buildPageSlotId, parseHrefId, safeOrigin, sanitizeUrlPath } from './addresses.ts';

// An `id` counts only right after `?` or `&` and with digits, so `newdid`, `gid` and `id=x` are
// passed over and the 7 is found.
test.each([
  { text: '/build.php?id=5&gid=2', id: 5 },
  { text: '/build.php?gid=2&id=05', id: 5 },
  { text: '/build.php?newdid=20001&id=x&id=7', id: 7 },
  { text: '/build.php?gid=16', id: null },
  { text: 'id=5', id: null },
])('reads the slot $id from $text', ({ text, id }) => {
  expect(parseHrefId(text)).toBe(id);
});

// `/rebuild.php` lacks the full `/build.php` ending, so it has no slot. An id of -3 isn't all
// digits and is left out of the path, as are other parameters.
test.each([
  { url: 'https://ts1.example.com/build.php?id=26&gid=15#top', slot: 26, gid: 15, path: '/build.php?id=26' },
  { url: 'https://ts1.example.com/rebuild.php?id=26', slot: null, gid: null, path: '/rebuild.php?id=26' },
  { url: 'https://ts1.example.com/build.php?id=-3&t=secret', slot: null, gid: null, path: '/build.php' },
  { url: 'about:blank', slot: null, gid: null, path: 'blank' },
  { url: 'dorf1.php', slot: null, gid: null, path: null },
])('knows what $url leads to, and tells only $path', ({ url, slot, gid, path }) => {
  expect([buildPageSlotId(url), buildPageGid(url), sanitizeUrlPath(url)]).toEqual([slot, gid, path]);
});

test('tells worlds apart by scheme, host and port', () => {
  expect(safeOrigin('https://ts1.example.com:8443/dorf1.php')).toBe('https://ts1.example.com:8443');
  expect(safeOrigin('')).toBeNull();
});
