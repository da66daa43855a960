/*
 * Reshapes a simulator run's result and evidence into one flat record. Some parts pass through as
 * they are, lists of actions become counts or flags, and form readings are cut down to their
 * controls. Parts that are null stay null, so that a step the run never reached doesn't look like
 * one that found nothing. The types are largely derived from those of the evidence, and the
 * helpers drop the matching fields at run time.
 */
import type { SoldierKey } from '../../rallyPoint/selectors.ts';
import { asCount, asPositiveCount } from '../state/heroSnapshot.ts';
import type { SimulatorFormReading } from './form/simulatorForm.page.ts';
import type { SimulatorResultReading } from './result/resultReading.ts';
import type {
  FormHero,
  SideEvidence,
  SideUnits,
  SimulationResult,
  SimulatorClicks,
  SimulatorEvidence,
} from './simulationTypes.ts';

export type SummarizedReading = Omit<SimulatorResultReading, 'attackerUnits' | 'observedAt'>;
export type SimulatorHeroInputs = FormHero & { offBonusPercent: number | null };
type UnitFlags = Partial<Record<SoldierKey, true>>;

/**
 * `contentRead` tells whether the form's content was there without carrying it along.
 */
type SummarizedForm = Omit<SimulatorFormReading, 'content'> & { contentRead: boolean };
type SummarizedSide = Record<keyof SideEvidence, SideUnits | null>;

/** Codes, counts and flags of a run, and not one text of the page: this may be logged and stored. */
export type SimulatorEvidenceSummary = Pick<SimulationResult, 'ok' | 'reasonCode' | 'stage' | 'refusal'> &
  Pick<SimulatorEvidence, 'navigation' | 'lock' | 'pageError' | 'simulatorHero' | 'unknown'> & {
    actions: SimulatorClicks & { attackerClears: number; defenderTyped: number; simulateClicks: number };
    form: Record<keyof SimulatorEvidence['form'], SummarizedForm | null>;
    attacker: (SummarizedSide & { villageSelected: boolean | null; villageId: number | null }) | null;
    attackerToClear: UnitFlags | null;
    attackerCleared: UnitFlags;
    defender: (SummarizedSide & { tribe: number | null; nature: boolean; expected: SideUnits }) | null;
    simulatorHeroInputs: SimulatorHeroInputs | null;
    attackerTribe: number | null;
    reading: SummarizedReading | null;
  };

/**
 * Spread beneath a side's evidence, so that a reading the evidence lacks still appears as null.
 */
const UNSEEN_SIDE = { arrival: null, prepared: null };

export function summarizeSimulatorEvidence(result: SimulationResult): SimulatorEvidenceSummary {
  const { ok, reasonCode, stage, refusal, reading, evidence } = result;
  const { navigation, form, attacker, defender, attackerToClear, lock, pageError, simulatorHero, unknown } = evidence;
  // The two lists are taken out to be counted; whatever else `actions` holds goes into the summary
  // unchanged, including a field added there later.
  const { attackerCleared, defenderTyped, ...presses } = evidence.actions;
  return {
    ok,
    reasonCode,
    stage,
    refusal,
    navigation,
    pageError,
    simulatorHero,
    unknown,
    actions: { ...presses, attackerClears: attackerCleared.length, defenderTyped: defenderTyped.length },
    form: {
      arrival: form.arrival && summarizeForm(form.arrival),
      prepared: form.prepared && summarizeForm(form.prepared),
      afterSimulate: form.afterSimulate && summarizeForm(form.afterSimulate),
    },
    attacker: attacker && { ...UNSEEN_SIDE, ...attacker, villageId: asPositiveCount(attacker.villageId) },
    attackerToClear: attackerToClear && unitFlagsOf(attackerToClear),
    attackerCleared: unitFlagsOf(attackerCleared),
    lock: { leftMs: lock.leftMs && asCount(Math.floor(lock.leftMs)), needMs: lock.needMs },
    defender: defender && { ...UNSEEN_SIDE, ...defender },
    simulatorHeroInputs: summarizeHeroInputs(evidence),
    attackerTribe: evidence.simulatorContext?.attackerTribe ?? null,
    reading: reading && summarizeReading(reading),
  };
}

/**
 * Everything but `content` is passed on, so a text added to the reading itself would end up in the
 * summary.
 */
function summarizeForm({ content, ...controls }: SimulatorFormReading): SummarizedForm {
  return { ...controls, contentRead: content !== null };
}

function summarizeHeroInputs({ simulatorHeroInputs }: SimulatorEvidence): SimulatorHeroInputs | null {
  if (!simulatorHeroInputs) return null;
  const { health, strengthPoints, offPoints, horse, strengthCalculated, offBonusCalculatedText } = simulatorHeroInputs;
  // The page's text is reduced to its number: '12.5 %' gives 12.5 and '-3%' gives -3. A decimal
  // comma, a leading plus or words around it give null.
  const percent = /^(-?\d{1,4}(?:\.\d{1,3})?)\s*%$/.exec(offBonusCalculatedText ?? '')?.[1];
  // '0 %' gives 0 rather than null, because the captured '0' is a non-empty string.
  const offBonusPercent = percent ? Number(percent) : null;
  // The fields are named one by one so that the bonus text stays behind.
  return { health, strengthPoints, offPoints, horse, strengthCalculated, offBonusPercent };
}

/**
 * The two fields are bound to names only to keep them out of `numbers`, in line with
 * `SummarizedReading`.
 */
function summarizeReading({ attackerUnits: _units, observedAt: _at, ...numbers }: SimulatorResultReading) {
  return numbers;
}

/**
 * A key listed twice leaves one flag, whereas `attackerClears` counts both entries. An empty list
 * gives an empty object, not null.
 */
function unitFlagsOf(keys: readonly SoldierKey[]): UnitFlags {
  return Object.fromEntries(keys.map((key) => [key, true]));
}
