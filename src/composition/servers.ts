import type { BotApplication } from '../application/botApplication.ts';
import type { BotRun } from '../application/botRun.ts';
import type { CommandDispatcher } from '../control/commandDispatcher.ts';
import type { VillageSettingsCommands } from '../control/settings/villageSettingsCommands.ts';
import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import { createControlServer } from '../control-server/controlServer.ts';
import { createLifecycleControlServer } from '../control-server/lifecycleControlServer.ts';
import { createLifecycleControlService } from '../control-server/lifecycleControlService.ts';
import { ensureLifecycleControlToken } from '../control-server/lifecycleControlToken.ts';
import { projectLifecycleStatus } from '../control-server/lifecycleStatus.ts';
import { getAppDataRootDecision } from '../modules/storage/appDataRoot.ts';
import { asWholeNumber, within } from '../utils/readers.ts';
import type { Foundation } from './foundation.ts';

export type ServerSurroundings = Foundation & {
  botApplication: BotApplication<StatusSnapshot>;
  botRun: Pick<BotRun, 'getWorkerNames'>;
  executeControlCommand: CommandDispatcher<StatusSnapshot>['executeControlCommand'];
  updateVillageSettings: VillageSettingsCommands<StatusSnapshot>['executeVillageSettingsUpdateCommand'];
};

const asPort = within(0, 65_535, asWholeNumber);

/** The two doors for programs on the same machine; neither opens by itself. */
export function composeServers(surroundings: ServerSurroundings) {
  const { runtimeState, inspectionMode, botApplication, botRun } = surroundings;
  const controlServer = createControlServer();
  const lifecycleServer = createLifecycleControlServer();

  const buildSanitizedLifecycleStatus = () =>
    projectLifecycleStatus({
      snapshot: botApplication.getStatus(),
      activeWorkerNames: botRun.getWorkerNames(),
      serverHost: surroundings.getSelectedWorldHost(),
    });

  return {
    buildSanitizedLifecycleStatus,
    startControlServer: () =>
      controlServer.startControlServer({
        port: asPort(process.env.QUELMAR_CONTROL_PORT) ?? undefined,
        getStatusSnapshot: botApplication.getStatus,
        executeCommand: surroundings.executeControlCommand,
        updateVillageSettingsCommand: surroundings.updateVillageSettings,
      }),
    startLifecycleServer: async () =>
      lifecycleServer.startLifecycleControlServer({
        port: asPort(process.env.QUELMAR_LIFECYCLE_CONTROL_PORT) ?? undefined,
        token: ensureLifecycleControlToken(getAppDataRootDecision().root).token,
        service: createLifecycleControlService({
          botApplication,
          getLifecycleState: runtimeState.getLifecycleState,
          inspectionMode,
          buildSanitizedStatus: buildSanitizedLifecycleStatus,
        }),
      }),
    async stopServers() {
      await Promise.all([controlServer.stopControlServer(), lifecycleServer.stopLifecycleControlServer()]);
    },
  };
}
