export const frameStates = {
  cover: ['down', 'up', 'onNextMove', 'flapping'],
  /** Whether a press on the cover's button is the person's own, and lifts it. */
  coverButton: ['dead', 'person'],
  dialog: ['none', 'news', 'stuckNews'],
  /** Lost: neither header buttons nor sidebars. */
  document: ['whole', 'lost'],
  /** Missing: they did not come, and much of the page has no size. */
  styles: ['loaded', 'missing'],
  /** Unheard: none has any effect, in the lobby and on the login form too. */
  presses: ['heard', 'unheard'],
  /** In whose way the game writes them. */
  numbers: ['english', 'german', 'swiss', 'polish'],
  activeVillage: ['marked', 'unmarked'],
  villageList: ['shown', 'late'],
  villageCounter: ['right', 'wrong'],
  villageData: ['shown', 'missing', 'stale'],
  goldFeatures: ['shown', 'missing'],
  account: ['own', 'sitter'],
  quickLinks: ['shown', 'lockedWithAddress', 'lockedWithTooltip', 'none'],
  heroStatus: ['clear', 'twoLinks', 'otherIcon', 'noBlock'],
  /** The links to the hero, his adventures and the map. */
  heroAndMapLinks: ['once', 'none', 'twice'],
  stock: ['readable', 'unreadable'],
  headerButtons: ['plain', 'otherClass', 'otherAddress'],
  profileLink: ['shown', 'none'],
} as const;
