import type { GameSession } from '../modules/session/gameSession.ts';
import type { SelectWorldResult, SessionSetupState } from '../modules/session/sessionSetup.ts';
import { CodedError } from '../utils/errors.ts';
import type { BotApplication } from './botApplication.ts';
import type { RuntimeState } from './runtimeState.ts';

/** The owner's answers when a start could not find its way into the game. */
export type SessionSetupCommands<Status> = {
  getSessionSetupStateCommand(): SessionSetupState;
  selectGameWorldCommand(wuid: unknown): SelectWorldResult;
  /** Starts the bot again, now with the chosen world. */
  continueSessionEstablishmentCommand(): Promise<Status>;
  /** Starts the bot again and looks up afresh which worlds there are. */
  retrySessionEstablishmentCommand(): Promise<Status>;
  cancelSessionEstablishmentCommand(): Promise<{ success: true }>;
};

export type SessionSetupCommandsDeps<Status> = {
  session: Pick<GameSession, 'getSessionSetupState' | 'selectGameWorld' | 'clearWorldSelectionRequired'>;
  application: Pick<BotApplication<Status>, 'start' | 'stop'>;
  runtimeState: Pick<RuntimeState, 'getLifecycleState'>;
  /** The workspace for which worlds are chosen now. */
  getWorkspaceId: () => string | null;
  /** Lets go of what was known of the world before. */
  onWorldSelected: () => void;
};

const OPEN_TO_SETUP = ['auth-failed', 'stopped', 'error'];

export function createSessionSetupCommands<Status>({
  session,
  application,
  runtimeState,
  getWorkspaceId,
  onWorldSelected,
}: SessionSetupCommandsDeps<Status>): SessionSetupCommands<Status> {
  return {
    getSessionSetupStateCommand: session.getSessionSetupState,
    selectGameWorldCommand(wuid) {
      const result = session.selectGameWorld(wuid, getWorkspaceId());
      if (result.success) onWorldSelected();
      return result;
    },
    async continueSessionEstablishmentCommand() {
      assertOpenToSetup();
      return application.start();
    },
    async retrySessionEstablishmentCommand() {
      assertOpenToSetup();
      session.clearWorldSelectionRequired();
      return application.start();
    },
    async cancelSessionEstablishmentCommand() {
      session.clearWorldSelectionRequired();
      await application.stop();
      return { success: true };
    },
  };

  function assertOpenToSetup(): void {
    const state = runtimeState.getLifecycleState();
    if (OPEN_TO_SETUP.includes(state)) return;
    throw new CodedError('session-setup-not-allowed', `Session setup cannot continue while the bot is ${state}.`);
  }
}
