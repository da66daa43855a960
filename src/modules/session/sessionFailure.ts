/** Why there is no game session, and what the owner can do about it. */
export const SESSION_FAILURES = {
  'page-covered': 'The game shows a verification. Confirm it in the browser; the bot then goes on.',
  'start-stopped': 'The start was stopped.',
  'lobby-unreachable': 'The lobby could not be opened. Check the connection and the browser proxy.',
  'lobby-login-required': 'The lobby asks for a login. Sign in there in the browser, then start again.',
  'page-not-recognised': 'The page is neither the lobby nor the selected game world. Look at it in the browser.',
  'world-selection-required': 'Choose the game world to play.',
  'selected-world-not-saved': 'The selected game world could not be saved. Check the settings folder.',
  'selected-world-not-listed': 'The lobby does not offer the selected game world.',
  'world-entry-failed': 'Pressing "Play now" did not lead into the game world.',
  'entered-world-host-mismatch': 'Another game world opened than the one to play; it was left at once.',
  'login-flow-unavailable': 'The game world asks for a login, and none may be made now.',
  'login-credentials-missing': 'The game world asks for a login, but no user name and password are set.',
  'login-form-not-found': 'The game world asks for a login, but its form is not complete.',
  'login-input-failed': 'The login form could not be filled.',
  'login-not-answered': 'The game world did not answer the login in time.',
  'login-refused': 'The game world refused the user name or the password. Correct them, then start again.',
  'login-failed': 'The login did not lead into the game world.',
} as const;

export type SessionFailure = keyof typeof SESSION_FAILURES;
