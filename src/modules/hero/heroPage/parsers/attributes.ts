/*
 * Judges the evidence of the attributes page and builds the hero's state and details from it. A
 * wrong path, missing markers or an unusable time refuse the page as a whole. Past that point a
 * value that cannot be read becomes null, or an unknown status, and the rest stays usable. Icons
 * are read by their class names and links by the form of their address, and an ambiguous match
 * counts as none. The reasons for unknown fields are returned beside the values.
 */
import { parseDurationSeconds, shownText } from '../../../../game/texts.ts';
import type { HeroAwayDetails, HeroBonus, HeroDetails } from '../../state/heroDetails.ts';
import { HERO_STATE_SOURCE, HERO_STATUS, type HeroStateSnapshot, type HeroStatus } from '../../state/heroSnapshot.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import type { HeroAttributesEvidence, HeroStateBox } from './attributes.page.ts';
import { parseBenefits } from './benefits.ts';
import { type HeroParseResult, provenParse, refusedParse } from './heroParse.ts';
import {
  arrivalClockIn,
  countIn,
  decimalPercentIn,
  onlyOne,
  positiveCountIn,
  wholePercentIn,
  withoutTrailingSlashes,
} from './heroText.ts';

export const HERO_ATTRIBUTES_PATHNAME = '/hero/attributes';

/**
 * Reasons that refuse the whole page; those of the next table explain single fields of a page that
 * was accepted.
 */
const HERO_ATTRIBUTES_REASON = {
  NO_EVIDENCE: 'hero-attributes-no-evidence',
  WRONG_URL: 'hero-attributes-wrong-url',
  PAGE_MARKERS_MISSING: 'hero-attributes-page-markers-missing',
  OBSERVED_AT_MISSING: 'hero-attributes-observed-at-missing',
} as const;

const UNKNOWN_REASON = {
  HEALTH: 'health-value-unreadable',
  FIGHTING_STRENGTH: 'fighting-strength-value-unreadable',
  STATUS_ICON: 'status-icon-unproven',
  HOME_LINK: 'home-village-link-unreadable',
  VILLAGE_ID_NOT_ON_PAGE: 'village-id-not-on-attributes-page',
  MOUNTED_NOT_STATED: 'mounted-not-stated',
} as const;

/**
 * An icon outside this map, such as `statusDead_medium`, leaves the status unknown.
 */
const STATUS_BY_ICON = new Map<string, HeroStatus>([
  ['statusHome_medium', HERO_STATUS.HOME],
  ['statusRunning_medium', HERO_STATUS.AWAY],
]);

const STAT_BY_ICON = new Map([
  ['attributeHealth_medium', 'health'],
  ['attributeExperience_medium', 'experience'],
  ['attributeSpeed_medium', 'speed'],
]);

/**
 * Both forms are anchored at the end, so a link with further parameters does not match.
 * 'karte.php?x=-12&y=34' is a target with the numbers '-12' and '34'.
 */
const HOME_LINK = /karte\.php\?d=(\d+)$/;
const TARGET_LINK = /karte\.php\?x=(-?\d+)&y=(-?\d+)$/;

export function parseHeroAttributesEvidence(evidence: HeroAttributesEvidence | null): HeroParseResult<HeroDetails> {
  const sourceCode = HERO_STATE_SOURCE.ATTRIBUTES;
  if (!evidence) return refusedParse(sourceCode, HERO_ATTRIBUTES_REASON.NO_EVIDENCE);
  if (withoutTrailingSlashes(evidence.pathname) !== HERO_ATTRIBUTES_PATHNAME) {
    return refusedParse(sourceCode, HERO_ATTRIBUTES_REASON.WRONG_URL);
  }
  const box = evidence.heroState;
  if (!evidence.heroPagePresent || !evidence.attributesPresent || !box) {
    return refusedParse(sourceCode, HERO_ATTRIBUTES_REASON.PAGE_MARKERS_MISSING);
  }
  const observedAt = toObservedAtIso(evidence.observedAtMs);
  if (!observedAt) return refusedParse(sourceCode, HERO_ATTRIBUTES_REASON.OBSERVED_AT_MISSING);

  // The first known class of an icon tells what its value is. Two cells with the same meaning
  // count as none, so the value becomes null.
  const stat = (key: string) => onlyOne(evidence.stats.filter(({ icon }) => meanings(icon, STAT_BY_ICON)[0] === key));
  const ratio = (name: string) => onlyOne(evidence.ratios.filter((row) => row.name === name));
  const bonus = (name: string): HeroBonus => ({
    points: countIn(ratio(name)?.points),
    percent: decimalPercentIn(ratio(name)?.value),
  });
  // The classes of all icons are taken together: a home and a running icon side by side give two
  // meanings, and so no status.
  const status = onlyOne(meanings(box.iconClasses.join(' '), STATUS_BY_ICON));
  // Without a known status the link is not taken for his home, even when the page shows one. Map
  // id and village name are then both null.
  const home = status && linkOfForm(box, HOME_LINK);
  const benefits = parseBenefits(evidence.benefits);

  const heroState: HeroStateSnapshot = {
    status: status ?? HERO_STATUS.UNKNOWN,
    healthPercent: wholePercentIn(stat('health')?.text),
    fightingStrength: positiveCountIn(ratio('power')?.value),
    homeVillageId: null,
    homeMapId: positiveCountIn(home?.numbers[0]),
    mounted: benefits.items.mounted,
    observedAt,
    sourceCode,
  };
  // The raw icon classes go along here, so an icon without a meaning can still be seen when the
  // status is unknown.
  const details: HeroDetails = {
    experience: countIn(stat('experience')?.text),
    speedFieldsPerHour: positiveCountIn(stat('speed')?.strong),
    fightingStrengthPoints: countIn(ratio('power')?.points),
    offBonus: bonus('offBonus'),
    defBonus: bonus('defBonus'),
    productionPoints: countIn(ratio('productionPoints')?.points),
    pointsAvailable: countIn(evidence.pointsAvailable),
    ...benefits,
    homeVillageName: home?.label ?? null,
    statusIconClasses: [...box.iconClasses],
    away: status === HERO_STATUS.AWAY ? parseAway(box, Date.parse(observedAt)) : null,
    hideOnAttack: evidence.hideOnAttack,
  };
  // Health is compared with null because 0 % is a valid reading. Strength and map id are positive
  // when known, so a plain truth test is enough. The village id has its reason on each read, since
  // this page does not give it.
  return provenParse(heroState, details, {
    healthPercent: heroState.healthPercent === null ? UNKNOWN_REASON.HEALTH : null,
    fightingStrength: heroState.fightingStrength ? null : UNKNOWN_REASON.FIGHTING_STRENGTH,
    status: status ? null : UNKNOWN_REASON.STATUS_ICON,
    homeMapId: heroState.homeMapId ? null : UNKNOWN_REASON.HOME_LINK,
    homeVillageId: UNKNOWN_REASON.VILLAGE_ID_NOT_ON_PAGE,
    mounted: heroState.mounted ? null : UNKNOWN_REASON.MOUNTED_NOT_STATED,
  });
}

/**
 * Splits a class text and keeps the meanings of the known names, in their order. Null and unknown
 * names yield nothing.
 */
function meanings<T>(classes: string | null, byClass: ReadonlyMap<string, T>): T[] {
  return (classes ?? '').split(/\s+/).flatMap((name) => byClass.get(name) ?? []);
}

/**
 * Null unless exactly one link has this form. The patterns must stay without the global flag:
 * `test` and `exec` would otherwise carry their position from one link to the next.
 */
function linkOfForm({ links }: HeroStateBox, form: RegExp): { numbers: string[]; label: string } | null {
  const link = onlyOne(links.filter(({ href }) => form.test(href)));
  // The numbers come from the address. In the label the typographic minus, U+2212, becomes a plain
  // hyphen, so negative coordinates are written alike.
  return link && { numbers: form.exec(link.href)?.slice(1) ?? [], label: shownText(link.text).replace(/\u2212/g, '-') };
}

function parseAway(box: HeroStateBox, observedAtMs: number): HeroAwayDetails {
  const target = linkOfForm(box, TARGET_LINK);
  // Without a target the list is empty and both coordinates fall back to null; '-12' and '34'
  // become -12 and 34.
  const [targetX = null, targetY = null] = target?.numbers.map(Number) ?? [];
  // Null for an unreadable timer, which leaves the arrival time null too, while the target is
  // still reported.
  const arrivalInSeconds = parseDurationSeconds(box.timerText);
  return {
    targetX,
    targetY,
    targetLabel: target?.label ?? null,
    arrivalInSeconds,
    arrivalAt: arrivalInSeconds === null ? null : toObservedAtIso(observedAtMs + arrivalInSeconds * 1_000),
    arrivalClock: arrivalClockIn(box.timerLineText, box.timerText),
  };
}
