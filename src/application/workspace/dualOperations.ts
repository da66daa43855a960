import { createAccountCalls, type DualOperationsDeps } from './account/accountCalls.ts';
import { createControl } from './account/control.ts';
import { createForceTransfer } from './account/forceTransfer.ts';
import { createLeaving } from './account/leaving.ts';
import { createOverview } from './account/overview.ts';
import { createRights } from './account/rights.ts';

/** All that a person does with an account that several share. The control plane's refusal is an answer. */
export function createDualOperations(deps: DualOperationsDeps) {
  const account = createAccountCalls(deps);

  return Object.freeze({
    ...createOverview(account),
    ...createRights(account),
    ...createControl(account),
    ...createLeaving(account),
    forceTransfer: createForceTransfer(account),
    getSharedSettings: deps.sharedSettings.getOverview,
    publishSharedSettings: deps.sharedSettings.publishLocal,
    applySharedSettings: deps.sharedSettings.applyRemote,
  });
}
