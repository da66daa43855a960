import type { RelayPolicy } from '../../../../modules/controlPlane/answers/webRelay.ts';
import { asInteger, fieldsOf } from '../../../../utils/readers.ts';
import { singleFlight } from '../../../../utils/singleFlight.ts';
import type { WebAnswer } from '../terms.ts';
import { WEB_RELAY_CLIENT_TIMING } from './terms.ts';

export type PolicyCache = ReturnType<typeof createPolicyCache>;
export type PolicyRead = WebAnswer<{ policy: RelayPolicy }>;

/** The relay's policy, fetched once a minute while nothing changes it, and once for all who wait for it. */
export function createPolicyCache(getRelayPolicy: () => Promise<PolicyRead>) {
  let cached: { policy: RelayPolicy; notedAt: number } | null = null;
  let changes = 0;

  const fetching = singleFlight(async function fetchPolicy(): Promise<PolicyRead> {
    const changesBefore = changes;
    const answer = await getRelayPolicy();
    // It may have been read before the change, and would then pass for fresh a whole minute.
    if (changes !== changesBefore) return fetchPolicy();
    if (answer.ok) cached = { policy: answer.policy, notedAt: Date.now() };
    return answer;
  });

  return {
    read: () => readAtLeast(0),
    /** A request is judged by a policy as new as the one stamped on it, or by none. */
    async policyForActor(actor: unknown): Promise<RelayPolicy | null> {
      const wanted = asInteger(fieldsOf(actor).policyRevision) ?? 0;
      const read = await readAtLeast(wanted);
      return read.ok && read.policy.revision >= wanted ? read.policy : null;
    },
    markStale(): void {
      cached = null;
      changes += 1;
    },
  };

  async function readAtLeast(revision: number): Promise<PolicyRead> {
    const fresh = cached && Date.now() - cached.notedAt < WEB_RELAY_CLIENT_TIMING.policyMaxAgeMs ? cached.policy : null;
    return fresh && fresh.revision >= revision ? { ok: true, policy: fresh } : fetching.run();
  }
}
