/*
 * Opens the adventure list, parses it and stores the read together with the attempt. The state
 * file is read first, then the stop signal is asked, and only after both is the page opened. A
 * failed read replaces the last attempt but keeps the last good list. isAdventureReadDue uses
 * those attempts, failed ones included, to space the reads.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { heroLog } from '../heroLog.ts';
import type { HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import { type AdventureListRead, parseAdventureListEvidence, unprovenList } from '../heroPage/parsers/adventureList.ts';
import { ADVENTURE_LIST_UNPROVEN } from '../heroPage/parsers/adventureListDetail.ts';
import { type AdventureState, DANGER } from '../state/adventureState.ts';
import type { HeroStore } from '../state/heroStore.ts';
import { isYoungerThan, timeOf } from '../timing/isoTime.ts';

export type AdventureReadOptions = {
  heroPage: Pick<HeroPageAdapter, 'openAdventureList'>;
  store: Pick<HeroStore, 'readAdventures' | 'writeAdventures'>;
  shouldStop: () => string | null;
  /** Told when the page is about to be opened, so that a try counts even when it can't be stored. */
  onAttempt: () => void;
  now?: () => number;
};

/**
 * `parsed` is null exactly when the page was not opened; a read that was tried and failed still
 * carries a `parsed` with `ok: false`.
 */
export type AdventureReadResult = { code: string } & (
  | { attempted: true; parsed: AdventureListRead }
  | { attempted: false; parsed: null }
);

/**
 * Three hours: a try 179 minutes old still holds back the next read, one 180 minutes old doesn't.
 */
export const ADVENTURE_READ_STALE_MS = 3 * 3_600_000;

const ADVENTURE_READ_CODE = {
  DONE: 'HERO_ADVENTURES_READ',
  UNPROVEN: ADVENTURE_LIST_UNPROVEN,
  STATE_UNREADABLE: 'HERO_ADVENTURES_STATE_UNREADABLE',
  STATE_WRITE_FAILED: 'HERO_ADVENTURES_STATE_WRITE_FAILED',
} as const;

export function isAdventureReadDue(
  { lastAttempt }: AdventureState,
  nowMs: number,
  { lastAttemptInMemoryMs }: { lastAttemptInMemoryMs: number | null },
): boolean {
  // Either attempt is enough to hold the read back. With a stored try 180 minutes old and a
  // remembered one a minute old, nothing is due; this covers tries that could not be stored.
  const attempts = [lastAttemptInMemoryMs, timeOf(lastAttempt?.at)];
  return !attempts.some((atMs) => isYoungerThan(atMs, ADVENTURE_READ_STALE_MS, nowMs));
}

export async function readAndStoreAdventureList(options: AdventureReadOptions): Promise<AdventureReadResult> {
  const { heroPage, store, shouldStop, onAttempt, now = Date.now } = options;
  // Read before the page is opened, since the write below builds on this state. Without it the
  // rest of the file would be lost, so an unreadable file ends the read here.
  const stored = store.readAdventures();
  if (!stored.ok) {
    heroLog.info(`adventures read stopped: ${ADVENTURE_READ_CODE.STATE_UNREADABLE}`);
    return { code: ADVENTURE_READ_CODE.STATE_UNREADABLE, attempted: false, parsed: null };
  }
  const stop = shouldStop();
  if (stop) return { code: stop, attempted: false, parsed: null };

  // The time is taken and the attempt reported before the await, so a try counts from its start,
  // and also when opening the page throws.
  const attemptedAt = toIso(now());
  onAttempt();
  const opened = await heroPage.openAdventureList();
  const parsed = opened.ok ? parseAdventureListEvidence(opened.evidence) : unprovenList(opened.reason);
  // The base is the state from before the page was opened, so nobody else may write adventures in
  // the meantime: that change would be overwritten.
  const written = store.writeAdventures(withAdventureRead(stored.state, parsed, attemptedAt));
  heroLog.info(adventureReadLogLine(parsed));
  // The parsed list is returned even though it was not stored, so a caller can still choose from
  // it.
  if (!written.ok) {
    heroLog.info(`adventures not stored: ${ADVENTURE_READ_CODE.STATE_WRITE_FAILED}`);
    return { code: ADVENTURE_READ_CODE.STATE_WRITE_FAILED, attempted: true, parsed };
  }
  return { code: parsed.ok ? ADVENTURE_READ_CODE.DONE : ADVENTURE_READ_CODE.UNPROVEN, attempted: true, parsed };
}

/** The read as a step of its own. `pageProven`: whatever page an earlier task could not leave is gone. */
export async function runAdventureListRead(
  options: AdventureReadOptions,
): Promise<{ code: string; attempted: boolean; pageProven?: true }> {
  const { code, attempted, parsed } = await readAndStoreAdventureList(options);
  // The proof comes from the parsed page and not from the store: a good list that could not be
  // written still gives `pageProven`.
  return { code, attempted, ...(parsed?.ok && { pageProven: true }) };
}

function withAdventureRead(state: AdventureState, parsed: AdventureListRead, at: string): AdventureState {
  if (!parsed.ok) return { ...state, lastAttempt: { at, ok: false, reason: parsed.reason, detail: parsed.detail } };
  // Splits a good read in two: the verdict fields go to `lastAttempt`, all the rest becomes
  // `lastRead`.
  const { ok, reason, detail, ...lastRead } = parsed;
  return { ...state, lastRead, lastAttempt: { at, ok, reason, detail } };
}

function adventureReadLogLine(parsed: AdventureListRead): string {
  if (!parsed.ok) return `adventures read failed: ${parsed.reason} | ${parsed.detail}`;
  const { started, hero, adventures } = parsed;
  // With the hero under way the line tells his place and arrival, and the counts of rows are left
  // out.
  if (started) {
    return `adventures: hero on an adventure (${started.place}) | arrival ${started.arrivalClock ?? started.arrivalAt}`;
  }
  const hard = adventures.filter(({ danger }) => danger === DANGER.HARD).length;
  const enabled = adventures.filter(({ exploreEnabled }) => exploreEnabled).length;
  const status = `${hero.status}${hero.homeIconShown ? ' (home)' : ''}`;
  return `adventures: ${adventures.length} listed (${hard} hard) | Explore enabled ${enabled} | hero status ${status}`;
}
