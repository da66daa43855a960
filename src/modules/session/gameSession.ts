import type { Config } from '../../config/config.ts';
import { markLoginHold as markProcessLoginHold } from '../../core/pageLock.ts';
import { hostOf } from '../../game/addresses.ts';
import { PAGE_SIGNS } from '../../game/pageSigns.page.ts';
import {
  type AuthRequired,
  classifyPage,
  detectAuthRequired,
  isOtherWorldOpen,
  PAGE_STATES,
  type PagePlace,
  readOpenWorldUrl,
} from '../../game/pageState.ts';
import { createLogger } from '../../logging/logger.ts';
import { MINUTE_MS } from '../../utils/durations.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { createLogin, type LoginDeps } from './login.ts';
import { typeLoginField } from './loginField.ts';
import { forgetHindrance, reportEntry, reportHindrance } from './sessionActivity.ts';
import { SESSION_FAILURES, type SessionFailure } from './sessionFailure.ts';
import { createSessionSetup, type SessionSetup, type WorldChoice } from './sessionSetup.ts';
import { createEnsureWorkerSession, type EnsureWorkerSession, type WorkerSessionDeps } from './workerSession.ts';
import { createWorldEntry, openWorld, type WorldEntryDeps } from './worldEntry.ts';

/** Answers whether the page is in the game now. */
export type RunLoginFlow = (page: GamePage) => Promise<boolean>;

export type SessionResult = {
  success: boolean;
  /** Null on success. */
  reason: SessionFailure | null;
  state: PagePlace['state'];
};

export type GameSession = Omit<SessionSetup, 'requireWorldSelection'> & {
  /** Why the page can't be played on as it is; null when it looks signed in. */
  detectAuthRequired(page: GamePage): Promise<AuthRequired | null>;
  classifyPage(page: GamePage): Promise<PagePlace>;
  /** Signs in at the selected world's login form, and goes there first where another page asks for a login. */
  runLoginFlow: RunLoginFlow;
  /** For when the owner wants a refused login to be made again. */
  allowAnotherLogin(): void;
  /** Finds back into the selected world; without a login flow only where none is needed. */
  ensureAuthenticatedGameWorld(page: GamePage, options?: { runLoginFlow?: RunLoginFlow }): Promise<SessionResult>;
  ensureWorkerSession: EnsureWorkerSession;
  /** Leaves another game world than the selected one, if one is open; answers whether none is now. */
  leaveOtherWorld(page: GamePage): Promise<boolean>;
  /**
   * Takes the start's way once more, from a page that leads nowhere, and goes straight to the world where the lobby lets
   * nobody in; answers whether one of them could be opened.
   */
  reenterGame(page: GamePage): Promise<boolean>;
  /** The start's way into the game: lobby, world, login. Asks the owner for a world where it has to. */
  establishGameSession(page: GamePage, options?: { signal?: AbortSignal }): Promise<SessionResult>;
};

export type GameSessionDeps = WorldEntryDeps & {
  config: Pick<Config, 'lobbyUrl' | 'username' | 'password'>;
  pageCover: LoginDeps['pageCover'];
  leaveErrorPage: WorkerSessionDeps['leaveErrorPage'];
  noteSession: WorkerSessionDeps['noteSession'];
  /** A platform's own way to enter a login field. */
  enterLoginField?: LoginDeps['enterLoginField'] | undefined;
  markLoginHold?: () => void;
};

type LogIn = (page: GamePage) => Promise<SessionFailure | null>;
type WayResult = SessionResult & { choice?: WorldChoice | undefined };

const LOBBY_TIMEOUT_MS = 45_000;
const LOBBY_CONTENT_TIMEOUT_MS = 15_000;
const LOBBY_CONTENT = `${PAGE_SIGNS.accountAvatars}, ${PAGE_SIGNS.passwordField}`;
/** A page that is just coming, or being left, soon shows what it is. */
const RECOGNITION = { timeoutMs: 5_000, pauseMs: [200, 400] } as const;
/** The lobby lets nobody in, but the world may still know the player. */
const SHUT_LOBBY: readonly unknown[] = ['lobby-unreachable', 'lobby-login-required', 'page-not-recognised'];
/** How long the lobby's login is left to the owner once the world has let nobody in. */
const OWNERS_TURN_MS = 5 * MINUTE_MS;
/** Every first start comes to these. */
const OWNER_STEPS: readonly unknown[] = ['world-selection-required', 'lobby-login-required'];

const log = createLogger('GAME SESSION', '🔐');

export function createGameSession(deps: GameSessionDeps): GameSession {
  const { config, selectedWorldStore, pageCover, leaveErrorPage, noteSession } = deps;
  const { markLoginHold = markProcessLoginHold } = deps;
  const { requireWorldSelection, ...setup } = createSessionSetup(selectedWorldStore);
  const login = createLogin({ ...deps, enterLoginField: deps.enterLoginField ?? typeLoginField });
  const enterSelectedWorld = createWorldEntry(deps);
  /** The world that was open when a start last found one: the owner may have gone there by hand. */
  let openedByOwner: string | null = null;
  let ownersTurnUntil = 0;

  const worldUrl = selectedWorldStore.getSelectedGameWorldUrl;
  const addresses = () => ({ lobbyUrl: config.lobbyUrl, gameWorldUrl: worldUrl() });
  const classify = (page: GamePage) => classifyPage(page, config, { gameWorldUrl: worldUrl() });
  const logIn: LogIn = async (page) => {
    const failure = await login.logIn(page);
    if (!failure) reportEntry('loggedIn');
    return failure;
  };

  /** Of a session that was lost; a start fails before its owner's eyes. */
  const report = (reason: SessionFailure | null) => {
    if (reportHindrance(reason) || !reason) noteSession(!reason);
  };

  const recovery: Pick<GameSession, 'detectAuthRequired' | 'classifyPage' | 'ensureAuthenticatedGameWorld'> = {
    detectAuthRequired: (page) => detectAuthRequired(page, addresses()),
    classifyPage: classify,
    async ensureAuthenticatedGameWorld(page, { runLoginFlow } = {}) {
      const { choice: _, ...result } = await findWayIntoGame(
        page,
        runLoginFlow && (async () => ((await runLoginFlow(page)) ? null : 'login-failed')),
      );
      report(result.reason);
      return result;
    },
  };

  return {
    ...setup,
    ...recovery,
    async runLoginFlow(page) {
      const failure = await logInFromAnywhere(page);
      if (failure) log.warn(`No login (${failure}). ${SESSION_FAILURES[failure]}`);
      report(failure);
      return failure === null;
    },
    ensureWorkerSession: createEnsureWorkerSession({
      ...recovery,
      pageCover,
      markLoginHold,
      leaveErrorPage,
      leaveOtherWorld,
      noteSession,
    }),
    leaveOtherWorld,
    reenterGame,
    allowAnotherLogin: login.allowAnotherTry,
    async establishGameSession(page, { signal } = {}) {
      forgetHindrance();
      const { choice, ...result } = await start(page, signal);
      // A stop closes the page under it: what failed then says nothing.
      if (result.reason && signal?.aborted) return { ...result, reason: 'start-stopped' };
      if (choice) requireWorldSelection(choice);
      else if (result.success) setup.clearWorldSelectionRequired();
      const tell = OWNER_STEPS.includes(result.reason) ? log.info : log.error;
      if (result.reason) tell(`No game session (${result.reason}). ${SESSION_FAILURES[result.reason]}`);
      else log.info('The game session is established.');
      reportHindrance(result.reason);
      return result;
    },
  };

  async function leaveOtherWorld(page: GamePage): Promise<boolean> {
    if (!(await isOtherWorldOpen(page, addresses()))) return true;
    log.info('Another game world is open; going back to the selected one.');
    return reenterGame(page);
  }

  async function reenterGame(page: GamePage): Promise<boolean> {
    markLoginHold();
    let { reason } = await start(page);
    const knownUrl = worldUrl();
    if (knownUrl && SHUT_LOBBY.includes(reason)) reason = await enterByAddress(page, knownUrl, reason);
    reportHindrance(reason);
    return reason !== 'lobby-unreachable' && reason !== 'page-covered';
  }

  /** The login page of the lobby or of another world says nothing of the selected one, which may still know the player. */
  async function logInFromAnywhere(page: GamePage): Promise<SessionFailure | null> {
    const knownUrl = worldUrl();
    const isInWorld = page.url().startsWith(`${knownUrl}/`);
    let failure = await logIn(page);
    const isHalf = failure === 'login-form-not-found';
    if (!isInWorld || isHalf) {
      const isOwnersTurn = failure === 'lobby-login-required' && Date.now() < ownersTurnUntil;
      if (!knownUrl || failure === 'page-covered' || isOwnersTurn) return failure;
      const why = isHalf ? 'The login page is not complete' : 'Another page than the selected world asks for a login';
      log.info(`${why}; going straight to the world.`);
      failure = await enterByAddress(page, knownUrl, failure);
    }
    if (failure) ownersTurnUntil = Date.now() + OWNERS_TURN_MS;
    return failure;
  }

  /** Past the lobby; what kept the player out so far still does where the world can't be opened. */
  async function enterByAddress(
    page: GamePage,
    knownUrl: string,
    reason: SessionFailure | null,
  ): Promise<SessionFailure | null> {
    // The error page of an unreachable lobby comes late: it ends the wait for the world, but not the way there.
    const isOpen = (await openWorld(page, knownUrl)) || (await isArriving(page, knownUrl));
    return isOpen ? (await findWayIntoGame(page, logIn)).reason : reason;
  }

  async function start(page: GamePage, signal?: AbortSignal): Promise<WayResult> {
    const fail = (reason: SessionFailure) => ({ success: false, reason, state: PAGE_STATES.UNKNOWN });
    if (pageCover.refusePageCovered('GAME SESSION start')) return fail('page-covered');
    openedByOwner = (await readOpenWorldUrl(page, config.lobbyUrl)) ?? openedByOwner;
    try {
      await page.goto(config.lobbyUrl, { waitUntil: 'domcontentloaded', timeout: LOBBY_TIMEOUT_MS });
    } catch {
      return fail('lobby-unreachable');
    }
    // What never shows up is judged by the page as it is.
    await page
      .waitForSelector(LOBBY_CONTENT, { state: 'attached', timeout: LOBBY_CONTENT_TIMEOUT_MS })
      .catch(() => null);
    return findWayIntoGame(page, logIn, signal);
  }

  async function findWayIntoGame(page: GamePage, logIn?: LogIn, signal?: AbortSignal): Promise<WayResult> {
    const isKnown = (place: PagePlace) => place.state !== PAGE_STATES.UNKNOWN || page.isClosed();
    let { state, url } = await pollUntil(() => classify(page), isKnown, RECOGNITION);
    const fail = (reason: SessionFailure, choice?: WorldChoice) => ({ success: false, reason, state, choice });

    if (state === PAGE_STATES.LOBBY_AUTHENTICATED) {
      if (signal?.aborted) return fail('start-stopped');
      const failure = await enterSelectedWorld(page, { openedByOwner, signal });
      if (failure) return fail(failure.reason, failure.choice);
      ({ state, url } = await classify(page));
      if (state === PAGE_STATES.GAME_READY) reportEntry('worldEntered');
    }
    if (state === PAGE_STATES.AUTH_REQUIRED) {
      if (hostOf(url) === hostOf(config.lobbyUrl)) return fail('lobby-login-required');
      if (!logIn) return fail('login-flow-unavailable');
      if (signal?.aborted) return fail('start-stopped');
      const failure = await logIn(page);
      if (failure) return fail(failure);
      ({ state } = await classify(page));
    }
    const isInGame = state === PAGE_STATES.GAME_READY || state === PAGE_STATES.GAME_PAGE;
    return isInGame ? { success: true, reason: null, state } : fail('page-not-recognised');
  }
}

function isArriving(page: GamePage, worldUrl: string): Promise<boolean> {
  const { timeoutMs: timeout } = RECOGNITION;
  return page
    .waitForURL(({ origin }) => origin === worldUrl, { waitUntil: 'domcontentloaded', timeout })
    .then(
      () => true,
      () => false,
    );
}
