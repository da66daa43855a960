export type Danger = (typeof DANGER)[keyof typeof DANGER];
export type PressOutcome = (typeof PRESS_OUTCOME)[keyof typeof PRESS_OUTCOME];

export type AdventureState = {
  version: 1;
  /** Replaced only by a later proven read. */
  lastRead: (ProvenAdventures & { observedAt: string }) | null;
  lastAttempt: { at: string; ok: boolean; reason: string | null; detail: string | null } | null;
  lastTask?: AdventureTaskRecord | null;
  lastPress?: AdventurePress | null;
  away?: { startedAt: string; arrivalAt: string; place: string } | null;
};

export type ProvenAdventures =
  | { state: 'LIST'; hero: AdventureHeroSummary; adventures: AdventureRow[]; started: null }
  | { state: 'ON_ADVENTURE'; hero: null; adventures: AdventureRow[]; started: StartedAdventure };

export type AdventureHeroSummary = {
  /** The game's own number. */
  status: number;
  homeIconShown: boolean;
  isRegenerating: boolean | null;
  regenerationTimeLeft: number | null;
  arrivalIn: number | null;
  arrivalAt: string | null;
  homeVillage: { mapId: number | null; id: number | null; name: string | null } | null;
};

export type AdventureRow = {
  number: number;
  place: string;
  placeLabel: string | null;
  distance: number;
  travelingDurationSeconds: number;
  durationText: string;
  /** From the drawn icon alone: the game's number for it has been seen to disagree. */
  danger: Danger;
  difficultyRaw: number | null;
  exploreEnabled: boolean;
};

/** The arrival is the one at the adventure; the way home comes on top. */
export type StartedAdventure = {
  place: string;
  arrivalInSeconds: number;
  arrivalAt: string;
  arrivalClock: string | null;
};

/** The adventure that is meant, and its row in the list. */
export type ExploreTarget = {
  number: number;
  rowIndex: number;
  place: string;
  danger: Danger;
  durationSeconds: number;
  durationText: string;
};

/** Its outcome is "unknown" from before the click until the page has proven another. */
export type AdventurePress = { at: string; outcome: PressOutcome } & ExploreTarget & { arrivalAt: string | null };

export type AdventureTaskRecord = {
  at: string;
  outcome: 'skipped' | 'dry-run' | 'not-pressed' | PressOutcome;
  code: string;
  reasons: string[];
  number: number | null;
};

export const DANGER = { HARD: 'hard', NORMAL: 'normal' } as const;
export const PRESS_OUTCOME = { STARTED: 'started', NOT_STARTED: 'not-started', UNKNOWN: 'unknown' } as const;
export const ADVENTURE_PAGE_STATE = { LIST: 'LIST', ON_ADVENTURE: 'ON_ADVENTURE' } as const;
