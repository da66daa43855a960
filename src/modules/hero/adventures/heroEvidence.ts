/*
 * Gathers what the files and memory say of the hero's whereabouts and picks the newest proof.
 * readHeroEvidence turns each unreadable file into null or an empty list, so one bad file doesn't
 * hide the others. newestHeroStatus then compares the times of all signs that he is at home or
 * away. Both it and the choice of the latest press go through `newest`, where entries without a
 * time drop out and ties go to the earlier entry.
 */
import { type AdventurePress, type AdventureState, PRESS_OUTCOME } from '../state/adventureState.ts';
import { currentAwayHintMs, type DecisionState } from '../state/decisionState.ts';
import { HERO_STATUS, type HeroAwayRead, type HeroStateSnapshot, type HeroStatus } from '../state/heroSnapshot.ts';
import type { HeroStore, StateRead } from '../state/heroStore.ts';
import { newestSentRun, type RunRecord } from '../state/runRecords.ts';
import { timeOf } from '../timing/isoTime.ts';

/** All that is stored of where the hero is; a file that can't be read adds nothing. */
export type HeroEvidence = {
  hero: HeroStateSnapshot | null;
  awayRead: HeroAwayRead | null;
  decision: DecisionState | null;
  adventures: AdventureState | null;
  runs: readonly RunRecord[];
  /** The latest press of Explore, stored or only remembered. */
  press: TimedPress | null;
};

/**
 * `atMs` is `at` as milliseconds, so that presses can be compared with other evidence.
 */
export type TimedPress = AdventurePress & { atMs: number };

export type HeroStatusEvidence = {
  status: HeroStatus;
  source: 'attributes' | 'top-bar' | 'send' | 'adventure';
  atMs: number;
};

export type HeroEvidenceStore = Pick<
  HeroStore,
  'readHeroSnapshot' | 'readHeroAwayRead' | 'readDecision' | 'readAdventures' | 'readRuns'
>;

/**
 * The stored press is passed first and so wins over a remembered one of the same time.
 */
export function readHeroEvidence(store: HeroEvidenceStore, pressInMemory: AdventurePress | null): HeroEvidence {
  const adventures = stateOf(store.readAdventures());
  return {
    hero: store.readHeroSnapshot().hero,
    awayRead: store.readHeroAwayRead().away,
    decision: stateOf(store.readDecision()),
    adventures,
    runs: stateOf(store.readRuns())?.runs ?? [],
    press: latestPress(adventures?.lastPress ?? null, pressInMemory),
  };
}

/** Only the hero page shows him at home; all else proves that he left. */
export function newestHeroStatus({ hero, decision, runs, press }: HeroEvidence): HeroStatusEvidence | null {
  const { AWAY, UNKNOWN } = HERO_STATUS;
  // The order matters for ties: a hero page read as old as a sign of his leaving wins. Of the
  // presses only a started one counts; an unknown outcome proves nothing.
  return newest<Omit<HeroStatusEvidence, 'atMs'>>([
    { status: hero?.status ?? UNKNOWN, source: 'attributes', atMs: timeOf(hero?.observedAt) },
    { status: AWAY, source: 'top-bar', atMs: decision && currentAwayHintMs(decision) },
    { status: AWAY, source: 'send', atMs: newestSentRun(runs)?.sentMs ?? null },
    { status: AWAY, source: 'adventure', atMs: press?.outcome === PRESS_OUTCOME.STARTED ? press.atMs : null },
  ]);
}

/**
 * Tells whether he was seen at home strictly after `timeMs`; without a snapshot the answer is
 * false.
 */
export function homeReadAfterMs({ hero }: Pick<HeroEvidence, 'hero'>, timeMs: number): boolean {
  return hero?.status === HERO_STATUS.HOME && Date.parse(hero.observedAt) > timeMs;
}

function latestPress(...presses: (AdventurePress | null)[]): TimedPress | null {
  // A missing press yields an empty array, which flatMap drops, so two nulls end as null.
  return newest<AdventurePress>(presses.flatMap((press) => (press ? [{ ...press, atMs: timeOf(press.at) }] : [])));
}

/** Of equally new ones, the first. */
function newest<T>(entries: readonly (T & { atMs: number | null })[]): (T & { atMs: number }) | null {
  const timed = entries.filter((entry): entry is T & { atMs: number } => entry.atMs !== null);
  // The sort is stable and works on a copy: of entries timed 5, 9 and 9 the second is taken. An
  // empty list gives null.
  return timed.toSorted((one, other) => other.atMs - one.atMs)[0] ?? null;
}

function stateOf<State>(read: StateRead<State>): State | null {
  return read.ok ? read.state : null;
}
