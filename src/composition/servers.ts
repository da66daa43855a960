/*
 * Prepares a control server and a lifecycle server, and hands out functions that start them and
 * stop them together. The control server gets the full status snapshot and the commands of the bot
 * and the villages. The lifecycle server gets a token and a service that answers with the
 * projected status instead.
 */
import { createControlServer } from '../control-server/controlServer.ts';
import { createLifecycleControlServer } from '../control-server/lifecycleControlServer.ts';
import { createLifecycleControlService } from '../control-server/lifecycleControlService.ts';
import { ensureLifecycleControlToken } from '../control-server/lifecycleControlToken.ts';
import { projectLifecycleStatus } from '../control-server/lifecycleStatus.ts';
import { readPorts } from '../control-server/ports.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import type { Bot } from './bot.ts';
import type { Foundation } from './foundation.ts';
import type { Villages } from './villages.ts';

export type ServerSurroundings = { foundation: Foundation; villages: Villages; bot: Bot };

/** The two doors for programs on the same machine; neither opens by itself. */
export function composeServers({ foundation, villages, bot }: ServerSurroundings) {
  const { runtimeState, inspectionMode } = foundation;
  const { botApplication, botRun } = bot;
  const controlServer = createControlServer();
  const lifecycleServer = createLifecycleControlServer();

  // Put together afresh on each call and used twice: by the lifecycle service and by whoever takes
  // it from the returned object.
  const buildSanitizedLifecycleStatus = () =>
    projectLifecycleStatus({
      snapshot: botApplication.getStatus(),
      activeWorkerNames: botRun.getWorkerNames(),
      serverHost: foundation.getSelectedWorldHost(),
    });

  return {
    buildSanitizedLifecycleStatus,
    // The port is read at the moment of starting, so the value found then counts, not the one at
    // composition.
    startControlServer: async () =>
      controlServer.startControlServer({
        port: readPorts().control,
        getStatusSnapshot: botApplication.getStatus,
        executeCommand: bot.executeControlCommand,
        updateVillageSettingsCommand: villages.executeVillageSettingsUpdateCommand,
      }),
    // The token is obtained under the app data root before the server is asked to start; if that
    // throws, this start rejects and nothing listens.
    startLifecycleServer: async () =>
      lifecycleServer.startLifecycleControlServer({
        port: readPorts().lifecycle,
        token: ensureLifecycleControlToken(getAppDataRootDecision().root).token,
        service: createLifecycleControlService({
          botApplication,
          getLifecycleState: runtimeState.getLifecycleState,
          inspectionMode,
          buildSanitizedStatus: buildSanitizedLifecycleStatus,
        }),
      }),
    // Both stops are begun before either is awaited. If one rejects, so does this, but the other
    // has already been called.
    async stopServers() {
      await Promise.all([controlServer.stopControlServer(), lifecycleServer.stopLifecycleControlServer()]);
    },
  };
}
