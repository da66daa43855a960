import { type ActivityFeed, activityFeed } from '../core/activityFeed.ts';
import { PAGE_COVER_FLAPPING, PAGE_COVERED } from '../modules/pageSafety/alerts.ts';
import type { GameView } from './browser/frontTab.ts';
import type { RuntimeState } from './runtimeState.ts';

export type GameViewDeps = {
  runtimeState: Pick<RuntimeState, 'getLifecycleState' | 'onTransition'>;
  /** The control page asks the owner which world to play. */
  isWorldAskedFor: () => boolean;
  feed?: Pick<ActivityFeed, 'getActivitySnapshot' | 'onActivityChange'>;
};

const AT_WORK: readonly unknown[] = ['starting', 'running', 'auth-failed'];
const COVERS = [PAGE_COVERED.key, PAGE_COVER_FLAPPING.key];
/** Whether what the session reports keeps the bot out of the game until its owner has done something there. */
const KEEPS_OUT: Readonly<Record<string, boolean>> = {
  waitingWorldSelection: true,
  waitingLobbyLogin: true,
  signInFailed: true,
  worldEntered: false,
  loggedIn: false,
  sessionRestored: false,
};

/** Says how the game has to lie in its window: behind the front tab, unless the owner has to act in the game himself. */
export function createGameView({ runtimeState, isWorldAskedFor, feed = activityFeed }: GameViewDeps) {
  const { getLifecycleState } = runtimeState;
  let isKeptOut = false;

  return {
    get(): GameView {
      const state = getLifecycleState();
      // The control page has that question, and comes to the front with it.
      if (state === 'auth-failed') return isWorldAskedFor() ? 'seen' : 'raised';
      const isCovered = feed.getActivitySnapshot().alerts.some(({ key }) => COVERS.includes(key));
      return isCovered || (state === 'running' && isKeptOut) ? 'raised' : 'behind';
    },
    /** Tells whenever it may have changed while there is a game to see. */
    onChange(listener: () => void): void {
      const tell = () => AT_WORK.includes(getLifecycleState()) && listener();
      runtimeState.onTransition((state) => {
        if (state === 'starting') isKeptOut = false;
        tell();
      });
      feed.onActivityChange(({ latestEvent }, { type }) => {
        if (type === 'event' && latestEvent?.module === 'session') {
          const { kind, params } = latestEvent;
          // Without the internet there is nothing to do in the game.
          isKeptOut = params.code !== 'lobby-unreachable' && (KEEPS_OUT[kind] ?? isKeptOut);
        }
        tell();
      });
    },
  };
}
