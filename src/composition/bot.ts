/*
 * Joins the switches, status sections, commands and operations that the modules bring, and builds
 * the frame that uses them. The parts are made in the order they need each other: the status
 * snapshot serves the application and the dispatcher, the run goes into the application, and the
 * dispatcher ends up in the command object. In the other direction, an owner's start and the
 * choice of a world are passed on to the modules.
 */
import { createBotApplication } from '../application/botApplication.ts';
import { createBotRun } from '../application/botRun.ts';
import { createSessionSetupCommands } from '../application/sessionSetupCommands.ts';
import { createCommandDispatcher } from '../control/commandDispatcher.ts';
import { type CommandTargets, createCommandObject } from '../control/commandObject.ts';
import { createStatusSnapshot, type StatusSections } from '../control/status/createStatusSnapshot.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { isFolderReadable } from '../modules/storage/jsonFile.ts';
import { initializeRuntimeStorage } from '../modules/storage/runtimeStorage.ts';
import { type BotModule, joinTables } from './botModule.ts';
import type { Defence } from './defence.ts';
import type { FrameOperation } from './everyModule.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { SharedAccount } from './sharedAccount.ts';
import type { Villages } from './villages.ts';
import type { Workspace } from './workspace.ts';

export type Bot = ReturnType<typeof composeBot>;

/**
 * `villages` and `defence` are cut down to the few members used here. The order of `modules`
 * matters, as their workers are listed and their hooks called in it.
 */
export type BotSurroundings = {
  foundation: Foundation;
  workspace: Workspace;
  sharedAccount: SharedAccount;
  game: Game;
  villages: Pick<Villages, 'villageSync'>;
  defence: Pick<Defence, 'sendOwnerMessage' | 'getAutoDodgeSchedulerSnapshot'>;
  modules: readonly BotModule[];
};

/** The frames around the modules: switches, status, the run, the dispatcher and the command object. */
export function composeBot({
  foundation,
  workspace,
  sharedAccount,
  game,
  villages,
  defence,
  modules,
}: BotSurroundings) {
  const { runtimeState, inspectionMode, inspectionPolicy, authorizeGameplay } = foundation;
  const { browser, session } = game;

  foundation.switches.connect(joinTables(modules, 'switches'));
  // `everyModule` has seen to it that no section is missing.
  const { buildControlStatusSnapshot } = createStatusSnapshot(joinTables(modules, 'status') as StatusSections);

  // Takes the workers of all modules as one flat list; a module that brings none adds an empty
  // list.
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
    sendOwnerMessage: defence.sendOwnerMessage,
    catchUp: sharedAccount.catchUp,
    workers: modules.flatMap(({ workers = [] }) => workers),
  });
  const botApplication = createBotApplication({
    runtimeState,
    browser,
    session,
    run: botRun,
    getStatus: buildControlStatusSnapshot,
    // The earliest start among reservations still 'scheduled'; the others become empty lists and
    // drop out. With scheduled starts at 500 and 300 and another status at 100 the result is 300.
    // With none scheduled it is Infinity, the minimum of nothing, so a caller can compare it as a
    // time but must not show it as one.
    getNextDeparture() {
      const { reservations } = defence.getAutoDodgeSchedulerSnapshot();
      return Math.min(...reservations.flatMap(({ status, startAt }) => (status === 'scheduled' ? startAt : [])));
    },
    // If the settings folder can't be read, neither the modules nor the switches are told and they
    // keep what they hold. The folder is resolved anew at each start, as the active root may have
    // changed. A module without the hook is passed over.
    onOwnerStart() {
      // What can't be read now must not pass for what was never set.
      if (!isFolderReadable(SETTINGS_ROOT.resolveActiveRoot())) return;
      for (const module of modules) module.onOwnerStart?.();
      foundation.switches.followKept();
    },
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
    sharedOperationalState: sharedAccount.sharedOperationalState,
    commands: joinTables(modules, 'commands'),
  });
  // `Required` makes a forgotten frame operation a type error here, even though `CommandTargets`
  // may leave it optional.
  const frameOperations: Required<Pick<CommandTargets, FrameOperation>> = {
    startBot: botApplication.start,
    stopBot: botApplication.stop,
    getBotStatus: botApplication.getStatus,

    getSessionSetupState: sessionSetup.getSessionSetupStateCommand,
    selectGameWorld: sessionSetup.selectGameWorldCommand,
    continueSessionEstablishment: sessionSetup.continueSessionEstablishmentCommand,
    retrySessionEstablishment: sessionSetup.retrySessionEstablishmentCommand,
    cancelSessionEstablishment: sessionSetup.cancelSessionEstablishmentCommand,

    executeCommand: executeControlCommand,
    // Both refreshes go through the dispatcher like a command given by name, so they meet the same
    // checks as `executeCommand`.
    refreshVillageOverview: () => executeControlCommand('villageOverview.refresh'),
    refreshCapital: () => executeControlCommand('villages.capital.refresh'),
  };
  // The frame's operations are spread last, so a module's operation of the same name can't take
  // the place of one such as `stopBot`.
  const commandObject = createCommandObject({ ...joinTables(modules, 'operations'), ...frameOperations });

  return { botRun, botApplication, sessionSetup, executeControlCommand, commandObject };
}
