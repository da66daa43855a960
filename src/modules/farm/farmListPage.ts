import type { ElementHandle } from '../../utils/gamePage.ts';
import type { FarmListKey } from './farmListIdentity.ts';

/** Why farm work gives the page up: the farm is being stopped, or something more important waits for the page. */
export type FarmInterruption = 'stop' | 'yield';

/** Asked between steps; null to go on. */
export type ShouldInterrupt = () => FarmInterruption | null;

/** The start button of a runnable list. */
export type FarmListStart = { button: ElementHandle };

export type FarmListStartOutcome =
  | 'startable'
  | 'button-confirmed-disabled'
  | 'start-button-missing'
  | 'stale-wrapper'
  | 'button-state-read-failed'
  | 'container-missing';

/** Whether one list can be started now, read before anything of it is touched. */
export type FarmListActivityState = {
  exists: boolean;
  disabled: boolean;
  startable: boolean;
  buttonText: string | null;
  /** Null when it can be started. */
  reason: 'start-button-disabled' | Exclude<FarmListStartOutcome, 'startable' | 'button-confirmed-disabled'> | null;
  outcome: FarmListStartOutcome;
  buttonHandle: ElementHandle | null;
  buttonSource: 'header' | 'footer' | null;
  rawState: FarmListStartButtons;
};

/** Both start buttons of a list as one look at the page found them. */
export type FarmListStartButtons = {
  readSuccess: boolean;
  error: string | null;
  wrapperConnected: boolean;
  header: StartButtonDescription;
  footer: StartButtonDescription;
};

export type StartButtonDescription = {
  exists: boolean;
  connected: boolean;
  text: string | null;
  className: string | null;
  disabledProperty: boolean | null;
  disabledAttr: string | null;
  ariaDisabled: string | null;
  enabled: boolean;
};

/** Why nothing on the page may be touched. */
export type FarmPageBlockedReason = 'unidentified-game-dialog' | 'page-covered';

export type FarmPageBlock = { blocked: false; reason: null } | { blocked: true; reason: FarmPageBlockedReason };

/** Whether each list's start button is enabled, in page order. */
export type StartButtonStates = ReadonlyMap<FarmListKey, boolean>;

/** How the other lists' start buttons came back after a press. */
export type StartRecovery = {
  recovered: boolean;
  waited: boolean;
  pending: FarmListKey[];
  interrupted: FarmInterruption | null;
};

/** What a click on a checkbox came to; the reasons are in the log. */
export type CheckboxSetResult = {
  success: boolean;
  method: 'already-correct' | 'visible-click-unavailable' | 'mouse-click' | 'visible-click-failed';
  finalState: boolean | null;
};

export type RowClickResult = {
  success: boolean;
  finalState: boolean | null;
  reason?: 'container-missing' | 'checkbox-not-found';
};

/** The lists that may be started in this cycle. */
export type FarmStartGate = {
  readonly cleanKeys: ReadonlySet<FarmListKey>;
  readonly blockedKeys: ReadonlySet<FarmListKey>;
  isStartAllowed(key: FarmListKey | null): boolean;
};

/** What the sweep before a cycle found. */
export type FarmSweep = { interrupted: FarmInterruption | null; gate: FarmStartGate; listCount: number };

/** A list that was ticked and not sent. */
export type TickedFarmList = { key?: FarmListKey | null; container?: ElementHandle | null; label?: string };

export type ReleaseResult = { clean: boolean; uncleanKeys: string[] };

/** Troops by their kind, as "t1". */
export type TroopBudget = Readonly<Record<string, number>>;

/** What ticking a list's chosen targets came to. */
export type TargetSelectionResult =
  | (SelectedTargets & { success: true; mode: 'none' | 'select-all'; allocatedByTroopType: TroopBudget })
  | (SelectedTargets & {
      success: true;
      mode: IndividualMode;
      allocatedByTroopType: TroopBudget;
      repairedIds: string[];
    })
  | (SelectedTargets & {
      success: false;
      mode: IndividualMode;
      reason: 'interrupted';
      interrupted: FarmInterruption;
    })
  | (SelectedTargets & {
      success: false;
      mode: IndividualMode;
      reason: 'selection-mismatch';
      expectedCount: number;
      checkedCount: number;
      missingIds: string[];
      unexpectedIds: string[];
    });

type IndividualMode = 'individual' | 'individual-random';

type SelectedTargets = { eligibleCount: number; selectedCount: number; selectedTargetIds: string[] };
