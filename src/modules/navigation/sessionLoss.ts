/*
 * Tells whether the page has dropped out of the game, asking first whether a login is required and
 * classifying the page only when it is not.
 */
import { type AuthRequired, PAGE_STATES } from '../../game/pageState.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { GameSession } from '../session/gameSession.ts';

/** Why the page is not in the game: no world, a login form, or the lobby. */
export type SessionLoss = AuthRequired | { success: false; reason: 'session-lost'; url: string };

export type DetectSessionLoss = (page: GamePage) => Promise<SessionLoss | null>;

export function createSessionLossCheck({
  detectAuthRequired,
  classifyPage,
}: Pick<GameSession, 'detectAuthRequired' | 'classifyPage'>): DetectSessionLoss {
  return async function detectSessionLoss(page) {
    const auth = await detectAuthRequired(page);
    if (auth) return auth;
    const { state, url } = await classifyPage(page);
    // Only the authenticated lobby counts here. Other states give null, so null does not prove
    // that the page shows a village.
    return state === PAGE_STATES.LOBBY_AUTHENTICATED ? { success: false, reason: 'session-lost', url } : null;
  };
}
