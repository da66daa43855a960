export const farmListStates = {
  /** What a collapsed list keeps in the page. */
  collapsed: ['bare', 'withRows'],
  /** Boxes that are ticked when the page opens. */
  ticks: ['none', 'stray'],
  selectAll: ['everyRow', 'safeRows'],
  /** Boxes that name their target: the same one in two lists is noticed. */
  targetIds: ['none', 'shown'],
  /** How start buttons of a list without troops are disabled. */
  noTroops: ['attribute', 'class', 'aria'],
  answer: ['quick', 'slow'],
  /** How long all start buttons rest after a press. */
  rest: ['short', 'long'],
} as const;
