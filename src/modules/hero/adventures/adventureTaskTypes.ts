import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import type { LiveGateInput } from '../gate/liveGate.ts';
import type { HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import type { AdventureRules } from '../settings/adventureSettingRules.ts';
import type { AdventurePress, PressOutcome } from '../state/adventureState.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { HeroTiming } from '../timing/heroTiming.ts';
import type { AdventureReadOptions } from './adventureRead.ts';

export type AdventureTaskInputs = AdventureReadOptions & {
  heroPage: Pick<HeroPageAdapter, 'pressExplore' | 'leaveToResourceView'>;
  store: Pick<HeroStore, 'appendRun' | 'readHeroSnapshot' | 'saveHeroAwayRead'>;
  settings: AdventureRules;
  /** Reads the hero page; `interrupted` when that was cut short. */
  refreshHero: () => Promise<{ code: string; interrupted: boolean; awayHint?: boolean; pageProven?: boolean }>;
  autoDodge: () => AutoDodgeWindowInput | null;
  live: {
    gateInput: () => LiveGateInput;
    /** Of this hold of the page. */
    remainingMs: () => number;
    timing: HeroTiming;
    pressShouldStop: () => string | null;
    /** The way to the button can take half a minute: the owner's word counts to the last, while others wait their turn. */
    lastGate: () => string | null;
  };
  /** Told of the latest press whenever it changes, also when that can't be stored. */
  onPress: (press: AdventurePress | null) => void;
  /** The time of a press that still waits for a read showing the hero at home: no earlier read counts. */
  homeReadAfterMs: number | null;
};

export type AdventureTaskResult = {
  /** Of the table below, or that of the read or the stop which ended the step. */
  code: string;
  reasons?: string[];
  blockers?: string[];
  /** Only after a press. */
  outcome?: PressOutcome;
  leaveFailed?: boolean;
  /** The step ended on a page that it has proven. */
  pageProven?: boolean;
};

export const ADVENTURE_TASK_CODE = {
  SKIPPED: 'HERO_ADVENTURE_SKIPPED',
  DRY_RUN: 'HERO_ADVENTURE_DRY_RUN',
  STARTED: 'HERO_ADVENTURE_STARTED',
  NOT_STARTED: 'HERO_ADVENTURE_NOT_STARTED',
  UNKNOWN: 'HERO_ADVENTURE_UNKNOWN',
  NOT_PRESSED: 'HERO_ADVENTURE_NOT_PRESSED',
  STATE_UNREADABLE: 'HERO_ADVENTURE_STATE_UNREADABLE',
  STATE_WRITE_FAILED: 'HERO_ADVENTURE_STATE_WRITE_FAILED',
} as const;
