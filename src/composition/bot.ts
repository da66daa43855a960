import { createBotApplication } from '../application/botApplication.ts';
import { createBotRun } from '../application/botRun.ts';
import { createSessionSetupCommands } from '../application/sessionSetupCommands.ts';
import { createCommandDispatcher } from '../control/commandDispatcher.ts';
import { createCommandObject } from '../control/commandObject.ts';
import { createStatusSnapshot, type StatusSections } from '../control/status/createStatusSnapshot.ts';
import { initializeRuntimeStorage } from '../modules/storage/runtimeStorage.ts';
import { type BotModule, joinTables } from './botModule.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Villages } from './villages.ts';
import type { Workspace } from './workspace.ts';

export type Bot = ReturnType<typeof composeBot>;

export type BotSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  game: Game;
  villages: Pick<Villages, 'villageSync'>;
  modules: readonly BotModule[];
};

/** The frames around the modules: switches, status, the run, the dispatcher and the command object. */
export function composeBot({ foundation, workspace, game, villages, modules }: BotSurroundings) {
  const { runtimeState, inspectionMode, inspectionPolicy, authorizeGameplay } = foundation;
  const { browser, session } = game;

  foundation.switches.connect(joinTables(modules, 'switches'));
  const { buildControlStatusSnapshot } = createStatusSnapshot(joinTables(modules, 'status') as StatusSections);

  const botRun = createBotRun({
    runtimeState,
    inspectionMode,
    authorizeGameplay,
    browser,
    session,
    establishStorage: initializeRuntimeStorage,
    gameplayPolicy: game.platformGameplay,
    pageCover: game.pageCoverGuard,
    lostPage: game.lostPage,
    villageSync: villages.villageSync,
    executor: workspace.executor,
    syncSharedSettings: workspace.syncSharedSettings,
    workers: modules.flatMap(({ workers = [] }) => workers),
  });
  const botApplication = createBotApplication({
    runtimeState,
    browser,
    run: botRun,
    getStatus: buildControlStatusSnapshot,
  });
  const sessionSetup = createSessionSetupCommands({
    runtimeState,
    session,
    application: botApplication,
    getWorkspaceId: workspace.getWorkspaceId,
    onWorldSelected() {
      for (const module of modules) module.onWorldSelected?.();
    },
  });

  const { executeControlCommand } = createCommandDispatcher({
    runtimeState,
    inspectionPolicy,
    authorizeGameplay,
    buildControlStatusSnapshot,
    getActiveControlPage: browser.getTravianPage,
    sharedOperationalState: workspace.sharedOperationalState,
    commands: joinTables(modules, 'commands'),
  });
  const commandObject = createCommandObject({
    ...joinTables(modules, 'operations'),
    startBot: botApplication.start,
    stopBot: botApplication.stop,
    getBotStatus: botApplication.getStatus,
    getWorkspaceContext: () => ({
      workspaceName: workspace.getWorkspaceName(),
      worldHost: foundation.getSelectedWorldHost(),
    }),

    getSessionSetupState: sessionSetup.getSessionSetupStateCommand,
    selectGameWorld: sessionSetup.selectGameWorldCommand,
    continueSessionEstablishment: sessionSetup.continueSessionEstablishmentCommand,
    retrySessionEstablishment: sessionSetup.retrySessionEstablishmentCommand,
    cancelSessionEstablishment: sessionSetup.cancelSessionEstablishmentCommand,

    executeCommand: executeControlCommand,
    refreshVillageOverview: () => executeControlCommand('villageOverview.refresh'),
    refreshCapital: () => executeControlCommand('villages.capital.refresh'),
  });

  return { botRun, botApplication, sessionSetup, executeControlCommand, commandObject };
}
