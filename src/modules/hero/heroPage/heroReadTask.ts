/*
 * Reads the hero once and turns the outcome into a stored decision and a result code. The stored
 * state is loaded first, because its home and read times feed what is written later. A proven page
 * goes through `record`; a stop or an unproven page writes only the stop and the times of the
 * attempt, and an away hint also settles the home from the stored read.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { heroLog } from '../heroLog.ts';
import { type DecisionState, HERO_AWAY_HINT, type HeroHomeRecord } from '../state/decisionState.ts';
import { type DecisionStore, updateDecision } from '../state/decisionUpdate.ts';
import { homeAfterRead, homeFromStoredRead } from './heroHome.ts';
import { HERO_PAGE_CODE } from './heroPageCodes.ts';
import { type HeroPageRead, type ReadHeroOptions, readHero } from './readHero.ts';

export type HeroReadTaskOptions = Omit<ReadHeroOptions, 'readWhenAway' | 'reuse'> & {
  /**
   * The state is read from this store at the start and changed through `updateDecision`, never
   * through the loaded object.
   */
  store: DecisionStore;
};

export type HeroReadTaskResult = {
  /** Of the table below, or the stop check's own. */
  code: string;
  /**
   * Absent rather than false when there is no hint.
   */
  awayHint?: true;
  /**
   * Set only after a proven page, where null means that no home could be told.
   */
  home?: HeroHomeRecord | null;
  /** The hero page was proven: whatever page an earlier task could not leave is gone. */
  pageProven?: true;
};

export const HERO_READ_CODE = {
  DONE: 'HERO_READ_DONE',
  AWAY_HINT: HERO_AWAY_HINT,
  PAGE_UNPROVEN: HERO_PAGE_CODE.PAGE_UNPROVEN,
  STATE_UNREADABLE: 'OASIS_STATE_UNREADABLE',
  STATE_WRITE_FAILED: 'OASIS_STATE_WRITE_FAILED',
} as const;

/** One read of the hero as a task of its own; the last good home and inputs outlive a page that is not proven. */
export async function runHeroReadTask(options: HeroReadTaskOptions): Promise<HeroReadTaskResult> {
  const { store, villages, now = Date.now } = options;
  const stored = store.readDecision();
  // Ends before the hero page is touched and writes nothing, so a state that cannot be read is not
  // replaced by one built on guesses.
  if (!stored.ok) {
    heroLog.info(`hero read stopped: ${HERO_READ_CODE.STATE_UNREADABLE}`);
    return { code: HERO_READ_CODE.STATE_UNREADABLE };
  }
  const { state } = stored;
  const write = (changes: Partial<DecisionState>) => updateDecision(store, changes);
  const stop = (code: string, phase = 'hero-read') => ({ code, at: toIso(now()), phase });

  const read = await readHero(options);
  if (read.kind === 'stopped') {
    write({ lastStop: stop(read.stopped, read.phase) });
    heroLog.info(`hero read stopped: ${read.stopped} | phase ${read.phase}`);
    return { code: read.stopped };
  }
  if (read.kind === 'read') return record(read);

  // The earlier fields of `heroRead` are carried along; only the time of the attempt is renewed,
  // taken from the read itself when it gives one.
  const heroRead = { ...state.heroRead, attemptedAt: read.kind === 'unproven' ? read.attemptedAt : toIso(now()) };
  if (!read.awayHint) {
    write({ lastStop: stop(HERO_READ_CODE.PAGE_UNPROVEN), heroRead });
    return { code: HERO_READ_CODE.PAGE_UNPROVEN };
  }
  // Its time is used again as `topBarAttemptedAt`, so the stop and the attempt name the same
  // moment.
  const lastStop = stop(HERO_READ_CODE.AWAY_HINT);
  const home = homeFromStoredRead(state, villages);
  write({ lastStop, home, heroRead: { ...heroRead, topBarAttemptedAt: lastStop.at } });
  heroLog.info(`hero read: ${HERO_READ_CODE.AWAY_HINT}`);
  return { code: HERO_READ_CODE.AWAY_HINT, awayHint: true };

  function record(read: HeroPageRead): HeroReadTaskResult {
    const { away, heroRead, heroState, heroDetails } = read;
    const home = homeAfterRead(read, state, villages);
    const code = away ? HERO_READ_CODE.AWAY_HINT : HERO_READ_CODE.DONE;
    // A hero on his way leaves `heroInputs` out of the write and notes a stop instead; a hero at
    // home writes fresh inputs and no stop.
    const isStored = write({
      home,
      heroRead,
      ...(away ? { lastStop: stop(code) } : { heroInputs: { heroState, heroDetails } }),
    });
    const homeText = home ? `${home.name} (${home.villageId})` : 'N.A.';
    const health = heroState.healthPercent === null ? 'N.A.' : `${heroState.healthPercent} %`;
    heroLog.info(`hero read: home ${homeText} | status ${heroState.status} | health ${health}`);
    // A failed write replaces the code alone: the page was still read, so the home and the proof
    // are returned.
    return {
      code: isStored ? code : HERO_READ_CODE.STATE_WRITE_FAILED,
      ...(away && { awayHint: true }),
      home,
      pageProven: true,
    };
  }
}
