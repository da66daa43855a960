/*
 * Turns the scripts of the simulator page into a hero snapshot with details. Evidence without the
 * form, without exactly one render script, without readable JSON, a hero or a time is refused as a
 * whole. After that a value that cannot be read becomes null, and a reason for it goes to
 * provenParse. Fighting strength and home village are worked out from several parts of the same
 * JSON, so they stay open when one of those parts is in doubt.
 */
import { asBoolean, asInteger, asRecord, asText, type JsonRecord } from '../../../../utils/readers.ts';
import { parseObjectAfterKey } from '../../../../utils/scriptData.ts';
import { SIMULATOR_SELECTORS } from '../../simulator/form/simulatorSelectors.ts';
import {
  asCount,
  asPercent,
  asPositiveCount,
  HERO_STATE_SOURCE,
  HERO_STATUS,
  type HeroStateSnapshot,
} from '../../state/heroSnapshot.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import { type HeroParseResult, provenParse, refusedParse } from './heroParse.ts';
import { onlyOne } from './heroText.ts';
import { flattenEffects, type ItemEffect, sumPlainEffect } from './itemEffects.ts';
import type { CombatSimulatorEvidence } from './simulatorHero.page.ts';

export type SimulatorHeroDetails = {
  tribeId: number | null;
  fightingStrengthPoints: number | null;
  offPoints: number | null;
  defPoints: number | null;
  fightingStrengthDerivation: StrengthDerivation | null;
  damageReduction: number | null;
  homeVillageName: string | null;
  itemEffects: ItemEffect[] | null;
};

/**
 * The parts are kept beside the total so that it can be traced: base 100, 100 points at 80 each
 * and items of 250 make 8,350.
 */
type StrengthDerivation = { base: number; points: number; perPoint: number; items: number };

/** Before points and items; the page does not state it. */
const HERO_BASE_FIGHTING_STRENGTH = 100;

/**
 * Each of these refuses the whole page, while UNKNOWN_REASON explains single fields of a page that
 * was accepted.
 */
const COMBAT_SIMULATOR_REASON = {
  NO_EVIDENCE: 'simulator-no-evidence',
  PAGE_MARKERS_MISSING: 'simulator-page-markers-missing',
  SCRIPT_MISSING: 'simulator-script-missing',
  JSON_UNREADABLE: 'simulator-json-unreadable',
  HERO_MISSING: 'simulator-hero-missing',
  OBSERVED_AT_MISSING: 'simulator-observed-at-missing',
} as const;

const UNKNOWN_REASON = {
  HEALTH: 'simulator-health-unreadable',
  FIGHTING_STRENGTH: 'simulator-fighting-strength-inputs-unproven',
  HERO_LOCATION: 'simulator-hero-location-unproven',
  STATUS_FROM_TROOP_TABLE: 'simulator-status-not-proven',
  MAP_ID_NOT_IN_SIMULATOR: 'map-id-not-in-simulator',
  MOUNTED: 'simulator-horse-unreadable',
} as const;

function parseCombatSimulatorJson(scriptText: string): JsonRecord | null {
  // Cutting at the render call keeps an earlier `combatSimulator` in the same script from being
  // taken.
  const from = scriptText.indexOf(SIMULATOR_SELECTORS.renderCall);
  return from < 0 ? null : parseObjectAfterKey(scriptText.slice(from), 'combatSimulator');
}

/** The hero that the game's simulator fights with. Where he is, this page never proves. */
export function parseCombatSimulatorHeroEvidence(
  evidence: CombatSimulatorEvidence | null,
): HeroParseResult<SimulatorHeroDetails> {
  const sourceCode = HERO_STATE_SOURCE.SIMULATOR;
  if (!evidence) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.NO_EVIDENCE);
  if (!evidence.simulatorPresent) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.PAGE_MARKERS_MISSING);
  // Several matching scripts end in the same refusal as none, because nothing tells which one
  // holds.
  const script = onlyOne(evidence.scriptTexts);
  if (script === null) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.SCRIPT_MISSING);
  const data = parseCombatSimulatorJson(script);
  if (!data) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.JSON_UNREADABLE);
  const player = asRecord(data.playerData);
  const hero = asRecord(player?.hero);
  if (!player || !hero) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.HERO_MISSING);
  const observedAt = toObservedAtIso(evidence.observedAtMs);
  if (!observedAt) return refusedParse(sourceCode, COMBAT_SIMULATOR_REASON.OBSERVED_AT_MISSING);

  const itemEffects = flattenEffects(hero.selectedItemEffects);
  const tribeId = asInteger(player.tribe);
  const points = asCount(hero.strength);
  // An item effect of unexpected shape makes `itemEffects` null, and with it both the strength and
  // the damage reduction, though health and points can still be read.
  const strength = deriveFightingStrength(points, strengthPerPoint(data, tribeId), itemEffects);
  const homeVillageId = heroLocation(player);

  // The status stays unknown even when a home village is found: the troop table alone does not
  // settle where he is now.
  const heroState: HeroStateSnapshot = {
    status: HERO_STATUS.UNKNOWN,
    healthPercent: asPercent(hero.health),
    fightingStrength: strength && strength.base + strength.points * strength.perPoint + strength.items,
    homeVillageId,
    homeMapId: null,
    mounted: asBoolean(hero.horse),
    observedAt,
    sourceCode,
  };
  // The village name can be null although the id is known, when `villages` has no readable entry
  // for it.
  const details: SimulatorHeroDetails = {
    tribeId,
    fightingStrengthPoints: points,
    offPoints: asCount(hero.offPoints),
    defPoints: asCount(hero.defPoints),
    fightingStrengthDerivation: strength,
    damageReduction: sumPlainEffect(itemEffects, 'LESS_DAMAGE'),
    homeVillageName: homeVillageId && villageName(player, homeVillageId),
    itemEffects,
  };
  // A null marks a field as settled. `status` and `homeMapId` have a reason in every case.
  return provenParse(heroState, details, {
    healthPercent: heroState.healthPercent === null ? UNKNOWN_REASON.HEALTH : null,
    fightingStrength: strength ? null : UNKNOWN_REASON.FIGHTING_STRENGTH,
    status: homeVillageId ? UNKNOWN_REASON.STATUS_FROM_TROOP_TABLE : UNKNOWN_REASON.HERO_LOCATION,
    homeVillageId: homeVillageId ? null : UNKNOWN_REASON.HERO_LOCATION,
    homeMapId: UNKNOWN_REASON.MAP_ID_NOT_IN_SIMULATOR,
    mounted: heroState.mounted === null ? UNKNOWN_REASON.MOUNTED : null,
  });
}

function strengthPerPoint(data: JsonRecord, tribeId: number | null): number | null {
  const byTribe = asRecord(asRecord(asRecord(data.gameData)?.bonus)?.power);
  if (!byTribe || tribeId === null) return null;
  // The tribe's own entry wins even if it is unusable, and then the result is null. The default
  // serves only a tribe that has no entry.
  return asPositiveCount(Object.hasOwn(byTribe, tribeId) ? byTribe[tribeId] : byTribe.default);
}

function deriveFightingStrength(
  points: number | null,
  perPoint: number | null,
  effects: readonly ItemEffect[] | null,
): StrengthDerivation | null {
  // No effect of this type sums to 0, which is a known amount and not a gap.
  const items = sumPlainEffect(effects, 'MORE_FIGHTING_STRENGTH');
  // The checks are against null because 0 points and 0 from items are valid.
  if (points === null || perPoint === null || items === null) return null;
  return { base: HERO_BASE_FIGHTING_STRENGTH, points, perPoint, items };
}

/** The one village whose own troops hold the hero. */
function heroLocation(player: JsonRecord): string | null {
  // Only the number 1 counts: a text "1", a 0 or a missing level on the way does not.
  const holdsHero = (troops: unknown) => asRecord(asRecord(asRecord(troops)?.own)?.amounts)?.t11 === 1;
  const villages = Object.entries(asRecord(player.troops) ?? {});
  // With the hero in two villages, or in none, there is no home.
  const villageId = onlyOne(villages.filter(([, troops]) => holdsHero(troops)))?.[0];
  return villageId && /^\d+$/.test(villageId) ? villageId : null;
}

/**
 * The ids are compared as text, since the troop table has them as object keys while `did` may be a
 * number.
 */
function villageName({ villages }: JsonRecord, villageId: string): string | null {
  if (!Array.isArray(villages)) return null;
  return asText(villages.map(asRecord).find((village) => String(village?.did) === villageId)?.name);
}
