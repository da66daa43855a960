export const rallyPointStates = {
  farmListTab: ['shown', 'missing'],
  /** What the send form's button leads to, and when. */
  sending: ['accepted', 'refused', 'slow'],
  confirming: ['quick', 'slow', 'ignored'],
  /** Which of the send form's counts fill their field when they are pressed. */
  countLinks: ['work', 'firstDead', 'dead'],
  /** Prefilled: the first kind of troops at home stands in its field already. */
  sendForm: ['empty', 'prefilled'],
  /** Extra: the confirmation page takes along troops that nobody entered. */
  confirmedTroops: ['asEntered', 'extra'],
} as const;
