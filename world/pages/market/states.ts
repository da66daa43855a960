/**
 * Lists the positions of the marketplace's switches, one object for each part of it. Since they
 * are constant, the exact strings become types, and the pages compare against those strings, so a
 * position renamed here has to be renamed there as well.
 */
export const marketStates = {
  /** Wrong: one more than the marketplace has levels. */
  merchants: ['right', 'wrong'],
  managementTab: ['shown', 'none'],
  exchangeButton: ['shown', 'none'],
} as const;

export const sendResourcesStates = {
  /** Half: without any stock at first. */
  drawing: ['soon', 'halfFirst', 'never'],
  stock: ['right', 'tooHigh'],
  target: ['found', 'unanswered', 'otherPlayer', 'noDuration'],
  deliveries: ['one', 'two'],
  rows: ['readable', 'noCoordinates'],
  send: ['works', 'ignored', 'slow'],
} as const;

/**
 * Of the drawing positions, listLater and restless lead to further drawings, while never leaves
 * the tab without content.
 */
export const offerStates = {
  drawing: ['soon', 'listLater', 'restless', 'never'],
  createButton: ['one', 'none', 'two'],
  dialog: ['opens', 'absent', 'alreadyOpen'],
  form: ['plain', 'groupedAmounts', 'checkedBox', 'missingBox', 'lockedWant'],
  create: ['works', 'noRow', 'twoRows', 'dialogStays'],
} as const;

export const exchangeStates = {
  dialog: ['right', 'otherVillage', 'absent'],
  amounts: ['free', 'clamped'],
  redeem: ['works', 'ignored', 'slow'],
  cancel: ['closes', 'dead'],
} as const;
