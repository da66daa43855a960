/*
 * Defines how the outcome of a dodge is described and builds it from the little that a step knows.
 * A step returns an Ending with its name, a reason and whatever else it found out; buildResult
 * fills in the remaining fields with neutral values.
 */
import type { AutoDodgeMode } from '../../../config/protection.ts';
import type { OwnVillageTroops } from '../../rallyPoint/ownTroops.ts';
import type { SoldierKey } from '../../rallyPoint/selectors.ts';
import type { SendConfirmation } from '../form/confirmRaid.ts';
import type { SendFormPreparation } from '../form/sendTroopsForm.ts';
import type { Coordinates, DodgedAttack } from '../jobs/dodgeJob.ts';
import type { Lateness } from '../jobs/timing.ts';

/** Where a dodge ended; only "prepared" and "confirmed" are successes. */
type DodgeStep =
  | LateStep
  | LoginStep
  | 'refused-after-lock'
  | 'disabled'
  | 'missing-village-did'
  | 'missing-target'
  | 'session-lost'
  | 'rally-point-own-troops'
  | 'scrape-troops'
  | 'attack-not-listed'
  | 'interrupted-before-send'
  | 'prepare'
  | 'prepared'
  | 'confirmation'
  | 'confirmed';

/**
 * The points at which the game can ask for a login; they double as steps when that login fails.
 */
export type LoginStep = 'auth' | 'switch-village' | 'auth-after-switch' | 'rally-point-navigation';

type LateStep = `late-after-${'lock-wait' | 'recovery' | 'login' | 'prepare'}` | 'late-before-confirm';

export type Interruption =
  | 'disabled'
  | 'wait-too-long'
  | 'bot-not-running'
  | 'auto-dodge-not-allowed'
  | 'attack-cancelled'
  | 'target-changed'
  | 'home-too-early'
  | 'clock-set'
  | 'yield-to-earlier-attack';

export type DodgeResult = {
  success: boolean;
  /**
   * Null when there is nothing to explain.
   */
  reason: string | null;
  step: DodgeStep;
  mode: AutoDodgeMode;
  /**
   * True for each mode other than live.
   */
  isDryRun: boolean;
  villageId: string | null;
  villageName: string | null;
  target: Coordinates | null;
  ownTroops: OwnVillageTroops | null;
  prepared: SendFormPreparation | null;
  confirmation: SendConfirmation | null;
  dispatchLateness: Lateness | null;
  /**
   * Present when the sign-in attempts are used up, which sets this apart from other failures at
   * the same step.
   */
  loginFailed?: true;
  /**
   * Time spent on the village itself, without waiting and login.
   */
  activeDurationMs?: number;
  awayMs?: number | null;
  /** Unit types that were at home and could not be put into the form. */
  leftBehind?: SoldierKey[];
};

/** What a step knows of how the dodge ends. */
export type Ending = Pick<DodgeResult, 'step' | 'reason'> & Partial<DodgeResult>;

/**
 * The ending is spread last, so its fields win over the defaults. Success is false unless the
 * ending says otherwise: a step that forgets to set it reports a failure.
 */
export function buildResult(mode: AutoDodgeMode, attack: DodgedAttack, ending: Ending): DodgeResult {
  return {
    success: false,
    mode,
    isDryRun: mode !== 'live',
    villageId: attack.targetVillageDid || null,
    villageName: attack.targetVillageName,
    target: null,
    ownTroops: null,
    prepared: null,
    confirmation: null,
    dispatchLateness: null,
    ...ending,
  };
}

/**
 * The step serves as the reason too, and the lateness is set because the default would be null.
 */
export const tooLate = (step: LateStep): Ending => ({ step, reason: step, dispatchLateness: 'too-late' });

export const interrupted = (reason: Interruption): Ending => ({ step: 'interrupted-before-send', reason });
