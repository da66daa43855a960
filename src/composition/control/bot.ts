/*
 * Maps the bot's start and stop, its session setup and its logs and activity onto names that the
 * owner can call. It holds no logic or state of its own: nearly every row is a function of another
 * object, passed on as it is. The application and the session setup are given from outside, while
 * log, activity feed and attack events are imported and thus shared by the whole process.
 */
import type { BotApplication } from '../../application/botApplication.ts';
import type { SessionSetupCommands } from '../../application/sessionSetupCommands.ts';
import type { StatusSnapshot } from '../../control/status/statusSnapshot.ts';
import { activityFeed } from '../../core/activityFeed.ts';
import { onNewAttackEvent } from '../../core/newAttackEvents.ts';
import { logStore } from '../../logging/logStore.ts';
import type { Foundation } from '../foundation.ts';
import type { ControlPart, ControlTools } from './controlPart.ts';

/**
 * Both are typed with the same status snapshot, so start, stop and setup speak of one shape of
 * status.
 */
export type BotControlSurroundings = Foundation & {
  botApplication: BotApplication<StatusSnapshot>;
  sessionSetup: SessionSetupCommands<StatusSnapshot>;
};

/** The bot as a whole: start and stop, its way into the game, and what it tells of itself. */
export function controlBot(
  { botApplication, sessionSetup, getSelectedWorldHost }: BotControlSurroundings,
  { moduleCommands }: ControlTools,
): ControlPart {
  // Stopping all automation stands in both tables with the same function, once behind the
  // dispatcher's gates and once as a direct call. Functions are handed over without their object,
  // so none of them may rely on this.
  return {
    commands: { 'automation.stop-all': moduleCommands.stopAllAutomationCommand },
    operations: {
      startBot: botApplication.start,
      stopBot: botApplication.stop,
      getBotStatus: botApplication.getStatus,
      stopAllAutomation: moduleCommands.stopAllAutomationCommand,
      // The workspace name is always null here; the host is read at each call and so follows a
      // newly selected world.
      getWorkspaceContext: () => ({ workspaceName: null, worldHost: getSelectedWorldHost() }),

      getSessionSetupState: sessionSetup.getSessionSetupStateCommand,
      selectGameWorld: sessionSetup.selectGameWorldCommand,
      continueSessionEstablishment: sessionSetup.continueSessionEstablishmentCommand,
      retrySessionEstablishment: sessionSetup.retrySessionEstablishmentCommand,
      cancelSessionEstablishment: sessionSetup.cancelSessionEstablishmentCommand,

      getLogHistory: logStore.getLogHistory,
      getActivitySnapshot: activityFeed.getActivitySnapshot,
      getActivityJournal: activityFeed.getActivityJournal,
      onLog: logStore.onLogEntry,
      onActivity: activityFeed.onActivityChange,
      onNewAttack: onNewAttackEvent,
    },
  };
}
