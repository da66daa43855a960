/*
 * Pins how an address becomes its bare host and other text a cleaned name; the cut to 100
 * characters comes last, so a dash may end it.
 */
import { expect, test } from 'vitest';
import { resolveServerKey } from './serverKey.ts';

test.each([
  [undefined, 'unknown-server'],
  [7, 'unknown-server'],
  ['', 'unknown-server'],
  ['...', 'unknown-server'],
  ['https://TS1.Example.com:8443/dorf1.php?newdid=7', 'ts1.example.com'],
  ['World 3!', 'world-3'],
  ['a__b', 'a-b'],
  ['../../etc/passwd', 'etc-passwd'],
  [`${'a'.repeat(99)}-b`, `${'a'.repeat(99)}-`],
])('the folder of %j is %s', (url, key) => {
  expect(resolveServerKey(url)).toBe(key);
});
