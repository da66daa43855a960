import { asTimestamp } from '../../../modules/controlPlane/answers/values.ts';
import { projectRelayPolicy } from '../../../modules/controlPlane/answers/webRelay.ts';
import { createWebCalls, type WebCallsDeps } from './calls.ts';
import { createHeadsUps, type SendTelegram } from './headsUp.ts';
import { createMemberOperations } from './members.ts';
import { createSignInOperations } from './signIn.ts';
import { createTwoStepOperations } from './twoStep.ts';

export type WebAccessOperations = ReturnType<typeof createWebAccessOperations>;

export type WebAccessDeps = WebCallsDeps & { sendTelegram: SendTelegram };

/** Who may reach the bot from a browser. All of it is kept by the control plane, none on this device; nothing rejects. */
export function createWebAccessOperations(deps: WebAccessDeps) {
  const calls = createWebCalls(deps);

  return Object.freeze({
    ...createSignInOperations(calls),
    ...createMemberOperations(calls),
    ...createTwoStepOperations(calls),
    ...createHeadsUps(deps.sendTelegram),
    getRelayPolicy: calls.forAnyRole(() =>
      calls.send('getWebRelayPolicy', {}, (body) => {
        const policy = projectRelayPolicy(body.policy);
        return policy && { serverNow: asTimestamp(body.serverNow), policy };
      }),
    ),
  });
}

/** The same operations; `onChanged` hears of each that has changed who may be served, before its caller does. */
export function observeWebAccessOperations(
  operations: WebAccessOperations,
  onChanged: () => void,
): WebAccessOperations {
  const observe =
    <Input, Answer extends { ok: boolean }>(operation: (input: Input) => Promise<Answer>) =>
    async (input: Input) => {
      const answer = await operation(input);
      if (answer.ok) onChanged();
      return answer;
    };

  return Object.freeze({
    ...operations,
    setCredential: observe(operations.setCredential),
    disableCredential: observe(operations.disableCredential),
    setSwitches: observe(operations.setSwitches),
    revokeAllSessions: observe(operations.revokeAllSessions),
    decideApproval: observe(operations.decideApproval),
    setMemberAccess: observe(operations.setMemberAccess),
    revokeMemberSessions: observe(operations.revokeMemberSessions),
  });
}
