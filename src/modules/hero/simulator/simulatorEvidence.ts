/*
 * Builds the parts of the evidence that a simulator run hands back with its result. It starts as
 * an empty record, which is then filled in place as the run proceeds, with both sides noted at
 * each moment of the form. The other functions convert raw form texts, the page's hero data and
 * thrown errors into plain values. What can't be read becomes null, so a gap in the evidence stays
 * visible and isn't mistaken for a zero.
 */
import { shownText } from '../../../game/texts.ts';
import { errorCode } from '../../../utils/errors.ts';
import { asRecord, asText } from '../../../utils/readers.ts';
import { CODE_PATTERN } from '../gate/liveGate.ts';
import type { CombatSimulatorEvidence } from '../heroPage/parsers/simulatorHero.page.ts';
import { parseCombatSimulatorHeroEvidence } from '../heroPage/parsers/simulatorHero.ts';
import { isNature, type ProvenForm } from './form/formProofs.ts';
import type { SimulatorFormContent } from './form/simulatorForm.page.ts';
import { classNumber, cleaned, wholeNumberIn } from './shownText.ts';
import type { SideEvidence, SideUnits, SimulatorEvidence, SimulatorHero } from './simulationTypes.ts';
import { SIMULATOR_STAGE } from './simulatorCodes.ts';

/**
 * A letter followed by at most 39 letters or digits, so a name with spaces or punctuation is
 * dropped.
 */
const ERROR_NAME_PATTERN = /^[A-Za-z][A-Za-z0-9]{0,39}$/;

export function emptySimulatorEvidence(): SimulatorEvidence {
  // Built anew on each call, because the run changes this object and its nested ones; a shared
  // constant would carry one run's clicks into the next.
  return {
    stage: SIMULATOR_STAGE.INPUT,
    navigation: null,
    form: { arrival: null, prepared: null, afterSimulate: null },
    attacker: null,
    defender: null,
    actions: {
      combatTabClicked: false,
      raidClicked: false,
      natureClicked: false,
      heroClicked: false,
      attackerCleared: [],
      defenderTyped: [],
      simulateClicks: 0,
    },
    simulatorHeroInputs: null,
    simulatorHero: null,
    simulatorContext: null,
    unknown: null,
    attackerToClear: null,
    lock: { leftMs: null, needMs: null },
    pageError: null,
  };
}

/**
 * Called with "arrival" or "prepared". Spreading the earlier record keeps the other moment's
 * units, while village, tribe, nature and expected counts are replaced by the latest ones.
 * Spreading the initial null adds nothing.
 */
export function recordSides(
  evidence: SimulatorEvidence,
  moment: keyof SideEvidence,
  form: ProvenForm,
  expected: SideUnits,
): void {
  // A village counts as selected when its text is all digits, but it becomes an id only up to nine
  // of them. "12345" gives true and 12345, ten digits give true and null, other text gives false
  // and null, and a missing text gives null for both.
  const village = cleaned(form.content.context.village);
  evidence.attacker = {
    ...evidence.attacker,
    [moment]: form.attacker,
    villageSelected: village === null ? null : /^\d+$/.test(village),
    villageId: village && /^\d{1,9}$/.test(village) ? Number(village) : null,
  };
  // Read from the icon's class: "bigTribe4" gives 4, and no such class gives null.
  const tribe = classNumber(form.content.defenderTribeIcon, 'bigTribe');
  evidence.defender = { ...evidence.defender, [moment]: form.defender, tribe, nature: isNature(form), expected };
}

export function heroInputsOf({
  heroInputs,
  equipment,
}: SimulatorFormContent): SimulatorEvidence['simulatorHeroInputs'] {
  // Without hero inputs the whole record is null, equipment included.
  if (!heroInputs) return null;
  return {
    health: wholeNumberIn(heroInputs.health),
    strengthPoints: wholeNumberIn(heroInputs.strength),
    offPoints: wholeNumberIn(heroInputs.offPoints),
    horse: heroInputs.horse,
    strengthCalculated: wholeNumberIn(heroInputs.strengthCalculated),
    offBonusCalculatedText: cleaned(heroInputs.offPointsCalculated),
    equipmentSlots: equipment?.slots.map(shownText) ?? null,
    equipmentSelected: equipment?.selected.map(shownText) ?? null,
  };
}

/**
 * The attacker's tribe isn't part of the form's context; it is added here from the icon's class.
 */
export function contextOf({ context, attackerTribeIcon }: SimulatorFormContent): SimulatorEvidence['simulatorContext'] {
  return {
    village: cleaned(context.village),
    allyBonus: cleaned(context.allyBonus),
    artefactSpy: cleaned(context.artefactSpy),
    brewery: cleaned(context.brewery),
    celebration: context.celebration,
    troopLevels: context.troopLevels?.map(shownText) ?? null,
    attackerTribe: classNumber(attackerTribeIcon, 'bigTribe'),
  };
}

/**
 * Yields null as a whole when the page data doesn't parse, so no half-read hero is recorded.
 */
export function simulatorHeroOf(pageData: CombatSimulatorEvidence | null): SimulatorHero | null {
  const { ok, heroState, details } = parseCombatSimulatorHeroEvidence(pageData);
  if (!ok) return null;
  // May be missing even for a parsed hero, and strengthWithoutItems is then null too. With a base
  // of 100 and 5 points at 80 each it is 100 + 5 * 80 = 500.
  const strength = details.fightingStrengthDerivation;
  return {
    health: heroState.healthPercent,
    fightingStrength: heroState.fightingStrength,
    horse: heroState.mounted,
    strengthPoints: details.fightingStrengthPoints,
    offPoints: details.offPoints,
    damageReduction: details.damageReduction,
    strengthWithoutItems: strength && strength.base + strength.points * strength.perPoint,
  };
}

/** Never the message: it may quote the page. */
export function pageErrorOf(error: unknown): SimulatorEvidence['pageError'] {
  // Text that doesn't fit its pattern is dropped whole, not shortened, so only short identifiers
  // get into the evidence.
  const matching = (pattern: RegExp, text: string | null) => (text && pattern.test(text) ? text : null);
  return {
    name: matching(ERROR_NAME_PATTERN, asText(asRecord(error)?.name)),
    code: matching(CODE_PATTERN, errorCode(error)),
  };
}
