/*
 * Feeds lifecycle moves, alerts and session events into the game view and compares where the game
 * has to lie. The first table reads the view from within the change listener, so it also shows
 * that the listener is called after the new facts count; the second asks directly after a failed
 * start.
 */
import { expect, test } from 'vitest';
import { createActivityFeed } from '../core/activityFeed.ts';
import { PAGE_COVERED, PAGE_LOST } from '../modules/pageSafety/alerts.ts';
import { createGameView } from './gameView.ts';
import { createRuntimeState } from './runtimeState.ts';

type Feed = ReturnType<typeof createActivityFeed>;

const tell = (kind: string, code?: string) => (feed: Feed) =>
  feed.recordActivity({ module: 'session', kind, params: { code } });
const alert =
  ({ key, module, kind }: typeof PAGE_COVERED) =>
  (feed: Feed) =>
    feed.setActivityAlert(key, { module, kind, level: 'error' });

// A lost page is no cover, and an unreachable lobby gives the owner nothing to do, so both leave
// the game behind. `pageCoverCleared` says nothing about being kept out, so the wait for a login
// goes on.
test.each([
  { when: 'the bot plays', steps: [], view: 'behind' },
  { when: 'something lies over the page', steps: [alert(PAGE_COVERED)], view: 'raised' },
  {
    when: 'it is gone',
    steps: [alert(PAGE_COVERED), (feed: Feed) => feed.clearActivityAlert(PAGE_COVERED.key)],
    view: 'behind',
  },
  {
    when: 'the internet is gone',
    steps: [alert(PAGE_LOST), tell('signInFailed', 'lobby-unreachable')],
    view: 'behind',
  },
  { when: 'the lobby wants a login', steps: [tell('waitingLobbyLogin'), tell('pageCoverCleared')], view: 'raised' },
  { when: 'its owner has signed in', steps: [tell('waitingLobbyLogin'), tell('sessionRestored')], view: 'behind' },
])('when $when, the game is $view', ({ steps, view }) => {
  const runtimeState = createRuntimeState();
  const feed = createActivityFeed();
  const gameView = createGameView({ runtimeState, feed, isWorldAskedFor: () => false });
  // Each call overwrites this, so only the view after the last step counts; null would mean that
  // no change was told.
  let heard: string | null = null;
  gameView.onChange(() => {
    heard = gameView.get();
  });
  runtimeState.moveTo('starting');
  runtimeState.moveTo('running');
  for (const step of steps) step(feed);
  expect(heard).toBe(view);
});

test.each([
  { isWorldAskedFor: true, view: 'seen', why: 'the control page asks, and comes to the front' },
  { isWorldAskedFor: false, view: 'raised', why: 'its owner has to sign in there' },
])('after a start that did not get in, the game is $view: $why', ({ isWorldAskedFor, view }) => {
  const runtimeState = createRuntimeState();
  // With no change listener registered, session events play no part: the view follows from the
  // state and the world question alone.
  const gameView = createGameView({ runtimeState, feed: createActivityFeed(), isWorldAskedFor: () => isWorldAskedFor });
  runtimeState.moveTo('starting');
  expect(gameView.get()).toBe('behind');
  runtimeState.moveTo('auth-failed');
  expect(gameView.get()).toBe(view);
});
