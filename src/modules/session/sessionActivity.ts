import { clearActivityChange, isActivityChange } from '../../core/activityChange.ts';
import { recordActivity } from '../../core/activityFeed.ts';
import type { SessionFailure } from './sessionFailure.ts';

const MODULE = 'session';

/** How a failure is told; null where it is none, or where the page's guard tells it. */
const HINDRANCES: { readonly [failure in SessionFailure]?: string | null } = {
  'world-selection-required': 'waitingWorldSelection',
  'selected-world-not-listed': 'waitingWorldSelection',
  'entered-world-host-mismatch': 'waitingWorldSelection',
  'lobby-login-required': 'waitingLobbyLogin',
  'login-flow-unavailable': null,
  'page-covered': null,
  'start-stopped': null,
};

/** Tells what the bot did to come into the game. */
export function reportEntry(kind: 'worldEntered' | 'loggedIn'): void {
  clearActivityChange(MODULE);
  recordActivity({ module: MODULE, kind });
}

/** Every worker tries its luck, again and again: what keeps them all out is told once. Answers whether this does. */
export function reportHindrance(code: SessionFailure | null): boolean {
  if (!code) return false;
  const kind = HINDRANCES[code] === undefined ? 'signInFailed' : HINDRANCES[code];
  if (kind && isActivityChange(MODULE, kind)) recordActivity({ module: MODULE, kind, params: { code } });
  return kind !== null;
}

/** A new start tells again what keeps it out. */
export function forgetHindrance(): void {
  clearActivityChange(MODULE);
}

/** Tells that a hindrance has gone without the bot's doing, such as by a login in the browser. */
export function reportWorkingSession(): void {
  if (clearActivityChange(MODULE)) recordActivity({ module: MODULE, kind: 'sessionRestored' });
}
