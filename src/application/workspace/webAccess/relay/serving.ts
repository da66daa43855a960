/*
 * Turns one relayed request into a dispatcher call. Who asks and the policy to judge them by are
 * settled first; then a read is dispatched as it is, while a write also carries the control
 * switch.
 */
import type { RelayRequest } from '../../../../modules/controlPlane/answers/webRelay.ts';
import { fieldsOf } from '../../../../utils/readers.ts';
import type { NotifyWebAction } from '../headsUp.ts';
import type { PolicyCache } from './policyCache.ts';
import type { RelayAnswer, RelayCaller, RelayDispatcher } from './terms.ts';

export type ServingDeps = { dispatcher: RelayDispatcher; policies: PolicyCache; notifyMemberAction: NotifyWebAction };

/** Whoever is named, and is not plainly the owner. */
export const isMember = (actor: unknown) => actor !== undefined && actor !== null && fieldsOf(actor).role !== 'OWNER';

/** Hands one request to the dispatcher, with all that it is to be judged by. */
export async function serveRequest(
  { channel, args, write, actor }: RelayRequest,
  { dispatcher, policies, notifyMemberAction }: ServingDeps,
): Promise<RelayAnswer> {
  const caller: RelayCaller = actor === undefined ? {} : { actor, policy: await policies.policyForActor(actor) };
  if (write === undefined) return dispatcher.dispatch({ channel, args, ...caller });

  // This second read mostly comes from the cache that the stamp check has just filled. An
  // unreadable policy counts as control switched off.
  const read = await policies.read();
  const controlEnabled = read.ok && read.policy.switches.controlEnabled;
  // For anyone but a member this is false, and spreading false adds no field.
  const ofMember = isMember(actor) && { notifyMemberAction };
  return dispatcher.dispatchWrite({ channel, args, write, controlEnabled, ...caller, ...ofMember });
}
