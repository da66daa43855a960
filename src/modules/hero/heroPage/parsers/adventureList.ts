/*
 * Turns the evidence of the adventure page into a proven list, a proven start or a refusal with
 * its first doubt. The page, its path and its time are checked first; then a started block decides
 * between the two parsers. A list must agree between the page's script and the drawn table, row by
 * row, while a start is taken from the drawn block alone. The inner parsers return a plain string
 * for a doubt and an object for a result.
 */
import { parseDurationSeconds } from '../../../../game/texts.ts';
import { toIso } from '../../../../utils/isoTime.ts';
import { listOf } from '../../../../utils/readers.ts';
import { ADVENTURE_PAGE_STATE, type AdventureRow, type ProvenAdventures } from '../../state/adventureState.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import type { AdventureListEvidence } from './adventureList.page.ts';
import { ADVENTURE_LIST_DETAIL, ADVENTURE_LIST_UNPROVEN, type AdventureListDetail } from './adventureListDetail.ts';
import { joinAdventure } from './adventureRows.ts';
import { asListedAdventure, heroSummaryOf, PLACE_PATTERN, viewDataHero } from './adventureViewData.ts';
import { arrivalClockIn, onlyOne, withoutTrailingSlashes } from './heroText.ts';

/** A list is trusted whole or not at all. */
export type AdventureListRead =
  | ({ ok: true; reason: null; detail: null; observedAt: string } & ProvenAdventures)
  | {
      /**
       * Every data field is null here, so code such as `isHeroHomeOnList` can look at `hero`
       * without asking for `ok` first.
       */
      ok: false;
      reason: typeof ADVENTURE_LIST_UNPROVEN;
      detail: string;
      observedAt: null;
      hero: null;
      adventures: null;
    };

export const ADVENTURES_PATHNAME = '/hero/adventures';

/** The game's own number for a hero at home. */
const HERO_STATUS_HOME = 100;

/**
 * Returns a refusal instead of throwing. The checks run from the page down to the row, so the
 * detail names the outermost doubt.
 */
export function parseAdventureListEvidence(evidence: AdventureListEvidence | null): AdventureListRead {
  if (!evidence) return unprovenList(ADVENTURE_LIST_DETAIL.NO_EVIDENCE);
  if (withoutTrailingSlashes(evidence.pathname) !== ADVENTURES_PATHNAME) {
    return unprovenList(ADVENTURE_LIST_DETAIL.WRONG_PAGE);
  }
  if (!evidence.pagePresent) return unprovenList(ADVENTURE_LIST_DETAIL.PAGE_MISSING);
  // A time that cannot be turned into a date makes the whole evidence useless, since arrivals are
  // counted from it.
  const observedAt = toObservedAtIso(evidence.observedAtMs);
  if (!observedAt) return unprovenList(ADVENTURE_LIST_DETAIL.NO_EVIDENCE);

  // One started block is enough to leave the list aside, even when the script still names
  // adventures.
  const shown = evidence.started.length > 0 ? parseStarted(evidence) : parseList(evidence);
  return typeof shown === 'string'
    ? unprovenList(shown)
    : { ok: true, reason: null, detail: null, observedAt, ...shown };
}

/**
 * `detail` is any text, so a caller may give a doubt that is not in the table of details.
 */
export function unprovenList(detail: string): AdventureListRead {
  return { ok: false, reason: ADVENTURE_LIST_UNPROVEN, detail, observedAt: null, hero: null, adventures: null };
}

/**
 * The script's status and the drawn icon must both say home. A refused list and a started
 * adventure have no hero and give false.
 */
export function isHeroHomeOnList({ hero }: AdventureListRead): boolean {
  return hero?.status === HERO_STATUS_HOME && hero.homeIconShown;
}

function parseList(evidence: AdventureListEvidence): ProvenAdventures | AdventureListDetail {
  const data = viewDataHero(evidence);
  if (!data.ok) return data.detail;
  const hero = heroSummaryOf(data.hero, evidence.heroStateIcons);
  if (!hero) return ADVENTURE_LIST_DETAIL.HERO_STATUS_UNREADABLE;
  // A missing list is a doubt, an empty one is a valid answer: no adventures.
  if (!Array.isArray(data.hero.adventures)) return ADVENTURE_LIST_DETAIL.ADVENTURES_MISSING;
  const listed = listOf(asListedAdventure)(data.hero.adventures);
  if (!listed) return ADVENTURE_LIST_DETAIL.ADVENTURE_INVALID;

  const { tableCount, rows } = evidence;
  // No table is fine only when the script lists nothing; three listed adventures without a table
  // are refused.
  if (tableCount > 1 || (tableCount === 0 && listed.length > 0)) return ADVENTURE_LIST_DETAIL.TABLE_NOT_UNIQUE;
  if (rows.length !== listed.length) return ADVENTURE_LIST_DETAIL.COUNT_MISMATCH;
  const adventures: AdventureRow[] = [];
  // The nth adventure of the script belongs to the nth row. One pair that differs discards the
  // pairs already joined.
  for (const [index, adventure] of listed.entries()) {
    const row = rows[index];
    const joined = row ? joinAdventure(adventure, row) : ADVENTURE_LIST_DETAIL.COUNT_MISMATCH;
    if (typeof joined === 'string') return joined;
    adventures.push(joined);
  }
  return { state: ADVENTURE_PAGE_STATE.LIST, hero, adventures, started: null };
}

/** The script still tells how things were before the press: a start is read from the document alone. */
function parseStarted({
  started,
  tableCount,
  observedAtMs,
}: AdventureListEvidence): ProvenAdventures | AdventureListDetail {
  const block = onlyOne(started);
  if (!block) return ADVENTURE_LIST_DETAIL.STARTED_NOT_UNIQUE;
  if (tableCount > 0) return ADVENTURE_LIST_DETAIL.STARTED_WITH_TABLE;
  // Among the block's classes exactly one may look like a place. Names with a capital or a hyphen
  // fail the pattern and do not compete; two that fit are refused.
  const place = onlyOne(block.classes.filter((name) => PLACE_PATTERN.test(name)));
  if (!place) return ADVENTURE_LIST_DETAIL.STARTED_PLACE_UNREADABLE;
  const arrivalInSeconds = parseDurationSeconds(block.timerText);
  if (arrivalInSeconds === null) return ADVENTURE_LIST_DETAIL.ARRIVAL_UNREADABLE;

  // Counted from the moment of observation, not from now: 600 seconds left give `observedAtMs` +
  // 600,000 ms.
  const arrivalAt = toIso(observedAtMs + arrivalInSeconds * 1_000);
  return {
    state: ADVENTURE_PAGE_STATE.ON_ADVENTURE,
    hero: null,
    adventures: [],
    started: {
      place,
      arrivalInSeconds,
      arrivalAt,
      arrivalClock: arrivalClockIn(block.arrivalText, block.timerText),
    },
  };
}
