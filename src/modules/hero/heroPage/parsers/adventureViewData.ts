/*
 * Digs the hero and his adventures out of the data which the page hands to its own script. The
 * text is cut at the adventures call, then at its `viewData`, and the object found there is
 * followed down to the player's hero. Failures on the way come back as a detail rather than an
 * exception. From the hero's record, the other functions read the list entries, the expected
 * number of rows and a summary.
 */
import {
  asBoolean,
  asFiniteNumber,
  asInteger,
  asRecord,
  asText,
  type JsonRecord,
  recordOf,
  within,
} from '../../../../utils/readers.ts';
import { parseLeadingObject, textAfterKey } from '../../../../utils/scriptData.ts';
import type { AdventureHeroSummary } from '../../state/adventureState.ts';
import { asCount, asPositiveCount } from '../../state/heroSnapshot.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import { HERO_PAGE_SELECTORS } from '../heroPageSelectors.ts';
import type { AdventureListEvidence } from './adventureList.page.ts';
import { ADVENTURE_LIST_DETAIL, type AdventureListDetail } from './adventureListDetail.ts';
import { onlyOne } from './heroText.ts';

/** An adventure as the page's script names it, before the table is drawn. */
export type ListedAdventure = {
  number: number;
  place: string;
  distance: number;
  travelingDuration: number;
  /**
   * Null when it cannot be read, which does not spoil the adventure.
   */
  difficulty: number | null;
};

type Doubt = { ok: false; detail: AdventureListDetail };

/** Also a valid class name. */
export const PLACE_PATTERN = /^[a-z][a-z0-9_]{0,39}$/;

const HOME_ICON_CLASS = 'statusHome_medium';

/**
 * Holds the fields an adventure cannot do without; `difficulty` is left out and added later,
 * because it may be missing.
 */
const readListed = recordOf({
  number: asCount,
  // The place is later looked for among the classes of the row's picture, so only a text that can
  // be one class name is let through.
  place: (raw) => (typeof raw === 'string' && PLACE_PATTERN.test(raw) ? raw : null),
  distance: within(0, Number.MAX_VALUE),
  travelingDuration: asCount,
});

function extractViewData(scriptText: string): { ok: true; viewData: JsonRecord } | Doubt {
  // The search for `viewData` starts at the call, so the same word earlier in the script is not
  // picked up.
  const from = scriptText.indexOf(HERO_PAGE_SELECTORS.adventuresCall);
  if (from < 0) return { ok: false, detail: ADVENTURE_LIST_DETAIL.SCRIPT_MISSING };
  const text = textAfterKey(scriptText.slice(from), 'viewData');
  if (text === null) return { ok: false, detail: ADVENTURE_LIST_DETAIL.VIEW_DATA_MISSING };
  const viewData = parseLeadingObject(text);
  return viewData ? { ok: true, viewData } : { ok: false, detail: ADVENTURE_LIST_DETAIL.VIEW_DATA_UNPARSABLE };
}

export function viewDataHero({ scripts }: AdventureListEvidence): { ok: true; hero: JsonRecord } | Doubt {
  // With two candidates it is unclear which one drew the page. Having none is reported by
  // `extractViewData` as a missing script.
  if (scripts.length > 1) return { ok: false, detail: ADVENTURE_LIST_DETAIL.SCRIPT_NOT_UNIQUE };
  const extracted = extractViewData(scripts[0] ?? '');
  if (!extracted.ok) return extracted;
  // A step that is no record ends the whole path, and the hero counts as missing.
  const hero = asRecord(asRecord(asRecord(extracted.viewData.data)?.ownPlayer)?.hero);
  return hero ? { ok: true, hero } : { ok: false, detail: ADVENTURE_LIST_DETAIL.HERO_MISSING };
}

/**
 * Null means that the number is unknown, 0 that the script lists no adventures; a caller must keep
 * the two apart.
 */
export function expectedAdventureRowsOf(evidence: AdventureListEvidence): number | null {
  const data = viewDataHero(evidence);
  return data.ok && Array.isArray(data.hero.adventures) ? data.hero.adventures.length : null;
}

export function asListedAdventure(raw: unknown): ListedAdventure | null {
  const listed = readListed(raw);
  return listed && { ...listed, difficulty: asInteger(asRecord(raw)?.difficulty) };
}

/**
 * Only the status is required. Without it there is no summary, while the other fields may each be
 * null.
 */
export function heroSummaryOf(hero: JsonRecord, stateIcons: readonly string[][]): AdventureHeroSummary | null {
  // The hero's `status` is itself a record, which holds the status number beside the arrival
  // times.
  const journey = asRecord(hero.status);
  const status = asInteger(journey?.status);
  if (status === null) return null;
  // Given in seconds since the epoch and multiplied for the date: 1,700,000,000 becomes
  // 1,700,000,000,000 ms.
  const arrivalSeconds = asPositiveCount(journey?.arrivalAt);
  const home = asRecord(hero.homeVillage);
  return {
    status,
    homeIconShown: onlyOne(stateIcons)?.includes(HOME_ICON_CLASS) ?? false,
    isRegenerating: asBoolean(hero.isRegenerating),
    regenerationTimeLeft: asFiniteNumber(hero.regenerationTimeLeft),
    arrivalIn: asInteger(journey?.arrivalIn),
    arrivalAt: arrivalSeconds === null ? null : toObservedAtIso(arrivalSeconds * 1_000),
    homeVillage: home && { mapId: asInteger(home.mapId), id: asInteger(home.id), name: asText(home.name) },
  };
}
