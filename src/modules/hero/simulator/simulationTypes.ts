import type { OpenRallyPoint } from '../../navigation/rallyPoint.ts';
import type { SoldierKey } from '../../rallyPoint/selectors.ts';
import type { AnimalCounts } from '../state/oasesState.ts';
import type { HeroTimingTable } from '../timing/heroTiming.ts';
import type { SimulatorFormContent, SimulatorFormReading } from './form/simulatorForm.page.ts';
import type { SimulatorResultReading, SimulatorResultReason, UnknownFields } from './result/resultReading.ts';
import type { SimulatorStage } from './simulatorCodes.ts';

export type SimulationOptions = {
  animals: AnimalCounts;
  /** Asked between the steps, and no more once Simulate is pressed; its code ends the run. */
  shouldStop: () => string | null;
  /** Of this hold of the page. */
  remainingMs: () => number;
  timings: HeroTimingTable;
  openRallyPoint: OpenRallyPoint;
};

export type SimulationResult = { evidence: SimulatorEvidence } & (
  | { ok: true; reasonCode: null; stage: null; reading: SimulatorResultReading; refusal: null }
  | { ok: false; reasonCode: string; stage: SimulatorStage; reading: null; refusal: SimulatorResultReason | null }
);

/** The ten counts of one side of the form, whatever its tribe; null is a count that can't be read. */
export type SideUnits = Partial<Record<SoldierKey, number | null>>;

/** A side as the form came, and as it was about to be simulated. */
export type SideEvidence = { arrival?: SideUnits; prepared?: SideUnits };

/** The hero as the form's inputs show him. */
export type FormHero = {
  health: number | null;
  strengthPoints: number | null;
  offPoints: number | null;
  horse: boolean | null;
  strengthCalculated: number | null;
};

/** The hero as the page's own data has him. */
export type SimulatorHero = {
  health: number | null;
  fightingStrength: number | null;
  horse: boolean | null;
  strengthPoints: number | null;
  offPoints: number | null;
  damageReduction: number | null;
  strengthWithoutItems: number | null;
};

/** A flag says that the page may have received the press. */
export type SimulatorClicks = Record<'combatTabClicked' | 'raidClicked' | 'natureClicked' | 'heroClicked', boolean>;

/** All that a run saw and pressed. It holds names of items and villages: only its summary is logged or stored. */
export type SimulatorEvidence = {
  stage: SimulatorStage;
  navigation: { ok: boolean; code: string | null } | null;
  form: Record<'arrival' | 'prepared' | 'afterSimulate', SimulatorFormReading | null>;
  attacker: (SideEvidence & { villageSelected: boolean | null; villageId: number | null }) | null;
  defender: (SideEvidence & { tribe: number | null; nature: boolean; expected: SideUnits }) | null;
  actions: SimulatorClicks & { attackerCleared: SoldierKey[]; defenderTyped: SoldierKey[]; simulateClicks: number };
  simulatorHeroInputs:
    | (FormHero & {
        offBonusCalculatedText: string | null;
        equipmentSlots: string[] | null;
        equipmentSelected: string[] | null;
      })
    | null;
  simulatorHero: SimulatorHero | null;
  simulatorContext: (SimulatorFormContent['context'] & { attackerTribe: number | null }) | null;
  unknown: UnknownFields | null;
  attackerToClear: SoldierKey[] | null;
  lock: { leftMs: number | null; needMs: number | null };
  pageError: { name: string | null; code: string | null } | null;
};
