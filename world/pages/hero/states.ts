export const heroStates = {
  content: ['ready', 'late', 'missing', 'twoAttributes'],
  tabs: ['three', 'four', 'five'],
  icons: ['one', 'two'],
  homeLink: ['one', 'none', 'two'],
  benefits: ['english', 'otherLanguage'],
} as const;

export const adventureStates = {
  /** The table comes 300 ms after the page, or 3 s, without its last row, or never. */
  table: ['soon', 'late', 'short', 'never'],
  /** Moving: the first row goes to the end when the pointer gets there. */
  rows: ['readable', 'otherTime', 'noDanger', 'moving'],
  dataDanger: ['right', 'wrong'],
  explore: ['starts', 'disabled', 'disabledByClass', 'ignored', 'unclear'],
} as const;
