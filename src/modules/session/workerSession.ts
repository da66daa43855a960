import { PAGE_STATES } from '../../game/pageState.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { GameSession, RunLoginFlow } from './gameSession.ts';
import { reportWorkingSession } from './sessionActivity.ts';

export type WorkerSessionDeps = Pick<
  GameSession,
  'detectAuthRequired' | 'classifyPage' | 'ensureAuthenticatedGameWorld' | 'leaveOtherWorld'
> & {
  pageCover: { refusePageCovered(site: string): boolean };
  markLoginHold(): void;
  leaveErrorPage(page: GamePage): Promise<boolean>;
  /** Hears whether workers find into the game. */
  noteSession(isOpen: boolean): void;
};

/** Answers whether a worker may use the page now, after finding back into the game where that was needed. */
export type EnsureWorkerSession = (page: GamePage, workerName: string, runLoginFlow: RunLoginFlow) => Promise<boolean>;

export function createEnsureWorkerSession({
  pageCover,
  markLoginHold,
  leaveErrorPage,
  leaveOtherWorld,
  noteSession,
  detectAuthRequired,
  classifyPage,
  ensureAuthenticatedGameWorld,
}: WorkerSessionDeps): EnsureWorkerSession {
  return async function ensureWorkerSession(page, workerName, runLoginFlow) {
    if (pageCover.refusePageCovered(workerName)) return false;
    try {
      const problem = await findProblem();
      if (problem) console.warn(`${workerName} | ⚠️ ${problem}; worker cycle postponed.`);
      return problem === null;
    } catch (error) {
      console.warn(`${workerName} | ⚠️ Session check failed (${safeErrorMessage(error)}); worker cycle postponed.`);
      return false;
    }

    async function findProblem(): Promise<string | null> {
      if (!(await leaveErrorPage(page))) return 'The browser shows an error page';
      if (!(await leaveOtherWorld(page))) return 'The browser shows another game world';
      const auth = await detectAuthRequired(page);
      if (auth?.reason === 'WORLD_NOT_SELECTED') return 'No game world selected';
      if (auth) {
        console.log(`${workerName} | 🔑 Auth required. Starting login flow.`);
        markLoginHold();
        return (await runLoginFlow(page)) ? null : 'Login failed';
      }
      const { state } = await classifyPage(page);
      if (state === PAGE_STATES.GAME_READY) {
        reportWorkingSession();
        noteSession(true);
      }
      if (state !== PAGE_STATES.LOBBY_AUTHENTICATED) return null;
      console.log(`${workerName} | 🔐 Game session lost`);
      markLoginHold();
      const { success, reason } = await ensureAuthenticatedGameWorld(page, { runLoginFlow });
      return success ? null : `Game session not restored (${reason})`;
    }
  };
}
