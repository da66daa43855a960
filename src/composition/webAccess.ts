/*
 * Connects the bot to browsers through a relay: commands come in through a dispatcher, and events
 * and answers go out. One web access service feeds the relay client, the approval watch and the
 * module's operations, the last through an observing wrapper. The relay and the watch start only
 * in followWorkspace, which stops both first, so composing alone starts neither. What the
 * dispatcher answers and what events carry both pass through withoutSecrets.
 */
import { isPlatformBrowserRuntimeAdopted } from '../application/browser/platformBrowserRuntime.ts';
import { createApprovalWatch, reviewApproval } from '../application/workspace/webAccess/approvals.ts';
import type { SendTelegram } from '../application/workspace/webAccess/headsUp.ts';
import { RELAY_EVENT_KIND as KIND } from '../application/workspace/webAccess/relay/terms.ts';
import { createWebRelayTransport } from '../application/workspace/webAccess/relay/transport.ts';
import { createWebRelayClient } from '../application/workspace/webAccess/relay/webRelayClient.ts';
import {
  createWebAccessOperations,
  observeWebAccessOperations,
} from '../application/workspace/webAccess/webAccessOperations.ts';
import type { CommandObject } from '../control/commandObjectTypes.ts';
import { createRelayDispatcher } from '../control/webRelay/relayDispatcher.ts';
import { toWireValue } from '../control/webRelay/wireValue.ts';
import { defineModule } from './botModule.ts';
import type { Foundation } from './foundation.ts';
import type { Workspace } from './workspace.ts';

export type WebAccessSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  sendTelegram: SendTelegram;
  /**
   * A function, so that the command object is looked up on each use and need not exist while this
   * module is composed.
   */
  getCommands: () => CommandObject;
  /**
   * Asked again for every value that goes out, so a secret saved later is covered without
   * composing anew.
   */
  listSecrets: () => string[];
};

/** The bot in a browser, by way of the control plane. On a device that has joined no workspace not even a timer runs. */
export function composeWebAccess(surroundings: WebAccessSurroundings) {
  const { foundation, workspace, sendTelegram, getCommands, listSecrets } = surroundings;
  const { host, config, switches, runtimeState, selectedWorldStore } = foundation;
  const { deviceAuth, executor } = workspace;

  // The plain service goes to the relay client and the approval watch; only the module's own
  // operations use the observed form made further down.
  const service = createWebAccessOperations({
    deviceAuth,
    sendTelegram,
    confirm: host.confirm,
    // Read at the moment of asking, because the executor's role can change while the bot runs.
    getRole: () => executor.getPublicState().role,
  });
  const relay = createWebRelayClient({
    transport: createWebRelayTransport(deviceAuth),
    operations: service,
    getExecutorState: executor.getPublicState,
    dispatcher: createRelayDispatcher({
      // Both the commands and the switches are handed over as something to call, so a relayed
      // request meets the present state and not that of composition.
      getBot: () => ({ commands: getCommands(), readSwitches: switches.readLocalOperationalState }),
      toWireValue: withoutSecrets,
      notifyWebAction: service.notifyWebAction,
    }),
    eventSources: [
      { kind: KIND.LOG, subscribe: (listener) => getCommands().onLog(listener) },
      { kind: KIND.ACTIVITY, subscribe: (listener) => getCommands().onActivity(listener) },
      { kind: KIND.NEW_ATTACK, subscribe: (listener) => getCommands().onNewAttack(listener) },
      { kind: KIND.WORKSPACE, subscribe: (listener) => getCommands().onWorkspaceStateChanged(listener) },
    ],
    recheckSources: [runtimeState.onTransition],
    toEventPayload: withoutSecrets,
  });
  const approvalWatch = createApprovalWatch(service);
  // The watch is restarted only when poke returns something truthy; otherwise it goes on as it
  // was.
  const operations = observeWebAccessOperations(service, () => relay.poke() && lookAnew());

  return defineModule({
    operations: {
      getWebAccess: operations.getOverview,
      setWebAccessCredential: operations.setCredential,
      disableWebAccessCredential: operations.disableCredential,
      setWebAccessSwitches: operations.setSwitches,
      getWebAccessApprovals: operations.listApprovals,
      // Gets the observed operations, so what a review calls on them goes through the same wrapper
      // as the entries around it.
      reviewWebAccessApproval: (sessionId) => reviewApproval(operations, host, sessionId),
      getWebAccessSessions: operations.listSessions,
      revokeWebAccessSessions: operations.revokeAllSessions,
      getWebAccessMembers: operations.listMembers,
      setWebAccessMember: operations.setMemberAccess,
      getWebAccessMemberSessions: operations.listMemberSessions,
      revokeWebAccessMemberSessions: operations.revokeMemberSessions,
      getWebTotpStatus: operations.getTotpStatus,
      beginWebTotp: operations.beginTotp,
      confirmWebTotp: operations.confirmTotp,
      disableWebTotp: operations.disableTotp,
      regenerateWebRecoveryCodes: operations.regenerateRecoveryCodes,
      resetWebMemberTotp: operations.resetMemberTotp,
      getWebRelayStatus: relay.relayStatus,
    },
    onHostArrived: followWorkspace,
    onWorkspaceSwitched: followWorkspace,
    onShutDown: stop,
  });

  // Serves both the arrival of a host and a switch of workspace. Stopping comes first, so a device
  // that has left its workspace ends with the relay and the watch both off, and a switch never
  // starts them on top of a running pair.
  function followWorkspace(): void {
    stop();
    // A phone serves no browser: a relayed start would pass around its host.
    if (!workspace.getWorkspaceId() || isPlatformBrowserRuntimeAdopted()) return;
    relay.start();
    relay.poke();
    approvalWatch.start();
  }

  // Restarts the approval watch alone; the relay keeps running.
  function lookAnew(): void {
    approvalWatch.stop();
    approvalWatch.start();
  }

  // Also runs before anything was started, as followWorkspace begins with it, so both stop methods
  // must bear being called while idle.
  function stop(): void {
    relay.stop();
    approvalWatch.stop();
  }

  function withoutSecrets(value: unknown) {
    // Read on every call, since the account and the selected world can change. A missing avatar
    // name becomes an empty list, which flatMap drops, so no null gets among the names.
    const names = [config.username, selectedWorldStore.getSelectedWorld().avatarName].flatMap((name) => name ?? []);
    // A secret that equals a name is passed as a name only: names ["abc"] and secrets ["abc",
    // "k1"] leave ["k1"] as credentials.
    return toWireValue(value, { names, credentials: listSecrets().filter((secret) => !names.includes(secret)) });
  }
}
