/** The first state of each switch is the plain one. */
export const lobbyStates = {
  login: ['done', 'needed'],
  worlds: ['one', 'several', 'unusable', 'none'],
  list: ['ready', 'late', 'neverReady', 'missing'],
  /** The document loads itself again 300 ms after its load. */
  document: ['stays', 'leaves'],
  playNow: ['enters', 'refused', 'otherWorld'],
} as const;

export const loginStates = {
  /** Lost: the next game page signs the visitor out. */
  session: ['kept', 'lost'],
  /** Where somebody without a session is sent. */
  signedOutTo: ['login', 'lobby'],
  form: ['empty', 'prefilled', 'noName', 'noPassword', 'noButton'],
  answer: ['quick', 'slow'],
} as const;
