/*
 * Checks how the stamp on a request picks its policy: none counts as revision 0, so revision 1
 * will do, while stamp 2 outruns it and gets null.
 */
import { expect, test } from 'vitest';
import { createPolicyCache } from './policyCache.ts';

test.each([
  [undefined, 1],
  [1, 1],
  [2, null],
])('a policy of revision 1 judges a request stamped with %s: %s', async (policyRevision, revision) => {
  const switches = { viewEnabled: true, controlEnabled: true, revision: 1 };
  const policy = { switches, approvedSessions: 1, revision: 1, members: [] };
  const cache = createPolicyCache(async () => ({ ok: true, policy }));
  expect((await cache.policyForActor({ policyRevision }))?.revision ?? null).toBe(revision);
});
